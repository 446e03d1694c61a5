import { useContext, useState } from 'react';
import { fetchServerMedia, type MediaOptions } from '~/core/api/raw';
import { displaySource } from '~/core/files/safeBytes';
import { isWebAddress } from '~/core/native/webAddress';
import { dropPhoneMediaSrc, phoneMediaPrefix, phoneMediaSrc } from '~/core/phone/companion/media';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { translate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';

/** Media is fetched once it is within one screen of the visible area. */
export const mediaReach = '100% 0px';

export const isServerPath = (reference = '') => reference.startsWith('/');
export const isOnPhone = (reference = '') => reference.startsWith(phoneMediaPrefix);

/** Bytes in the page, or an address that the page can load without a credential. */
export type MediaSource = Blob | string;

/** Gets media from wherever its reference points: the thread's server, the phone, or the web. */
export async function loadMedia(
  reference: string,
  session: string,
  signal?: AbortSignal,
  options?: MediaOptions,
): Promise<MediaSource> {
  if (isServerPath(reference)) return displaySource(await fetchServerMedia(reference, signal, session, options));
  if (isOnPhone(reference)) return phoneMediaSrc(reference);
  // An address from a message must not reach the phone's own files, which saving would copy to a shared folder.
  if (!isWebAddress(reference) && !/^data:/i.test(reference)) throw new Error(translate('thread.fileOpenFailed'));
  return reference;
}

/** Makes the next `loadMedia` ask the phone again. */
export function forgetMedia(reference?: string): void {
  if (reference && isOnPhone(reference)) dropPhoneMediaSrc(reference);
}

/** A source as a URL; one of bytes is revoked with the component. */
export function useSourceUrl(source: MediaSource | undefined): string | undefined {
  const objectUrl = useObjectUrl(typeof source === 'string' ? undefined : source);
  return typeof source === 'string' ? source : objectUrl;
}

/**
 * The URL of a chat's picture, loaded while `enabled`; `again` starts over. A picture that failed because the browser
 * can't draw it still has its URL, and can be saved.
 */
export function useRoomMediaSrc(reference: string | undefined, enabled: boolean) {
  const session = useContext(SessionIdContext);
  const [attempt, setAttempt] = useState(0);
  /** How often in a row the browser could not draw the picture. */
  const [drawErrors, setDrawErrors] = useState(0);
  const { data, error } = useLoad(reference && enabled ? [reference, attempt] : null, (signal) =>
    loadMedia(reference ?? '', session, signal),
  );
  const reload = () => {
    forgetMedia(reference);
    setAttempt(attempt + 1);
  };
  const again = () => {
    setDrawErrors(0);
    reload();
  };
  // An address from the phone or the web may have lapsed, so it gets one automatic retry.
  const retries = isServerPath(reference) ? 0 : 1;
  const onDrawError = () => {
    if (drawErrors < retries) reload();
    setDrawErrors(drawErrors + 1);
  };
  return { src: useSourceUrl(data), failed: error !== undefined || drawErrors > retries, again, onDrawError };
}
