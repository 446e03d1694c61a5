import { fetchUpload, fetchUploadLink } from '~/core/api/files/uploads';
import { displayUrl } from '~/core/files/safeBytes';
import { currentServerBase } from '~/core/pairing/serverBase';

const keptThumbnails = 60;
const linkLifeMs = 4 * 60 * 60 * 1000;

const thumbnails = new Map<string, Promise<string | null>>();
const videoLinks = new Map<string, { at: number; link: Promise<string | null> }>();

/** Two servers may use the same path. */
const keyOf = (path: string, server?: string | null) => `${server ?? currentServerBase()}\n${path}`;

function evictOldestThumbnail(): void {
  const [oldest] = thumbnails;
  if (!oldest) return;
  const [key, thumbnail] = oldest;
  thumbnails.delete(key);
  void thumbnail.then((url) => url && URL.revokeObjectURL(url));
}

/** A local URL of an uploaded picture, fetched once. Null when it is no picture, or can't be fetched just now. */
export function pictureThumbnail(path: string, server?: string | null): Promise<string | null> {
  const key = keyOf(path, server);
  const known = thumbnails.get(key);
  if (known) return known;

  const thumbnail: Promise<string | null> = fetchUpload(path, undefined, server)
    .then((bytes) => (bytes.type.startsWith('image/') ? displayUrl(bytes) : null))
    .catch(() => {
      if (thumbnails.get(key) === thumbnail) thumbnails.delete(key);
      return null;
    });
  thumbnails.set(key, thumbnail);
  if (thumbnails.size > keptThumbnails) evictOldestThumbnail();
  return thumbnail;
}

/** A signed link to an uploaded video, asked for again after four hours. Null when the server gives none just now. */
export function videoLinkFor(path: string, server?: string | null): Promise<string | null> {
  const key = keyOf(path, server);
  const known = videoLinks.get(key);
  if (known && Date.now() - known.at < linkLifeMs) return known.link;

  const link = fetchUploadLink(path, server).catch(() => {
    videoLinks.delete(key);
    return null;
  });
  videoLinks.set(key, { at: Date.now(), link });
  return link;
}
