/*
 * Draws the compact bar for the track in `now`, with its cover, title, step keys and main key. The
 * caller supplies the track, while the paused state, the cover and the busy state come from the
 * player's hooks. Position updates stay inside SeekingBar, which receives the title and keys as
 * finished elements. The title and the full player key both lead to the Now tab.
 */
import type { ComponentProps } from 'react';
import type { NowPlaying } from '~/core/api/media/music';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { useOpenNowPlayingAbout } from '~/media/now/useOpenNowPlayingAbout';
import { canStep, isPaused, playingTitle } from '~/media/player/playback';
import { TrackStepKey } from '~/media/player/TrackStepKey';
import { useMusic, usePlayer, usePlayerBusy, usePlayerState } from '~/media/player/usePlayer';
import { useSeek } from '~/media/player/useSeek';
import { MediaArt } from '~/media/ui/MediaArt';
import { MiniPlayerBar } from '~/speech/player/kit/MiniPlayerBar';
import { Equaliser, MoreKey } from '~/speech/player/kit/PlayerKey';
import { remainingTime } from '~/speech/player/kit/playerTexts';
import { MusicMainKey } from '~/speech/song/musicKey/musicKeys';
import { useMediaPage } from './mediaContext';

/** Only this part follows the position; the title and the keys come in as props and are not rendered again. */
function SeekingBar(props: ComponentProps<typeof MiniPlayerBar>) {
  // Without a known duration the bar gets null for its seek, because a position has no scale to
  // stand on.
  const { seek, time } = useSeek();
  return (
    <MiniPlayerBar {...props} seek={seek.dur ? seek : null} end={remainingTime(seek.pos, seek.dur)} endTitle={time} />
  );
}

/**
 * Whether a step is possible is read from the player's state when `canStep` is called, so the
 * answer is current even if this key was not rendered again since the last change.
 */
function MainKey({ paused }: { paused: boolean }) {
  const player = usePlayer();
  const busy = usePlayerBusy();
  const openNowPlayingAbout = useOpenNowPlayingAbout();
  return (
    <MusicMainKey
      paused={paused}
      busy={busy}
      canStep={(to) => canStep(player.state.get(), to)}
      onAction={(action) => player.act(action)}
      onHold={openNowPlayingAbout}
    />
  );
}

/** The compact player above the lists. */
export function MusicMiniPlayer({ now }: { now: NowPlaying }) {
  const t = useTranslate();
  const { showNow } = useMediaPage();
  const paused = usePlayerState(isPaused);
  const art = useMusic((data) => data.art);
  // An empty artist falls through to the chapter as well as a missing one, which is why this uses
  // `||` and not `??`.
  const words = dotted(playingTitle(now), now.artist || now.chapter);
  const title = (
    <button type="button" className="speech-title" aria-label={t('media.openNow', { title: words })} onClick={showNow}>
      <Equaliser on={!paused} />
      <span className="title-words">{words}</span>
    </button>
  );
  return (
    <SeekingBar
      label={t('media.title')}
      testId="media-mini-player"
      titled
      paused={paused}
      title={title}
      lead={
        <span className="mini-cover">
          <MediaArt src={art} />
        </span>
      }
      full={<MoreKey label={t('media.fullPlayer')} onClick={showNow} />}
    >
      <TrackStepKey to="prev" />
      <MainKey paused={paused} />
      <TrackStepKey to="next" />
    </SeekingBar>
  );
}
