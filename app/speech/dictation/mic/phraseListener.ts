import { canListen } from '~/core/native/speech/canListen';
import { onListenReady, onQuietPartial, onQuietSpeech } from '~/core/native/speech/hearing';
import {
  cancelQuietListen,
  isNotWritten,
  listenQuiet,
  playCue,
  type QuietListenResult,
  stopQuietListen,
} from '~/core/native/speech/listen';
import { emitListenEvent, onListenEvent } from '~/core/native/speech/listenEvents';
import { byServer, isSameServer } from '~/core/net/routing/byServer';
import { createEvent, createStore } from '~/lib/store';
import { canRecord, currentDictationMode } from '~/speech/dictation/dictationMode';
import { soundClock } from './microphone';
import { PhraseMic } from './PhraseMic';
import { recordStretches } from './Recording';

/** For this long after the server failed to write speech down, the recogniser is asked at once. */
const serverRestMs = 300_000;

/** When each server last failed to write something down. */
const failures = byServer(createStore({}), Number.NEGATIVE_INFINITY);

interface PhraseOptions {
  chime: boolean;
  /** The server that writes the words down, if they are recorded: that of the conversation which they are for. */
  server: string;
  /** The microphone stays open for the next phrase, until `close`. */
  staysOpen?: boolean;
  /** How long the user must have said nothing more for the words to be all. A recogniser decides that itself. */
  settleMs?: number;
  /** Which phrases come by themselves, and join no others. */
  isCommand?: (phrase: string) => boolean;
}

const nothing = createEvent();
const isRecorded = () => currentDictationMode() === 'transcribe' && canRecord();

/** The microphone that is open, if the words are recorded. */
let open: PhraseMic | undefined;

function openFor(server: string): PhraseMic {
  if (open && !open.isOver && isSameServer(open.server, server)) {
    const mic = open;
    // As if it had opened just now, for who has only begun to listen.
    queueMicrotask(() => {
      if (mic.isBusy) emitListenEvent('speech');
      emitListenEvent('ready');
    });
    return mic;
  }
  open?.cancel();
  open = new PhraseMic(server, { clock: soundClock, record: recordStretches, onNothing: () => nothing.emit() });
  return open;
}

function end(how: 'stop' | 'cancel'): void {
  const mic = open;
  open = undefined;
  // The recogniser may have taken over from it.
  if (mic && !mic.isOver) mic[how]();
  else if (how === 'stop') stopQuietListen();
  else cancelQuietListen();
}

/**
 * Hears phrases the way the user dictates: recorded for the server to write down, or through the recogniser. That one
 * takes over where the page can't record, and once the server has failed to write a phrase down.
 */
export const phraseListener = {
  /** Never rejects. */
  async listen({ chime, server, staysOpen, settleMs, isCommand }: PhraseOptions): Promise<QuietListenResult> {
    if (!isRecorded() || (Date.now() - failures.get(server) < serverRestMs && (await canListen())))
      return listenQuiet({ chime });
    if (chime) playCue('listen');
    const mic = openFor(server);
    const result = await mic.next(settleMs, isCommand);
    if (isNotWritten(result.error)) failures.set(server, Date.now());
    if (mic.isMissing && (await canListen())) return listenQuiet({ chime: false });
    if (!staysOpen) {
      mic.stop();
      if (open === mic) open = undefined;
    }
    return result;
  },
  isOpen: () => open !== undefined && !open.isOver,
  /** Somebody speaks into the open microphone, or has since the last phrase. */
  isBusy: () => open?.isBusy ?? false,
  /** Closes the microphone that has stayed open. What was said since the last phrase still gets its words. */
  async close(): Promise<string> {
    const mic = open;
    open = undefined;
    if (!mic || mic.isOver) return '';
    const isWanted = mic.isBusy;
    mic.stop();
    return isWanted ? (await mic.next()).text : '';
  },
  /** Ends the hearing, closes the microphone and keeps what was heard. */
  stop: () => end('stop'),
  /** Ends the hearing, closes the microphone and drops what was heard. */
  cancel: () => end('cancel'),
  playCue,
  onReady: onListenReady,
  onSpeech: onQuietSpeech,
  onPartial: onQuietPartial,
  /** What sounded like speech brought no words. */
  onNothing: nothing.on,
  /** Recorded words are being written down. */
  onCut: (listener: () => void) => onListenEvent('cut', listener),
  /** The microphone is closed, and its words are still on their way. */
  onClosed: (listener: () => void) => onListenEvent('closed', listener),
};

export type PhraseListener = typeof phraseListener;
