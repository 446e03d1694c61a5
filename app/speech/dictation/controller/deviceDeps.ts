/*
 * Binds what a dictation depends on to the real page and device. Most entries hand an imported
 * function straight through, while the caret, the presses and the end of the page are served here
 * from the DOM. The box is looked up afresh on each use, and whoever registers for presses or the
 * page's end gets back the function that ends it.
 */
import { findComposerBox } from '~/composer/composerBox';
import { isScreenCovered, isScreenOff, turnScreenOff } from '~/core/native/screen';
import { onListenReady, onQuietPartial, onQuietSegment } from '~/core/native/speech/hearing';
import { cancelQuietListen, listenOnce, listenQuiet, playCue, stopQuietListen } from '~/core/native/speech/listen';
import { settleSpeech, speechStatus } from '~/core/native/speech/speech';
import { systemClock } from '~/lib/time';
import { noteVoiceSent } from '~/shell/start/screen/voiceSent';
import { currentDictationMode } from '~/speech/dictation/dictationMode';
import { logListen } from '~/speech/dictation/hearing/listenLog';
import { noteHearingResult } from '~/speech/dictation/hearing/micTrouble';
import { canRecord } from '~/speech/dictation/recording/microphone';
import { recordStretches } from '~/speech/dictation/recording/recordStretches';
import { songVoiceCommand } from '~/speech/song/songCommands';
import { noteTidySent } from '~/speech/tidy/registers';
import { tidyText, voiceCheck } from '~/speech/tidy/services';
import type { Caret, DictationDeps } from './deps';

function focusedBox(): HTMLTextAreaElement | null {
  const box = findComposerBox();
  return box === document.activeElement ? box : null;
}

const caret: Caret = {
  selection() {
    const box = focusedBox();
    return box && { start: box.selectionStart, end: box.selectionEnd };
  },
  moveTo(offset, text) {
    // The caller may have set the text just before, so the caret waits for the next frame, when
    // the box can show it.
    requestAnimationFrame(() => {
      const box = focusedBox();
      // An offset counts only for the text it was worked out from: 5 in "Hello" is dropped if the
      // box already holds "Hello you" or has lost focus.
      if (box?.value === text) box.setSelectionRange(offset, offset);
    });
  },
};

function onPress(listener: (onMicKey: boolean) => void): () => void {
  // An event's target can be the document, which has no `closest`. A press on an icon inside the
  // mic key counts as the key.
  const tell = ({ target }: Event) => listener(target instanceof Element && !!target.closest('[data-testid="mic"]'));
  const stopped = new AbortController();
  // Capturing on the window hears a press before the page's own handlers can stop it, and one
  // abort removes both listeners.
  const options = { capture: true, signal: stopped.signal };
  window.addEventListener('pointerdown', tell, options);
  // A held Enter key repeats its keydown, and only the first one counts as a press.
  window.addEventListener('keydown', (event) => event.key === 'Enter' && !event.repeat && tell(event), options);
  return () => stopped.abort();
}

/** What a dictation depends on, as this page and its device provide it. */
export const deviceDeps: DictationDeps = {
  clock: systemClock,
  listener: {
    mode: currentDictationMode,
    canRecord,
    record: recordStretches,
    listen: listenQuiet,
    listenWithPrompt: listenOnce,
    stop: stopQuietListen,
    cancel: cancelQuietListen,
    cue: playCue,
    onReady: onListenReady,
    onPartial: onQuietPartial,
    onSegment: onQuietSegment,
  },
  caret,
  onPress,
  onPageEnd(listener) {
    window.addEventListener('pagehide', listener);
    // Removal works only with the very function that was added.
    return () => window.removeEventListener('pagehide', listener);
  },
  voiceCheck,
  tidyText,
  noteTidySent,
  runSongCommand: (words) => songVoiceCommand(words) !== null,
  speechStatus,
  settleSpeech,
  isScreenOff,
  screenOffIfCovered: async () => {
    if (await isScreenCovered()) await turnScreenOff();
  },
  log: logListen,
  noteHearing: noteHearingResult,
  noteVoiceSent,
};
