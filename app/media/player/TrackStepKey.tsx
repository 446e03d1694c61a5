import { useTranslate } from '~/i18n/runtime';
import { SkipNextIcon, SkipPreviousIcon } from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { canStep } from './playback';
import { usePlayer, usePlayerBusy, usePlayerState } from './usePlayer';

const keys = {
  prev: { label: 'media.prev', forbidden: 'media.noPrev', Icon: SkipPreviousIcon },
  next: { label: 'media.next', forbidden: 'media.noNext', Icon: SkipNextIcon },
} as const;

/** Goes to the previous or the next track. */
export function TrackStepKey({ to }: { to: 'prev' | 'next' }) {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  const allowed = usePlayerState((state) => canStep(state, to));
  const { label, forbidden, Icon } = keys[to];
  return (
    <PlayerKey
      label={t(label)}
      title={t(allowed ? label : forbidden)}
      disabled={busy || !allowed}
      onClick={() => player.act(to)}
    >
      <Icon />
    </PlayerKey>
  );
}
