import { fetchContactPhoto } from '~/core/api/people/contacts';
import { fetchImageOrNull } from '~/core/api/raw';
import { PictureCache } from './PictureCache';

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

const mostUnused = 200;
const pictures = new PictureCache(mostUnused);

/** A local URL of the contact's photo, else of the row's picture, else null. It is valid until `signal` aborts. */
export async function findPicture(choice: PictureChoice, signal: AbortSignal): Promise<string | null> {
  const { server, holder, id, photo, url, etag = '' } = choice;
  const from = holder ?? server;
  const fetchPhoto = () => fetchContactPhoto(id, undefined, false, holder);
  const own = photo === undefined ? null : await pictures.hold(`${from} ${id}:${photo}`, fetchPhoto, signal);
  if (own || !url) return own;
  return pictures.hold(`${from} ${url}:${etag}`, () => fetchImageOrNull(url, undefined, holder), signal);
}
