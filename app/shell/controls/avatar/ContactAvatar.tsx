import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';
import './avatar.css';
import { initialsOf, shadeOf } from './look';
import { findPicture, type PictureChoice } from './pictures';
import { useNearView } from './useNearView';

interface ContactAvatarProps {
  /** A contact's id, "mail:" and an address, "me", or a thread's session. */
  id: string;
  name: string;
  /** What the server says of the contact's photo: null for none. Left out where nobody has said. */
  photo?: { etag?: string } | null;
  /** Another picture, which came with the row. */
  picture?: { url: string; etag?: string } | null;
  size?: 'row' | 'card';
  /** Shows the picture larger. Without it, or without a picture, a tap is the row's. */
  onOpen?: () => void;
}

/** The picture of a person, once it is wanted and fetched. */
function usePicture(wanted: boolean, { id, photo, url, etag }: Omit<PictureChoice, 'server'>): string | null {
  const server = useCurrentServerBase();
  const [src, setSrc] = useState<string | null>(null);
  useEffect(() => {
    if (!wanted) return;
    let late = false;
    findPicture({ server, id, photo, url, etag }).then((found) => !late && setSrc(found));
    return () => {
      late = true;
      setSrc(null);
    };
  }, [wanted, server, id, photo, url, etag]);
  return src;
}

/** A person's round picture, or the initials while there is none. */
export function ContactAvatar({ id, name, photo, picture, size = 'row', onOpen }: ContactAvatarProps) {
  const t = useTranslate();
  const place = useRef<HTMLSpanElement>(null);
  const version = photo === undefined ? '' : photo?.etag;
  const src = usePicture(useNearView(place), { id, photo: version, url: picture?.url, etag: picture?.etag });

  const isCard = size === 'card';
  const className = `contact-avatar ${size} shade-${shadeOf(id)}`;
  const face = src ? (
    <img src={src} alt={isCard ? t('people.photoOf', { name }) : ''} draggable={false} />
  ) : (
    <span className="initials">{initialsOf(name)}</span>
  );
  if (!src || !onOpen) {
    return (
      <span ref={place} className={className} data-testid="contact-avatar" aria-hidden={!isCard || undefined}>
        {face}
      </span>
    );
  }
  const open = (event: MouseEvent) => {
    event.preventDefault();
    event.stopPropagation();
    onOpen();
  };
  return (
    <button
      type="button"
      className={`${className} openable`}
      data-testid="contact-avatar"
      aria-label={t('people.enlarge', { name })}
      onClick={open}
    >
      {face}
    </button>
  );
}
