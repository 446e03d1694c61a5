/*
 * Renders one key that pauses or resumes live speech, and nothing when no suitable speech is
 * there. Label, icon and pressed state follow from a single value selected from the speech store,
 * and a click goes back to that store.
 */
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { Key } from '~/shell/ui/Key';
import { PauseIcon, PlayIcon } from '~/speech/player/kit/icons';
import { speech } from '~/speech/store/speech';
import './voiceKeys.css';

/** Pauses the reading while the open text box has pushed the player out of view. */
export function SpeechPauseKey() {
  const t = useTranslate();
  // Three results: null hides the key, true offers resume, false offers pause. Hence the strict
  // null test below.
  const paused = useStore(speech.state, ({ now }) => (now?.live && (now.session || now.title) ? now.paused : null));
  if (paused === null) return null;
  const label = t(paused ? 'speech.resume' : 'speech.pause');
  return (
    <Key
      look="icon"
      className="box-pause"
      data-testid="box-pause"
      aria-label={label}
      aria-pressed={!paused}
      title={label}
      onPointerDownCapture={preventWhileKeyboardUp}
      onClick={() => speech.toggle()}
    >
      {paused ? <PlayIcon /> : <PauseIcon />}
    </Key>
  );
}
