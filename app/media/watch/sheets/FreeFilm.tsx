/*
 * Finds a movie's free copy and plays it in a viewer that resumes where the user stopped. FreeFilm
 * looks the file up and opens FreeFilmViewer, which passes the video's time to a FilmPosition;
 * that stores the place and tells when the film is nearly over, when the key for marking it
 * watched can appear. Subtitles load one by one beside the video, so the film doesn't wait for
 * them.
 */
import { Check, Play } from 'lucide-react';
import { type SyntheticEvent, useEffect, useRef, useState } from 'react';
import type { WatchItem } from '~/core/api/media/watch';
import { type FreeFilmFile, fetchFreeFilmFile, fetchFreeFilmSubtitles } from '~/core/api/media/watchTitles';
import { openExternal } from '~/core/native/links';
import { videoFrom } from '~/files/video/videoLinks';
import { LazyMediaViewer } from '~/files/viewer/ViewerHost';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';
import { dotted } from '~/lib/text';
import { Key } from '~/shell/ui/Key';
import { onReadingHere } from '~/speech/output/readsHere';
import { FilmPosition } from './FilmPosition';
import './freeFilm.css';

const freeFilmSource = 'Internet Archive';

/** One subtitle file, once it has come through the server. */
function SubtitleTrack({ file, subtitle }: { file: FreeFilmFile; subtitle: FreeFilmFile['subtitles'][number] }) {
  const { data } = useLoad([file.id, subtitle.name], async (signal) => {
    const { vtt, lang, label } = await fetchFreeFilmSubtitles(file.id, subtitle.name, signal);
    return { lang, label, blob: new Blob([vtt], { type: 'text/vtt' }) };
  });
  // A track needs an address, so the fetched text is wrapped in a Blob and gets an object URL.
  // Until both the data and the URL exist, no track is added.
  const url = useObjectUrl(data?.blob);
  if (!data || !url) return null;
  // The language and label that came with the text win; the file's own entry fills in where they
  // are empty.
  return <track kind="subtitles" src={url} srcLang={data.lang || subtitle.lang} label={data.label || subtitle.label} />;
}

interface FreeFilmViewerProps {
  file: FreeFilmFile;
  title: string;
  /** Marks the film watched, and resolves to whether that worked. Absent when it can't be marked. */
  onWatched?: () => Promise<boolean>;
  onClose: () => void;
}

/** Plays a free film from where the user left it, and offers to mark it watched near its end. */
function FreeFilmViewer({ file, title, onWatched, onClose }: FreeFilmViewerProps) {
  const t = useTranslate();
  const video = useRef<HTMLVideoElement>(null);
  // Made once and kept for the life of the viewer. The video's src is built from its start, so a
  // new one during play could change the src and load the film anew.
  const [position] = useState(() => new FilmPosition(file.id));
  const [nearlyOver, setNearlyOver] = useState(false);
  // Kept apart from onWatched, which may be gone once the film counts as watched: the key then
  // stays, disabled and ticked.
  const [marked, setMarked] = useState(false);
  const marking = useAction();
  useEffect(() => onReadingHere(() => video.current?.pause()), []);

  const onTimeUpdate = ({ currentTarget: { currentTime, duration } }: SyntheticEvent<HTMLVideoElement>) => {
    // The flag is only set here, not cleared, so seeking back leaves the key in place. In a film
    // of 6000 seconds it is set from 5400 on.
    if (position.update(currentTime, duration)) setNearlyOver(true);
  };
  const onEnded = () => {
    // While the length is unknown, update returns false, so the end itself must also clear the
    // stored place and bring up the key.
    position.forget();
    setNearlyOver(true);
  };
  // Only a result of true marks the film; after false the key can be pressed again.
  const mark = () => marking.run('mark', async () => setMarked(Boolean(await onWatched?.())));

  return (
    <LazyMediaViewer
      alt={title}
      caption={dotted(title, t('media.watchFreeFrom', { name: freeFilmSource }))}
      onClose={onClose}
    >
      <div className="free-film">
        {/* biome-ignore lint/a11y/useMediaCaption: its tracks are added as they arrive */}
        <video
          ref={video}
          src={videoFrom(file.url, position.start)}
          aria-label={title}
          controls
          playsInline
          autoPlay
          preload="metadata"
          data-testid="viewer-video"
          data-id={file.id}
          onTimeUpdate={onTimeUpdate}
          onEnded={onEnded}
        >
          {file.subtitles.map((subtitle) => (
            <SubtitleTrack key={subtitle.name} file={file} subtitle={subtitle} />
          ))}
        </video>
        {nearlyOver && (onWatched || marked || marking.busy) && (
          <Key look="primary" disabled={marked} waits={marking.busy} data-testid="free-film-watched" onClick={mark}>
            {marked && <Check size="1em" aria-hidden />} {t(marked ? 'media.watchWatched' : 'media.watchMark')}
          </Key>
        )}
      </div>
    </LazyMediaViewer>
  );
}

interface FreeFilmProps {
  item: WatchItem;
  /** The server can look for a copy by the film's title and year. */
  lookUp: boolean;
  onWatched?: () => Promise<boolean>;
}

/** The keys of a movie's free copy; nothing when there is none. */
export function FreeFilm({ item: { kind, free, title, year }, lookUp, onWatched }: FreeFilmProps) {
  const t = useTranslate();
  const [playing, setPlaying] = useState(false);
  // With a known copy the id is sent along; without one the server has just the title and year to
  // go by.
  const mayExist = kind === 'movie' && (free || (lookUp && year));
  const { data: file } = useLoad(mayExist ? [free?.id, title, year] : null, (signal) =>
    fetchFreeFilmFile({ id: free?.id, title, year }, signal),
  );
  if (!file?.url) return null;
  return (
    <div className="watch-free" data-testid="watch-free">
      <Key look="primary" data-testid="watch-play-free" onClick={() => setPlaying(true)}>
        <Play size="1em" fill="currentColor" aria-hidden /> {t('media.watchPlayFree')}
      </Key>
      <Key look="link" className="watch-free-source" onClick={() => openExternal(file.page)}>
        {t('media.watchFreeFrom', { name: freeFilmSource })}
      </Key>
      {playing && <FreeFilmViewer file={file} title={title} onWatched={onWatched} onClose={() => setPlaying(false)} />}
    </div>
  );
}
