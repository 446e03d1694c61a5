import { onListenReady, onQuietPartial, onQuietSpeech } from '~/core/native/speech/hearing';
import {
  cancelQuietListen,
  canListen,
  isNotWritten,
  listenQuiet,
  playCue,
  type QuietListenResult,
  stopQuietListen,
} from '~/core/native/speech/listen';
import { onListenEvent } from '~/core/native/speech/listenEvents';
import { byServer } from '~/core/net/routing/byServer';
import { createStore } from '~/lib/store';
import { canRecord, currentDictationMode } from '~/speech/dictation/dictationMode';
import { recordingStats, recordStretches } from './Recording';

const recordedQuietMs = 6_000;
/** For this long after the server failed to write speech down, the recogniser is asked at once. */
const serverRestMs = 300_000;

/** When each server last failed to write something down. */
const failures = byServer(createStore({}), Number.NEGATIVE_INFINITY);

interface PhraseOptions {
  chime: boolean;
  /** The server that writes the words down, if they are recorded: that of the conversation which they are for. */
  server: string;
}

/** Records until the first words, and answers like `listenQuiet`. Plays no cue: `chime` only goes into the figures. */
async function recordOnce({ chime, server }: PhraseOptions): Promise<QuietListenResult> {
  const startedAt = Date.now();
  const segments: string[] = [];
  const onSegment = (text: string) => text && segments.push(text);
  const result = await recordStretches({ server, once: true, quietMs: recordedQuietMs, onSegment }).done;
  const { error } = result;
  return {
    text: segments.join(' '),
    error: error && error !== 'cancelled' ? `record_${error}` : error,
    stats: recordingStats(result, Date.now() - startedAt, chime),
  };
}

/**
 * Hears a phrase the way the user dictates: recorded for the server to write down, or through the recogniser. That one
 * takes over once the server has failed to write a phrase down.
 */
export const phraseListener = {
  /** Never rejects. */
  async listen({ chime, server }: PhraseOptions): Promise<QuietListenResult> {
    const isRecorded = currentDictationMode() === 'transcribe' && canRecord();
    if (!isRecorded || (Date.now() - failures.get(server) < serverRestMs && (await canListen())))
      return listenQuiet({ chime });
    if (chime) playCue('listen');
    const result = await recordOnce({ chime, server });
    if (isNotWritten(result.error)) failures.set(server, Date.now());
    return result;
  },
  /** Closes the microphone and keeps what was heard. */
  stop: stopQuietListen,
  /** Closes the microphone and drops what was heard. */
  cancel: cancelQuietListen,
  playCue,
  onReady: onListenReady,
  onSpeech: onQuietSpeech,
  onPartial: onQuietPartial,
  /** Recorded words are being written down. */
  onCut: (listener: () => void) => onListenEvent('cut', listener),
  /** The microphone is closed, and its words are still on their way. */
  onClosed: (listener: () => void) => onListenEvent('closed', listener),
};

export type PhraseListener = typeof phraseListener;
