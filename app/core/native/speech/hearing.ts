import * as v from 'valibot';
import { listen } from '~/core/native/bridge';
import { field, trimmed } from '~/lib/data/fields';
import { fillPlace, playReady } from './fakeSpeech';
import { onListenEvent, onListenPartial } from './listenEvents';

const anything = v.unknown();
const words = field('text', trimmed);

/** Joins what the page itself tells with what the phone's recogniser, or a test's, does. */
const both = (stopPage: () => void, stopSource: () => void) => () => {
  stopPage();
  stopSource();
};

/** Someone begins to speak. */
export const onQuietSpeech = (listener: () => void) =>
  both(
    onListenEvent('speech', listener),
    fillPlace('speech', listener) ?? listen('SpeechInput', 'quietSpeech', anything, () => listener()),
  );

/** The microphone is open. */
export const onListenReady = (listener: () => void) =>
  both(
    onListenEvent('ready', listener),
    playReady(listener) ?? listen('SpeechInput', 'quietReady', anything, () => listener()),
  );

/** The words so far. */
export const onQuietPartial = (listener: (text: string) => void) =>
  both(
    onListenPartial(listener),
    fillPlace('partial', listener) ?? listen('SpeechInput', 'quietPartial', words, listener),
  );

/** The words of a stretch between two pauses; only the phone's recogniser goes on after a pause. */
export const onQuietSegment = (listener: (text: string) => void) =>
  fillPlace('segment', listener) ?? listen('SpeechInput', 'quietSegment', words, listener);
