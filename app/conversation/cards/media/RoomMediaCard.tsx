/*
 * Shows one piece of sent media as a card that downloads at a press and then plays, opens or saves
 * it. A press runs `open`, which takes its source from `getSource`, and that keeps the source in
 * state for the player and the viewer. Failures of the download and of playback end in the same
 * `error`, which changes the card's words, takes the player away and makes the next press fetch
 * anew. One abort controller per press ties the download to the card and its viewer. The
 * formatting helpers, the icon and the waiting text are exported for other media views.
 */
import { FileText, Image, Music, Play } from 'lucide-react';
import { type SyntheticEvent, useContext, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { mediaLabel } from '~/conversation/rows/messageWords';
import { prepareRoomMedia } from '~/core/api/files/files';
import { remoteFileLimitMs } from '~/core/api/raw';
import { passiveType } from '~/core/files/safeBytes';
import type { MediaPart } from '~/core/model/messageTypes';
import { SaveError } from '~/core/native/files/saving';
import { speechState } from '~/core/speech/speechState';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { openWhenFetched } from '~/files/openWhenFetched';
import { savedTexts, saveFailureText } from '~/files/savedTexts';
import { PlayMark } from '~/files/video/PlayMark';
import { LazyMediaViewer } from '~/files/viewer/ViewerHost';
import { formatClock } from '~/i18n/formatClock';
import { formatDecimal, type TextKey, useTranslate } from '~/i18n/runtime';
import { startLazily } from '~/lib/async/lazyPart';
import { useAction } from '~/lib/async/useAction';
import { useNearView } from '~/lib/dom/useNearView';
import { useStore } from '~/lib/store';
import { type Followed, useFollow } from '~/shell/notices/useFollow';
import { Button } from '~/shell/ui/Button';
import { ProgressBar } from '~/shell/ui/feedback/ProgressBar';
import { Key } from '~/shell/ui/Key';
import {
  forgetMedia,
  isOnPhone,
  isServerPath,
  loadMedia,
  type MediaSource,
  mediaReach,
  useRoomMediaSrc,
  useSourceUrl,
} from './mediaSource';

/**
 * Rounds to whole seconds before formatting, so 65,400 ms counts as 65 seconds and reads 1:05.
 */
const formatMediaDuration = (ms: number) => formatClock(Math.round(ms / 1000));

const megabyte = 1024 * 1024;

/**
 * The result is at least 1 KB: 100 bytes round to 0 and are lifted to 1. Below ten megabytes one
 * decimal is kept, so 1,500,000 bytes (1.43) give 1.4 MB, while 15,000,000 (14.3) give 14 MB.
 */
export function formatMediaSize(bytes: number): string {
  if (bytes < megabyte) return `${Math.max(1, Math.round(bytes / 1024))} KB`;
  return `${formatDecimal(bytes / megabyte, bytes < 10 * megabyte ? 1 : 0)} MB`;
}

/** The duration and the size, as far as they are known. */
export const mediaFacts = ({ duration, size }: Pick<MediaPart, 'duration' | 'size'>) =>
  [duration && formatMediaDuration(duration), size && formatMediaSize(size)].filter(Boolean).join(' · ');

const icons = { image: Image, video: Play, voice: Music, audio: Music, file: FileText };

/** The round sign at the start of a media card. */
export function KindIcon({ kind }: Pick<MediaPart, 'kind'>) {
  const Icon = icons[kind];
  return (
    <span className="room-media-icon" aria-hidden="true">
      <Icon />
    </span>
  );
}

/** Whether a web page can be what was sent. Otherwise it is a proxy's. */
const mayBePage = ({ kind, mimetype }: MediaPart) =>
  kind === 'file' && (!mimetype || /^text\/|html|octet-stream/i.test(mimetype));

/**
 * A server path is prepared first, and the load waits for that. The check after the load makes an
 * aborted download throw even if its bytes have come, so `getSource` doesn't store them.
 */
async function download(part: MediaPart, url: string, session: string, signal: AbortSignal): Promise<MediaSource> {
  if (isServerPath(url)) await prepareRoomMedia(url, signal, session);
  const source = await loadMedia(url, session, signal, { mayBePage: mayBePage(part), limitMs: remoteFileLimitMs });
  signal.throwIfAborted();
  return source;
}

/**
 * Photos from the phone have words of their own, for the failure as well as for the wait in the
 * viewer.
 */
const isPhonePhoto = ({ kind, url }: MediaPart) => kind === 'image' && isOnPhone(url);
export const failureKey = (part: MediaPart): TextKey =>
  isPhonePhoto(part) ? 'thread.media.photoFailed' : 'thread.media.failed';

/** Stands in the viewer until there is something to show. */
export function ViewerWait({ part, failed, onRetry }: { part: MediaPart; failed: boolean; onRetry: () => void }) {
  const t = useTranslate();
  return (
    <p role="status" data-testid="image-viewer-wait">
      {failed && (
        <Key look="quiet" onClick={onRetry}>
          {t(failureKey(part))}
        </Key>
      )}
      {!failed && (isPhonePhoto(part) ? t('thread.media.gettingPhoto') : <span className="spinner" />)}
    </p>
  );
}

/**
 * The import stands inside a function, so loading this module doesn't fetch the speech code.
 */
const loadPausing = async () => (await import('~/speech/audioMode/otherVoice')).keepRepliesPaused;

/** The recording that was started last. */
let latest: HTMLAudioElement | undefined;

/** Only one recording sounds at a time. */
function endOthers({ currentTarget: player }: SyntheticEvent<HTMLAudioElement>): void {
  // Starting the same player again must not pause it, hence the comparison. `latest` belongs to
  // the module, so this works across cards.
  if (latest !== player) latest?.pause();
  latest = player;
}

/**
 * Plays a recording as soon as it has come. Replies that this device reads aloud wait meanwhile, until the user resumes one.
 */
function Recording({ src, name, onError }: { src?: string; name: string; onError: () => void }) {
  // Follows the element's own play and pause events, so a press on the browser's controls counts
  // as much as a start from code.
  const [playing, setPlaying] = useState(false);
  useEffect(() => (playing ? startLazily(loadPausing) : undefined), [playing]);
  const player = useRef<HTMLAudioElement>(null);
  // Safari lets a player begin by itself only if the press has loaded it.
  useLayoutEffect(() => player.current?.load(), []);
  // The player is mounted before there is a source, so this does nothing at first and starts the
  // sound once `src` is set.
  useEffect(() => {
    // `onError` says what can't be played. What the browser refuses to start, the user can.
    if (src) player.current?.play().catch(() => {});
  }, [src]);
  // True only after an explicit resume: without a `pausePress` the comparison is with undefined
  // and gives false.
  const replyResumed = useStore(speechState, ({ pausePress }) => pausePress?.paused === false);
  useEffect(() => {
    if (replyResumed) player.current?.pause();
  }, [replyResumed]);
  return (
    // biome-ignore lint/a11y/useMediaCaption: the transcript, where there is one, stands below
    <audio
      ref={player}
      src={src}
      aria-label={name}
      controls
      hidden={!src}
      data-no-swipe=""
      onPlay={(event) => {
        // Pausing the other player fires its own `onPause`, which clears `playing` over there.
        endOthers(event);
        setPlaying(true);
      }}
      onPause={() => setPlaying(false)}
      onError={onError}
    />
  );
}

function Poster({ thumb }: { thumb: string }) {
  const poster = useRef<HTMLSpanElement>(null);
  // The thumbnail depends on the poster being near the view. Until it has a source, the play mark
  // stands alone.
  const { src } = useRoomMediaSrc(thumb, useNearView(poster, mediaReach));
  return (
    <span ref={poster} className="room-media-poster">
      {src && <img src={src} alt="" loading="lazy" />}
      <PlayMark />
    </span>
  );
}

/** Media that is downloaded at the first tap, and then played or opened. */
export function RoomMediaCard({ part, url }: { part: MediaPart; url: string }) {
  const t = useTranslate();
  const session = useContext(SessionIdContext);
  const { kind, thumb, mimetype: type, transcript } = part;
  const label = t(`thread.media.${kind}`);
  const name = part.name || label;

  const [source, setSource] = useState<MediaSource>();
  const src = useSourceUrl(source);
  const [viewerOpen, setViewerOpen] = useState(false);
  const { busy, error, note, run, setNote, setError } = useAction({ quiet: true });
  const follow = useFollow({ whileShown: true });
  const request = useRef<AbortController>(null);
  // The ref is read at unmount, not when the effect runs, so the newest request is the one
  // aborted.
  useEffect(() => () => request.current?.abort(), []);

  const getSource = async () => {
    // Closing the viewer aborts the current controller, and an aborted one stays aborted, so each
    // press needs its own.
    request.current = new AbortController();
    // A file that has come is whole, though nothing may have opened it.
    if (source && (!error || (kind === 'file' && source instanceof Blob))) return source;
    // Its address may have lapsed.
    if (error) forgetMedia(url);
    // Drops the failed source at once, so that neither the player nor the viewer is given it again
    // while the new one is on its way.
    setSource(undefined);
    const ready = await download(part, url, session, request.current.signal);
    setSource(ready);
    return ready;
  };
  const open = async ({ isAwaited }: Followed) => {
    // Deliberately not awaited here: a file hands the pending promise to `openWhenFetched`, which
    // can then open a tab while the press is still being handled.
    const ready = getSource();
    if (kind === 'file') {
      // True only for a server file with a known type for which `passiveType` finds nothing. An
      // unknown type leaves it false.
      const isSaved = isServerPath(url) && Boolean(type && !passiveType(type));
      const savedTo = await openWhenFetched(ready, isAwaited, { name, type, isSaved });
      const saved = savedTo && savedTexts[savedTo];
      if (saved) setNote(t(saved));
      return;
    }
    await ready;
    // The download may outlast the user's interest, and then the viewer stays shut. Sound needs
    // nothing more here, because storing the source has already fed the player.
    if (isAwaited() && (kind === 'image' || kind === 'video')) setViewerOpen(true);
  };
  const press = () => void run('open', () => open(follow()));
  // This comes after a download that succeeded. Setting the error makes the next `getSource`
  // forget the address and load again, except for a file already held as a Blob.
  const onPlayError = () => setError(t('thread.fileOpenFailed'));

  // The later assignments win: a running download hides an error, and an error hides the note of a
  // finished save. The note in turn hides duration and size, and the invitation to tap is left
  // when none of them is there.
  let facts = note || mediaFacts(part) || t('thread.media.tapToGet');
  if (busy) facts = t('thread.media.downloading');
  else if (error) facts = t(failureKey(part));

  // A recording's player is mounted while the card is still busy, so it exists from the press on.
  // An error unmounts it, and the next press starts with a new element.
  return (
    <div className={`room-media card ${kind}`}>
      <Button
        className="room-media-open"
        data-testid="room-media-card"
        aria-label={part.name ? t('common.labelled', { label, value: part.name }) : label}
        waits={busy}
        onClick={press}
      >
        {kind === 'video' && thumb && isServerPath(thumb) ? <Poster thumb={thumb} /> : <KindIcon kind={kind} />}
        <span className="room-media-words">
          <span>{mediaLabel(t, part)}</span>
          <small>{facts}</small>
          {busy && <ProgressBar />}
        </span>
      </Button>
      {error && (
        <p className="room-media-why" role="alert">
          {error instanceof SaveError ? t(saveFailureText(error)) : error.message}
        </p>
      )}
      {(source || busy) && !error && (kind === 'voice' || kind === 'audio') && (
        <Recording src={src} name={name} onError={onPlayError} />
      )}
      {transcript && (
        <p className="room-media-transcript" data-testid="voice-transcript">
          {transcript}
        </p>
      )}
      {viewerOpen && (
        <LazyMediaViewer
          src={kind === 'image' && !error ? src : undefined}
          video={kind === 'video' && !error ? src : undefined}
          alt={name}
          caption={part.name}
          save={src ? { url: src, name, kind: kind === 'video' ? 'video' : 'image', type } : undefined}
          onError={onPlayError}
          onClose={() => {
            // Another try must not open it again.
            request.current?.abort();
            setViewerOpen(false);
          }}
        >
          <ViewerWait part={part} failed={Boolean(error)} onRetry={press} />
        </LazyMediaViewer>
      )}
    </div>
  );
}
