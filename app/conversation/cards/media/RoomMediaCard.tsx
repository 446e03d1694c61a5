import { FileText, Image, Mic, Music, Play } from 'lucide-react';
import { useContext, useEffect, useRef, useState } from 'react';
import { mediaLabel } from '~/conversation/rows/messageWords';
import { prepareRoomMedia } from '~/core/api/files/files';
import { SaveError } from '~/core/files/saving';
import type { MediaPart } from '~/core/thread/messageTypes';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { openBytes, openExternally } from '~/files/openExternally';
import { savedTexts, saveFailureText } from '~/files/savedTexts';
import { PlayMark } from '~/files/video/PlayMark';
import { LazyMediaViewer } from '~/files/viewer/ViewerHost';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useNearView } from '~/lib/dom/useNearView';
import { Button } from '~/shell/ui/Button';
import { ProgressBar } from '~/shell/ui/feedback/ProgressBar';
import {
  forgetMedia,
  isOnServer,
  loadMedia,
  type MediaSource,
  mediaReach,
  useRoomMediaSrc,
  useSourceUrl,
} from './mediaSource';

const formatMediaDuration = (ms: number) => formatClock(Math.round(ms / 1000));

const megabyte = 1024 * 1024;

export function formatMediaSize(bytes: number): string {
  if (bytes < megabyte) return `${Math.max(1, Math.round(bytes / 1024))} KB`;
  return `${(bytes / megabyte).toFixed(bytes < 10 * megabyte ? 1 : 0)} MB`;
}

/** The duration and the size, as far as they are known. */
export const mediaFacts = ({ duration, size }: Pick<MediaPart, 'duration' | 'size'>) =>
  [duration && formatMediaDuration(duration), size && formatMediaSize(size)].filter(Boolean).join(' · ');

const icons = { image: Image, video: Play, voice: Mic, audio: Music, file: FileText };

/** The round sign at the start of a media card. */
export function KindIcon({ kind }: Pick<MediaPart, 'kind'>) {
  const Icon = icons[kind];
  return (
    <span className="room-media-icon" aria-hidden="true">
      <Icon />
    </span>
  );
}

async function download(url: string, session: string, signal?: AbortSignal): Promise<MediaSource> {
  if (isOnServer(url)) await prepareRoomMedia(url, signal, session);
  const source = await loadMedia(url, session, signal);
  signal?.throwIfAborted();
  return source;
}

function Poster({ thumb }: { thumb: string }) {
  const poster = useRef<HTMLSpanElement>(null);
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
  const { busy, error, note, run, setNote } = useAction();
  const request = useRef<AbortController>(null);
  useEffect(() => () => request.current?.abort(), []);

  const open = async () => {
    request.current = new AbortController();
    const ready = source ?? (await download(url, session, request.current.signal));
    setSource(ready);
    if (kind === 'image' || kind === 'video') setViewerOpen(true);
    if (kind !== 'file') return;
    const savedTo = await (typeof ready === 'string'
      ? openExternally(ready, name, type)
      : openBytes(ready, name, type));
    const saved = savedTo && savedTexts[savedTo];
    if (saved) setNote(t(saved));
  };
  const press = async () => {
    if (await run('open', open)) return;
    forgetMedia(url);
    setSource(undefined);
  };

  let facts = note || mediaFacts(part) || t('thread.media.tapToGet');
  if (busy) facts = t('thread.media.downloading');
  else if (error) facts = t('thread.media.failed');

  return (
    <div className={`room-media card ${kind}`}>
      <Button
        className="room-media-open"
        data-testid="room-media-card"
        aria-label={part.name ? t('common.labelled', { label, value: part.name }) : label}
        waits={busy}
        onClick={press}
      >
        {kind === 'video' && thumb && isOnServer(thumb) ? <Poster thumb={thumb} /> : <KindIcon kind={kind} />}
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
      {src && (kind === 'voice' || kind === 'audio') && (
        // biome-ignore lint/a11y/useMediaCaption: the transcript, where there is one, stands below
        <audio src={src} aria-label={name} controls autoPlay data-no-swipe="" />
      )}
      {transcript && (
        <p className="room-media-transcript" data-testid="voice-transcript">
          {transcript}
        </p>
      )}
      {viewerOpen && src && (
        <LazyMediaViewer
          src={kind === 'image' ? src : undefined}
          video={kind === 'video' ? src : undefined}
          alt={name}
          caption={part.name}
          save={{ url: src, name, kind: kind === 'video' ? 'video' : 'image', type }}
          onClose={() => setViewerOpen(false)}
        />
      )}
    </div>
  );
}
