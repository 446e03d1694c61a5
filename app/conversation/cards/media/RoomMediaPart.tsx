/*
 * Decides how a media part appears: as a card without a button if it is only on the phone or has
 * no address, as a photo tile if there is a small picture to show, and otherwise as the card that
 * downloads at a press. The tile asks for its small picture when it comes near the view and for
 * the full one once it has been opened. A server photo whose small picture fails turns into the
 * download card.
 */
import { useRef, useState } from 'react';
import { mediaLabel } from '~/conversation/rows/messageWords';
import type { MediaPart } from '~/core/model/messageTypes';
import { LazyMediaViewer } from '~/files/viewer/ViewerHost';
import { useTranslate } from '~/i18n/runtime';
import { useNearView } from '~/lib/dom/useNearView';
import { isServerPath, mediaReach, useRoomMediaSrc } from './mediaSource';
import { failureKey, formatMediaSize, KindIcon, RoomMediaCard, ViewerWait } from './RoomMediaCard';
import './media.css';

/** A photo's thumbnail, which opens the full photo in the viewer. */
function RoomPhotoTile({ part, url }: { part: MediaPart; url: string }) {
  const t = useTranslate();
  const { thumb, w, h, mimetype } = part;
  const name = part.name || t('thread.media.image');
  const tile = useRef<HTMLDivElement>(null);
  const near = useNearView(tile, mediaReach);
  // Closing leads to `closed`, not back to `unopened`, so `wasOpened` stays true and the full
  // picture is still wanted afterwards.
  const [viewer, setViewer] = useState<'unopened' | 'open' | 'closed'>('unopened');

  const wasOpened = viewer !== 'unopened';
  const small = useRoomMediaSrc(thumb || url, near || wasOpened);
  // Without a thumbnail the first argument is empty, because `small` then already holds the
  // picture at `url`. That is why `full` falls back to `small`.
  const large = useRoomMediaSrc(thumb && url, wasOpened);
  const full = thumb ? large : small;

  // Other photos, such as the phone's, stay a tile with the failure written on it, and a tap tries
  // again.
  if (small.failed && isServerPath(url)) return <RoomMediaCard part={part} url={url} />;

  const open = () => {
    // Serves both the tap on the tile and the retry key in the viewer. Pictures that haven't
    // failed are left alone.
    for (const picture of [small, large]) if (picture.failed) picture.again();
    setViewer('open');
  };

  // Reserves the picture's room before it has loaded. If either side is missing or zero, no ratio
  // is set.
  const aspectRatio = w && h ? `${w} / ${h}` : undefined;
  return (
    <div ref={tile} className={`room-media photo${small.src || small.failed ? '' : ' waiting'}`} data-own-pinch="">
      <button
        type="button"
        className="room-photo-open"
        data-testid="room-photo"
        aria-label={t('thread.media.openPhoto', { name: part.name ?? '' }).trim()}
        onClick={open}
      >
        {small.src && !small.failed ? (
          <img
            src={small.src}
            alt={name}
            loading="lazy"
            referrerPolicy="no-referrer"
            style={{ aspectRatio }}
            onError={small.onDrawError}
          />
        ) : (
          <span className="room-photo-wait" data-testid="room-photo-wait" style={{ aspectRatio }}>
            {small.failed && t(failureKey(part))}
          </span>
        )}
      </button>
      {viewer === 'open' && (
        <LazyMediaViewer
          src={full.failed ? undefined : full.src}
          alt={name}
          caption={part.name}
          save={full.src ? { url: full.src, name, kind: 'image', type: mimetype } : undefined}
          onError={full.onDrawError}
          onClose={() => setViewer('closed')}
        >
          <ViewerWait part={part} failed={full.failed} onRetry={open} />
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
export function RoomMediaPart(part: MediaPart) {
  const { url, kind, thumb } = part;
  if (part.on_phone || !url) return <OnPhoneCard part={part} />;
  // A server photo without a thumbnail gets the card, so its full size isn't fetched before a
  // press.
  const View = kind === 'image' && (thumb || !isServerPath(url)) ? RoomPhotoTile : RoomMediaCard;
  // A new address mounts a new view, so a source, an error or an open viewer doesn't carry over to
  // other media.
  return <View key={url} part={part} url={url} />;
}
