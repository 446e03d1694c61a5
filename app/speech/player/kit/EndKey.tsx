/*
 * Shows the skip key at the end of a player. A tap goes through the guard inside `PlayerKey`,
 * while a hold goes through this component's own `usePlayerPress`, fed by the same pointer-down.
 */
import { useFeature } from '~/core/net/features/featureHooks';
import { useTranslate } from '~/i18n/runtime';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { markNowHeard } from '~/speech/store/heardMarks';
import { replyServer } from '~/speech/store/speech';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { SkipNextIcon } from './icons';
import { PlayerKey } from './PlayerKey';
import { usePlayerPress } from './usePlayerPress';

interface EndKeyProps {
  label: string;
  onTap: () => void;
  /** There is nowhere to go. */
  resting?: boolean;
}

/** Tap for the end of the reply; hold to mark it heard, where the server can. */
export function EndKey({ label, onTap, resting }: EndKeyProps) {
  const t = useTranslate();
  const { refresh } = useSpeechActions();
  const live = useSpeech(({ now }) => now?.live === true);
  // `live` stands last because `live && useFeature(…)` would skip hooks on some renders, which
  // React forbids.
  const holds = useFeature('mark_heard_now', useSpeech(replyServer)) && live;
  const press = usePlayerPress();
  // `PlayerKey` guards only clicks, so the hold needs its own `run` to be dropped when the reply
  // has changed since the finger went down.
  const hold = useLongPress(holds ? () => press.run(() => void markNowHeard(refresh)) : undefined);
  return (
    <PlayerKey
      label={holds ? `${label} · ${t('speech.holdMarkHeard')}` : label}
      data-testid="end-key"
      disabled={resting}
      onContextMenu={(event) => event.preventDefault()}
      onPointerDownCapture={press.onPointerDownCapture}
      onClick={() => onTap()}
      {...hold}
    >
      <SkipNextIcon />
    </PlayerKey>
  );
}
