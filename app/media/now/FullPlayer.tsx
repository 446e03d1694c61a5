/*
 * Draws the server's player on a full page and sends its keys' commands to the player. The outer
 * component reads the paused state, the art and the title, builds the transport keys and the
 * lists, and hands them as finished elements to an inner frame. That frame alone subscribes to the
 * position, from which it works out the current chapter and everything the seek strip shows.
 * Commands go out through player.act, and what is shown comes back through the music state, so
 * nothing here keeps a copy of its own.
 */
import type { NowPlaying } from '~/core/api/media/music';
import { useTranslate } from '~/i18n/runtime';
import { useLibraryActions } from '~/media/page/mediaContext';
import { TrackStepKey, useSeek } from '~/media/player/controls';
import { useMusic, usePlayer, usePlayerBusy, usePlayerState } from '~/media/player/MusicPlayer';
import { artistChannel } from '~/media/player/mediaNames';
import { chapterTitle, isPaused, playingTitle } from '~/media/player/playback';
import { MediaArt } from '~/media/ui/MediaArt';
import { BackButton } from '~/shell/nav/back/BackButton';
import { PauseIcon, PlayIcon } from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { SheetFrame, type SheetFrameProps } from '~/speech/sheet/frame/SheetFrame';
import { ActionKeys } from './ActionKeys';
import { PlayerLists } from './PlayerLists';
import { useOpenNowPlayingAbout } from './playingAbout';
import './fullPlayer.css';

/** Only this part follows the position; everything else comes in as props and is not rendered again. */
function SeekingFrame({ seekTitle, ...frame }: Omit<SheetFrameProps, 'seek'> & { seekTitle: string }) {
  const { position, time, seek } = useSeek();
  // The selector closes over the position, so the chapter title is worked out anew as playback
  // moves, with no separate event for a chapter change.
  const chapter = useMusic((data) => chapterTitle(data, position));
  const all = useMusic((data) => data.chapters) ?? [];
  // Fewer than two chapters count as none, which leaves the strip without marks and snapping.
  // Starts turn from milliseconds into seconds: a start_ms of 90000 becomes 90.
  const chapters = all.length > 1 ? all.map(({ title, start_ms }) => ({ title, start: start_ms / 1_000 })) : undefined;
  // The fields of seek are spread first, so the ones below win where names meet. A missing or zero
  // duration disables the strip. With a chapter "Intro" at time "1:05" the spoken value is "Intro,
  // 1:05"; without one it is the time alone, and the title falls back to seekTitle.
  const strip = {
    ...seek,
    chapters,
    marks: chapters?.map(({ start }) => start),
    snap: chapters !== undefined,
    disabled: !seek.dur,
    title: chapter || seekTitle,
    titleClassName: chapter ? 'strip-chapter-title' : undefined,
    valueText: chapter ? `${chapter}, ${time}` : time,
    time,
    timeTestId: 'media-time',
  };
  return <SheetFrame {...frame} seek={strip} />;
}

/**
 * The artist is a link only where the surrounding page supplies onChannel; elsewhere the same name
 * is plain text. The separator belongs to the album, so a missing album leaves no stray dot.
 */
function Byline({ now: { artist, album, channel, media_id } }: { now: NowPlaying }) {
  const t = useTranslate();
  const { onChannel } = useLibraryActions();
  return (
    <>
      {onChannel ? (
        <button
          type="button"
          className="link"
          aria-label={t('media.channelOpenFor', { name: artist })}
          onClick={() => onChannel(artistChannel(artist, channel?.name, media_id))}
        >
          {artist}
        </button>
      ) : (
        artist
      )}
      {album && ` · ${album}`}
    </>
  );
}

/** The server's player in full. */
export function FullPlayer({ now }: { now: NowPlaying }) {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  // This one flag picks the label, the icon, the pressed state and the command of the main key, so
  // they have to change together: while paused it offers play and sends "resume".
  const paused = usePlayerState(isPaused);
  const art = useMusic((data) => data.art);
  const openNowPlayingAbout = useOpenNowPlayingAbout();
  const title = playingTitle(now);

  // The frame looks for the class "jump" among these keys, so they can't be a component of their own.
  const transport = (
    <>
      <TrackStepKey to="prev" />
      <PlayerKey
        className="jump skip15"
        label={t('media.back15')}
        waits={busy}
        onClick={() => player.act('seek-by', { by: -15 })}
      >
        −15
      </PlayerKey>
      <PlayerKey
        className="main big"
        atOnce
        label={t(paused ? 'media.play' : 'media.pause')}
        aria-pressed={!paused}
        waits={busy}
        onClick={() => player.act(paused ? 'resume' : 'pause')}
      >
        {paused ? <PlayIcon /> : <PauseIcon />}
      </PlayerKey>
      <PlayerKey
        className="jump skip15"
        label={t('media.fwd30')}
        waits={busy}
        onClick={() => player.act('seek-by', { by: 30 })}
      >
        +30
      </PlayerKey>
      <TrackStepKey to="next" />
    </>
  );

  // Without an artist the whole byline is left out, the album included.
  return (
    <SeekingFrame
      className="now-player"
      rootProps={{ 'aria-label': t('media.title') }}
      paused={paused}
      close={<BackButton />}
      kicker={t(paused ? 'media.paused' : 'media.title')}
      title={
        <button type="button" title={t('media.aboutLabel')} data-testid="now-title-about" onClick={openNowPlayingAbout}>
          {title}
        </button>
      }
      sub={now.artist && <Byline now={now} />}
      lead={<MediaArt src={art} className="now-cover" />}
      seekTitle={title}
      transport={transport}
    >
      <ActionKeys />
      <PlayerLists now={now} />
    </SeekingFrame>
  );
}
