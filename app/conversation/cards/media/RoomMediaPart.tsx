import { useRef, useState } from 'react';
import { mediaLabel } from '~/conversation/rows/messageWords';
import type { MediaPart } from '~/core/thread/messageTypes';
import { LazyMediaViewer } from '~/files/viewer/ViewerHost';
import { useTranslate } from '~/i18n/runtime';
import { useNearView } from '~/lib/dom/useNearView';
import { Key } from '~/shell/ui/Key';
import { isOnPhone, isOnServer, mediaReach, useRoomMediaSrc } from './mediaSource';
import { formatMediaSize, KindIcon, RoomMediaCard } from './RoomMediaCard';
import './media.css';

/** A photo's thumbnail, which opens the full photo in the viewer. */
function RoomPhotoTile({ part, url }: { part: MediaPart; url: string }) {
  const t = useTranslate();
  const { thumb, w, h, mimetype } = part;
  const name = part.name || t('thread.media.image');
  const tile = useRef<HTMLDivElement>(null);
  const near = useNearView(tile, mediaReach);
  const [viewer, setViewer] = useState<'unopened' | 'open' | 'closed'>('unopened');
  /** How often in a row the browser could not draw the picture. */
  const [drawErrors, setDrawErrors] = useState(0);

  const wasOpened = viewer !== 'unopened';
  const small = useRoomMediaSrc(thumb || url, near || wasOpened);
  const large = useRoomMediaSrc(thumb && url, wasOpened);
  const full = thumb ? large : small;

  // An address from the phone may have lapsed, so it gets one automatic retry.
  const retries = isOnServer(url) ? 0 : 1;
  const failed = small.failed || drawErrors > retries;
  if (failed && isOnServer(url)) return <RoomMediaCard part={part} url={url} />;

  const reload = () => {
    small.again();
    large.again();
  };
  const onDrawError = () => {
    if (drawErrors < retries) reload();
    setDrawErrors(drawErrors + 1);
  };
  const open = () => {
    if (failed) {
      setDrawErrors(0);
      reload();
    } else if (large.failed) large.again();
    setViewer('open');
  };

  const aspectRatio = w && h ? `${w} / ${h}` : undefined;
  return (
    <div ref={tile} className={`room-media photo${small.src || failed ? '' : ' waiting'}`} data-own-pinch="">
      <button
        type="button"
        className="room-photo-open"
        data-testid="room-photo"
        aria-label={t('thread.media.openPhoto', { name: part.name ?? '' }).trim()}
        onClick={open}
      >
        {small.src && !failed ? (
          <img
            src={small.src}
            alt={name}
            loading="lazy"
            referrerPolicy="no-referrer"
            style={{ aspectRatio }}
            onError={onDrawError}
          />
        ) : (
          <span className="room-photo-wait" data-testid="room-photo-wait" style={{ aspectRatio }}>
            {failed && t('thread.media.photoFailed')}
          </span>
        )}
      </button>
      {viewer === 'open' && (
        <LazyMediaViewer
          src={full.src}
          alt={name}
          caption={part.name}
          save={full.src ? { url: full.src, name, kind: 'image', type: mimetype } : undefined}
          onClose={() => setViewer('closed')}
        >
          <p role="status" data-testid="image-viewer-wait">
            {full.failed && (
              <Key look="quiet" onClick={open}>
                {t(isOnServer(url) ? 'thread.media.failed' : 'thread.media.photoFailed')}
              </Key>
            )}
            {!full.failed && (isOnPhone(url) ? t('thread.media.gettingPhoto') : <span className="spinner" />)}
          </p>
        </LazyMediaViewer>
      )}
    </div>
  );
}

function OnPhoneCard({ part }: { part: MediaPart }) {
  const t = useTranslate();
  return (
    <div className={`room-media card on-phone ${part.kind}`} data-testid="room-media-on-phone">
      <KindIcon kind={part.kind} />
      <span className="room-media-words">
        <span>{t('thread.media.onThePhone', { what: mediaLabel(t, part) })}</span>
        {part.size ? <small>{formatMediaSize(part.size)}</small> : null}
      </span>
    </div>
  );
}

/** A photo, video, recording or file in a chat with people. */
export function RoomMediaPart({ data: part }: { data: MediaPart }) {
  const { url, kind, thumb } = part;
  if (part.on_phone || !url) return <OnPhoneCard part={part} />;
  const View = kind === 'image' && (thumb || !isOnServer(url)) ? RoomPhotoTile : RoomMediaCard;
  return <View key={url} part={part} url={url} />;
}
