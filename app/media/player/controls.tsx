import { useTranslate } from '~/i18n/runtime';
import type { PlayerSeek } from '~/speech/player/kit/MiniPlayerBar';
import { MusicStepKey } from '~/speech/song/bar/musicKeys';
import { useMusic, usePlayer, usePlayerBusy, usePlayerState, usePosition } from './MusicPlayer';
import { canStep, positionText } from './playback';

/** The position in ms and what a seek line needs. The caller re-renders as the position moves. */
export function useSeek() {
  const t = useTranslate();
  const player = usePlayer();
  const position = usePosition();
  const length = useMusic(({ now }) => now?.dur_ms) || undefined;
  const time = positionText(position, length);
  const seek: PlayerSeek = {
    pos: (position ?? 0) / 1_000,
    dur: length && length / 1_000,
    label: t('media.position'),
    valueText: time,
    onMove: (seconds) => player.setDrag(seconds * 1_000),
    onEnd(seconds) {
      void player.act('seek', { to: Math.max(0, Math.round(seconds)) });
      player.setDrag(undefined);
    },
    onCancel: () => player.setDrag(undefined),
  };
  return { position, time, seek };
}

/** Steps the media page's player to the previous or the next track. */
export function TrackStepKey({ to }: { to: 'prev' | 'next' }) {
  const player = usePlayer();
  const busy = usePlayerBusy();
  const allowed = usePlayerState((state) => canStep(state, to));
  return <MusicStepKey to={to} allowed={allowed} busy={busy} onAction={() => player.act(to)} />;
}
