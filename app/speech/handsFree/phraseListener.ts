import { onListenReady, onQuietPartial, onQuietSpeech } from '~/core/native/speech/hearing';
import { cancelQuietListen, listenQuiet, playCue, stopQuietListen } from '~/core/native/speech/listen';
import { currentDictationMode } from '~/speech/dictation/dictationMode';
import { canRecord } from '~/speech/dictation/recording/microphone';
import { recordOnce } from '~/speech/dictation/recording/recordStretches';
import type { PhraseListener } from './deps';

const recordedQuietMs = 6_000;

/** Hears a phrase the way the user dictates: recorded for the server to write down, or through the recogniser. */
export const phraseListener: PhraseListener = {
  listen({ chime }) {
    if (currentDictationMode() !== 'transcribe' || !canRecord()) return listenQuiet({ chime });
    if (chime) playCue('listen');
    return recordOnce({ chime, quietMs: recordedQuietMs });
  },
  stop: stopQuietListen,
  cancel: cancelQuietListen,
  playCue,
  onReady: onListenReady,
  onSpeech: onQuietSpeech,
  onPartial: onQuietPartial,
};
