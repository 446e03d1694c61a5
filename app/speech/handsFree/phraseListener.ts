import { onListenReady, onQuietPartial, onQuietSpeech } from '~/core/native/speech/hearing';
import {
  cancelQuietListen,
  canListen,
  isNotWritten,
  listenQuiet,
  playCue,
  stopQuietListen,
} from '~/core/native/speech/listen';
import { currentDictationMode } from '~/speech/dictation/dictationMode';
import { canRecord } from '~/speech/dictation/recording/microphone';
import { recordOnce } from '~/speech/dictation/recording/recordStretches';
import type { PhraseListener } from './deps';

const recordedQuietMs = 6_000;
/** For this long after the server failed to write speech down, the recogniser is asked at once. */
const serverRestMs = 300_000;

let serverFailedAt = Number.NEGATIVE_INFINITY;

/**
 * Hears a phrase the way the user dictates: recorded for the server to write down, or through the recogniser. That one
 * takes over once the server has failed to write a phrase down.
 */
export const phraseListener: PhraseListener = {
  async listen({ chime }) {
    const isRecorded = currentDictationMode() === 'transcribe' && canRecord();
    if (!isRecorded || (Date.now() - serverFailedAt < serverRestMs && (await canListen())))
      return listenQuiet({ chime });
    if (chime) playCue('listen');
    const result = await recordOnce({ chime, quietMs: recordedQuietMs });
    if (isNotWritten(result.error)) serverFailedAt = Date.now();
    return result;
  },
  stop: stopQuietListen,
  cancel: cancelQuietListen,
  playCue,
  onReady: onListenReady,
  onSpeech: onQuietSpeech,
  onPartial: onQuietPartial,
};
