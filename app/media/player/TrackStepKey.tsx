import { MusicStepKey } from '~/speech/song/musicKey/musicKeys';
import { canStep } from './playback';
import { usePlayer, usePlayerBusy, usePlayerState } from './usePlayer';

/** Steps the media page's player to the previous or the next track. */
export function TrackStepKey({ to }: { to: 'prev' | 'next' }) {
  const player = usePlayer();
  const busy = usePlayerBusy();
  const allowed = usePlayerState((state) => canStep(state, to));
  return <MusicStepKey to={to} allowed={allowed} busy={busy} onAction={() => player.act(to)} />;
}
