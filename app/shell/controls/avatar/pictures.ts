import { fetchContactPhoto } from '~/core/api/people/contacts';
import { fetchImageOrNull } from '~/core/api/raw';

/** Which picture a person may have; all of it is one server's own. */
export interface PictureChoice {
  server: string;
  id: string;
  /** The version of the contact's photo: empty while nobody has said, undefined where there is none. */
  photo?: string;
  /** Another picture that came with the row, such as a chat network's. */
  url?: string;
  etag?: string;
}

/** Every picture of this page's life, so that each is fetched once, however many rows show it. */
const pictures = new Map<string, Promise<string | null>>();

function fetchOnce(key: string, fetchPicture: () => Promise<Blob | null>): Promise<string | null> {
  const held = pictures.get(key);
  if (held) return held;
  const asked = fetchPicture().then(
    (blob) => blob && URL.createObjectURL(blob),
    () => {
      pictures.delete(key);
      return null;
    },
  );
  pictures.set(key, asked);
  return asked;
}

/** The address of the contact's photo, else of the row's picture, else null. */
export async function findPicture({ server, id, photo, url, etag = '' }: PictureChoice): Promise<string | null> {
  const own = photo === undefined ? null : await fetchOnce(`${server} ${id}:${photo}`, () => fetchContactPhoto(id));
  return own ?? (url ? fetchOnce(`${server} ${url}:${etag}`, () => fetchImageOrNull(url)) : null);
}
