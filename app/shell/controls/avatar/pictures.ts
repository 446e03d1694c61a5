import { fetchContactPhoto } from '~/core/api/people/contacts';
import { fetchImageOrNull } from '~/core/api/raw';
import { displayUrl } from '~/core/files/safeBytes';

/** The possible sources of a person's picture, on one server. */
export interface PictureChoice {
  server: string;
  /** Set when the person comes with a thread of another server, which is then asked instead. */
  holder?: string;
  id: string;
  /** The photo's version: empty if unknown, undefined if there is no photo. */
  photo?: string;
  /** A fallback picture that came with the row, such as a chat network's. */
  url?: string;
  etag?: string;
}

/** Cached for the life of the page, so that each picture is fetched once however many rows show it. */
const pictures = new Map<string, Promise<string | null>>();

function fetchOnce(key: string, fetchPicture: () => Promise<Blob | null>): Promise<string | null> {
  const held = pictures.get(key);
  if (held) return held;
  const asked = fetchPicture().then(
    (blob) => blob && displayUrl(blob),
    () => {
      pictures.delete(key);
      return null;
    },
  );
  pictures.set(key, asked);
  return asked;
}

/** A local URL of the contact's photo, else of the row's picture, else null. */
export async function findPicture({
  server,
  holder,
  id,
  photo,
  url,
  etag = '',
}: PictureChoice): Promise<string | null> {
  const from = holder ?? server;
  const fetchPhoto = () => fetchContactPhoto(id, undefined, false, holder);
  const own = photo === undefined ? null : await fetchOnce(`${from} ${id}:${photo}`, fetchPhoto);
  return own ?? (url ? fetchOnce(`${from} ${url}:${etag}`, () => fetchImageOrNull(url, undefined, holder)) : null);
}
