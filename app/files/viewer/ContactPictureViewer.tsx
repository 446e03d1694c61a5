/*
 * Loads a contact's large picture from the page's server and hands it to the lazily loaded viewer.
 * A string serves as the address directly, while a Blob gets an object URL first. Without an
 * address, the viewer shows a status text that tells loading from failure.
 */
import { useState } from 'react';
import { fetchContactPhoto } from '~/core/api/people/contacts';
import { displaySource } from '~/core/files/safeBytes';
import { usePageServer } from '~/core/net/pageServer';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';
import { LazyMediaViewer } from './ViewerHost';

interface ContactPictureViewerProps {
  id: string;
  name: string;
  onClose: () => void;
}

/** Shows the large picture of a contact of the page's server. */
export function ContactPictureViewer({ id, name, onClose }: ContactPictureViewerProps) {
  const t = useTranslate();
  const server = usePageServer();
  // Set once the viewer reports an error; `src` is then withheld, since the viewer shows its
  // children only without one.
  const [undrawable, setUndrawable] = useState(false);
  const { data: source, error } = useLoad([id, serverKeyAt(server)], async (signal) => {
    const picture = await fetchContactPhoto(id, signal, true, server);
    return picture && displaySource(picture);
  });
  const objectUrl = useObjectUrl(source instanceof Blob ? source : null);
  const src = typeof source === 'string' ? source : objectUrl;
  // Only `null` means that there is no picture; `undefined` keeps the loading text.
  const isUnavailable = undrawable || source === null || error !== undefined;
  return (
    <LazyMediaViewer
      src={undrawable ? undefined : src}
      alt={t('people.photoOf', { name })}
      onError={() => setUndrawable(true)}
      onClose={onClose}
    >
      <p role="status">{t(isUnavailable ? 'people.pictureUnavailable' : 'people.pictureLoading')}</p>
    </LazyMediaViewer>
  );
}
