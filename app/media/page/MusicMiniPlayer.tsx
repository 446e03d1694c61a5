import type { ComponentProps } from 'react';
import type { NowPlaying } from '~/core/api/media/music';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { dotted } from '~/lib/text';
import { useOpenPlayingAbout } from '~/media/now/useOpenPlayingAbout';
import { canStep, isPaused, playingTitle } from '~/media/player/playback';
import { TrackStepKey } from '~/media/player/TrackStepKey';
import { useMusic, usePlayer, usePlayerBusy, usePlayerState } from '~/media/player/usePlayer';
import { useSeek } from '~/media/player/useSeek';
import { MediaArt } from '~/media/ui/MediaArt';
import { PauseIcon, PlayIcon } from '~/speech/player/kit/icons';
import { MiniPlayerBar } from '~/speech/player/kit/MiniPlayerBar';
import { Equaliser, MoreKey, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { remainingTime } from '~/speech/player/kit/playerTexts';
import { MusicDragReadout } from '~/speech/song/musicKey/MusicDragReadout';
import { useMusicKeyGestures } from '~/speech/song/musicKey/useMusicKeyGestures';
import { useMediaPage } from './pageContext';

/** Only this part follows the position; the title and the keys come in as props and are not rendered again. */
function SeekingBar(props: ComponentProps<typeof MiniPlayerBar>) {
  const { seek, time } = useSeek();
  return (
    <MiniPlayerBar {...props} seek={seek.dur ? seek : null} end={remainingTime(seek.pos, seek.dur)} endTitle={time} />
  );
}

function MainKey({ paused }: { paused: boolean }) {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  const can = (direction: number) => canStep(player.state.get(), direction > 0 ? 'next' : 'prev');
  const gestures = useMusicKeyGestures(!busy, {
    step: (direction) => can(direction) && player.act(direction > 0 ? 'next' : 'prev'),
    can,
    open: useOpenPlayingAbout(),
  });
  return (
    <PlayerKey
      {...gestures.props}
      className={classNames('main', gestures.held && 'held')}
      label={t(paused ? 'media.play' : 'media.pause')}
      aria-pressed={!paused}
      disabled={busy}
      data-testid="music-main-key"
      onClick={() => player.act(paused ? 'resume' : 'pause')}
    >
      <MusicDragReadout shown={gestures.shown} level={gestures.level} idle={paused ? <PlayIcon /> : <PauseIcon />} />
    </PlayerKey>
  );
}

/** The compact player above the lists. */
export function MusicMiniPlayer({ now }: { now: NowPlaying }) {
  const t = useTranslate();
  const { showNow } = useMediaPage();
  const paused = usePlayerState(isPaused);
  const art = useMusic((data) => data.art);
  const title = (
    <button
      type="button"
      className="speech-title"
      aria-label={t('media.openNow', { title: now.title || now.uri })}
      onClick={showNow}
    >
      <Equaliser on={!paused} />
      <span className="title-words">{dotted(playingTitle(now), now.artist || now.chapter)}</span>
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
