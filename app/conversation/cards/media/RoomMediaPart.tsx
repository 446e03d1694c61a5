import type { MediaPart } from '~/core/thread/messageTypes';
import { useTranslate } from '~/i18n/runtime';
import { KindIcon } from './KindIcon';
import './media.css';
import { formatMediaSize, kindLabel, shownName } from './mediaFacts';
import { isOnServer } from './mediaSource';
import { RoomMediaCard } from './RoomMediaCard';
import { RoomPhotoTile } from './RoomPhotoTile';

function OnPhoneCard({ part }: { part: MediaPart }) {
  const t = useTranslate();
  return (
    <div className={`room-media card on-phone ${part.kind}`} data-testid="room-media-on-phone">
      <KindIcon kind={part.kind} />
      <span className="room-media-words">
        <span>{t('thread.media.onThePhone', { what: shownName(part) ?? t(kindLabel(part)) })}</span>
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
