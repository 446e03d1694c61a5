import * as v from 'valibot';
import { listen } from '~/core/device/bridge';
import { field, trimmed } from '~/lib/data/fields';
import { playReady, setFakeHandler } from './fakeSpeech';
import { onListenEvent, onListenPartial } from './listenEvents';

const anything = v.unknown();
const words = field('text', trimmed);

/** Merges the page's own events with those of the phone's (or a fake) recogniser. */
const both = (stopPage: () => void, stopSource: () => void) => () => {
  stopPage();
  stopSource();
};

/** Someone begins to speak. */
export const onQuietSpeech = (listener: () => void) =>
  both(
    onListenEvent('speech', listener),
    setFakeHandler('speech', listener) ?? listen('SpeechInput', 'quietSpeech', anything, () => listener()),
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
    setFakeHandler('partial', listener) ?? listen('SpeechInput', 'quietPartial', words, listener),
  );

/** The words between two pauses; only the phone's recogniser continues after a pause. */
export const onQuietSegment = (listener: (text: string) => void) =>
  setFakeHandler('segment', listener) ?? listen('SpeechInput', 'quietSegment', words, listener);
