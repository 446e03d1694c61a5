import type { ReactNode } from 'react';
import { fetchBridgeImage } from '~/core/api/people/bridges';
import { displaySource } from '~/core/files/safeBytes';
import { useLoad } from '~/lib/async/useLoad';
import { classNames } from '~/lib/dom/classNames';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';

async function loadPicture(path: string, at: string, signal: AbortSignal) {
  const bytes = await fetchBridgeImage(path, signal, at);
  return bytes.type.startsWith('image/') ? displaySource(bytes) : undefined;
}

interface RemoteIconProps {
  /** A path on the server `at`. */
  src: string;
  at: string;
  avatar?: boolean;
  /** Stands in while there is no picture. */
  children?: ReactNode;
}

/** A bridge's icon or an account's picture. It is decoration: the name stands beside it. */
export function RemoteIcon({ src, at, avatar, children }: RemoteIconProps) {
  const picture = useLoad(src ? [src, at] : null, (signal) => loadPicture(src, at, signal)).data;
  const objectUrl = useObjectUrl(picture instanceof Blob ? picture : undefined);
  const url = typeof picture === 'string' ? picture : objectUrl;
  return (
    <span className={classNames('remote-icon', avatar && 'round')} aria-hidden>
      {url ? <img src={url} alt="" /> : children}
    </span>
  );
}
