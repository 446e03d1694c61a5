/*
 * Draws the card of a YouTube video and connects its keys to a playback object that holds the
 * state. Clicks call that object, its store changes, and the card renders again with the new
 * label, note and viewer. The same listen action serves the card and the open viewer, and the
 * viewer hands its frame to the playback so that commands can reach the player.
 */
import { Clapperboard, Headphones } from 'lucide-react';
import { useEffect, useState } from 'react';
import { fetchMusicState, sendMusicAction } from '~/core/api/media/music';
import { useWorkingPicture } from '~/core/files/useWorkingPicture';
import { onScreenOff } from '~/files/video/screenOff';
import { type YoutubeLink, youtubeEmbedUrl, youtubeThumbUrl, youtubeWatchUrl } from '~/files/video/videoLinks';
import { LazyMediaViewer } from '~/files/viewer/ViewerHost';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { Key } from '~/shell/ui/Key';
import { OpenKey, PlayKey } from './cardKeys';
import { YoutubePlayback } from './YoutubePlayback';

/**
 * Shared by all cards, since it holds no state of its own.
 */
const deps = { fetchMusicState, sendMusicAction, now: () => Date.now() };

/**
 * Has one text for each kind of note, so a new kind needs an entry here before the lookup below
 * compiles.
 */
const noteTexts = {
  audio: 'composer.videoAsAudio',
  held: 'composer.videoHeld',
  failed: 'composer.videoListenFailed',
} as const;

function Thumbnail({ id }: { id: string }) {
  // The image stays hidden as long as there is no working address, which leaves the poster to the
  // play mark.
  const picture = useWorkingPicture(youtubeThumbUrl(id));
  return (
    <img
      {...picture}
      alt=""
      loading="lazy"
      referrerPolicy="no-referrer"
      data-testid="video-link-thumb"
      hidden={!picture.src}
    />
  );
}

interface YoutubeVideoProps {
  link: YoutubeLink;
  title?: string;
  /** The card has been on screen; the site is asked for nothing before that. */
  seen: boolean;
}

/** The content of a YouTube card: watch it here, open it outside, or listen to its sound. */
export function YoutubeVideo({ link, title, seen }: YoutubeVideoProps) {
  const t = useTranslate();
  // The initializer runs once per mount, so the position and the listening state survive renders.
  // A changed link would not reach this object; the list's key mounts a new card for another video
  // or start time.
  const [playback] = useState(() => new YoutubePlayback(link, deps));
  const { viewerOpen, startAt, listening, note } = useStore(playback.state);
  // Screen-off matters only while the viewer is open. Returning the result of the subscription
  // lets the effect end it when the viewer closes or the card goes away.
  useEffect(() => (viewerOpen ? onScreenOff(() => playback.onScreenOff()) : undefined), [viewerOpen, playback]);

  const name = title || t('composer.youtubeVideo');
  // Only a failed attempt carries an error text; the other kinds pass an empty one.
  const noteText = note ? t(noteTexts[note.kind], { error: note.kind === 'failed' ? note.error : '' }) : undefined;
  // Uses the start time from the link, not the point that playback has reached.
  const open = { label: t('composer.openInYouTube'), url: youtubeWatchUrl(link.id, link.start) };
  const listen = {
    label: t(listening ? 'composer.videoBack' : 'composer.videoListen'),
    // Called without a position, so listening starts from wherever the video stands, or from the
    // viewer's start time if nothing has played yet.
    run: () => void (listening ? playback.backToVideo() : playback.listen()),
  };
  const ListenIcon = listening ? Clapperboard : Headphones;

  return (
    <>
      <PlayKey
        name={name}
        title={title || link.url}
        site="YouTube"
        note={noteText}
        poster={seen && <Thumbnail id={link.id} />}
        onClick={() => void playback.watch()}
      >
        {note && (
          <small className="video-link-note" role="status" data-testid="video-listen-note" data-kind={note.kind}>
            {noteText}
          </small>
        )}
      </PlayKey>
      <div className="video-link-keys">
        <OpenKey {...open} />
        <Key look="quiet" data-testid="video-listen" data-audio={listening ? '1' : '0'} onClick={listen.run}>
          <ListenIcon aria-hidden size="1em" />
          {listen.label}
        </Key>
      </div>
      {viewerOpen && (
        <LazyMediaViewer
          alt={name}
          caption={title}
          embed={{
            src: youtubeEmbedUrl(link.id, startAt, location.origin),
            frame: playback.attach,
            tall: link.tall,
            hint: noteText,
            also: listen,
            open: { ...open, before: () => playback.beforeOpeningOutside() },
          }}
          onClose={() => playback.setViewerOpen(false)}
        />
      )}
    </>
  );
}
