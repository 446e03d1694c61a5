import { type MouseEvent, useEffect, useRef, useState } from 'react';
import { usePageServer } from '~/core/net/pageServer';
import { serviceServer } from '~/core/net/routing/serviceServers';
import { threadServer } from '~/core/net/routing/threadServers';
import { useTranslate } from '~/i18n/runtime';
import { askUntilAnswered } from '~/lib/async/worthRetry';
import './avatar.css';
import { useNearView } from '~/lib/dom/useNearView';
import { initialsOf, shadeOf } from './look';
import { findPicture, type PictureChoice } from './pictures';

interface ContactAvatarProps {
  /** A contact's id, "mail:" and an address, "me", or a thread's session. */
  id: string;
  name: string;
  /** The contact's photo version from the server: null for no photo, undefined if unknown. */
  photo?: { etag?: string } | null;
  /** A fallback picture that came with the row. */
  picture?: { url: string; etag?: string | null } | null;
  /** The thread that the person comes with. The pictures are fetched from its server, or else from the page's. */
  session?: string;
  size?: 'row' | 'card';
  /** Enlarges the picture. Without this or without a picture, the tap goes to the row. */
  onOpen?: () => void;
}

/** Loads a person's picture once it is needed. */
function usePicture(
  wanted: boolean,
  session: string,
  { id, photo, url, etag }: Omit<PictureChoice, 'server'>,
): string | null {
  const page = usePageServer();
  const [src, setSrc] = useState<string | null>(null);
  useEffect(() => {
    if (!wanted) return;
    const holder = session ? (threadServer(session) ?? undefined) : page;
    const stop = askUntilAnswered(
      (signal) => findPicture({ server: serviceServer('/contacts'), holder, id, photo, url, etag }, signal),
      setSrc,
    );
    return () => {
      stop();
      setSrc(null);
    };
  }, [wanted, page, session, id, photo, url, etag]);
  return src;
}

/** A person's round picture, or the initials while there is none. */
export function ContactAvatar({ id, name, photo, picture, session = '', size = 'row', onOpen }: ContactAvatarProps) {
  const t = useTranslate();
  const place = useRef<HTMLSpanElement>(null);
  const version = photo === undefined ? '' : photo?.etag;
  const src = usePicture(useNearView(place), session, {
    id,
    photo: version,
    url: picture?.url,
    etag: picture?.etag ?? undefined,
  });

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
