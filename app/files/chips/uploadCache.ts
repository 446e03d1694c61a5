import { fetchUpload, fetchUploadLink } from '~/core/api/files/uploads';
import { displayUrl, passiveType } from '~/core/files/safeBytes';
import { serverKeyAt } from '~/core/net/routing/byServer';

const keptThumbnails = 60;
const linkLifeMs = 4 * 60 * 60 * 1000;

const thumbnails = new Map<string, Promise<string | null>>();
const videoLinks = new Map<string, { at: number; link: Promise<string> }>();

function evictOldestThumbnail(): void {
  const [oldest] = thumbnails;
  if (!oldest) return;
  const [key, thumbnail] = oldest;
  thumbnails.delete(key);
  thumbnail.then(
    (url) => url && URL.revokeObjectURL(url),
    () => {},
  );
}

/** A local URL of an uploaded picture, null when it is no picture. It is read once; only a failure is not kept. */
export function pictureThumbnail(
  path: string,
  server: string,
  read = () => fetchUpload(path, undefined, server),
): Promise<string | null> {
  // Two servers may use the same path.
  const key = `${serverKeyAt(server)}\n${path}`;
  const known = thumbnails.get(key);
  if (known) return known;

  const thumbnail = read().then((bytes) => (bytes.type.startsWith('image/') ? displayUrl(bytes) : null));
  thumbnails.set(key, thumbnail);
  thumbnail.catch(() => thumbnails.get(key) === thumbnail && thumbnails.delete(key));
  if (thumbnails.size > keptThumbnails) evictOldestThumbnail();
  return thumbnail;
}

/**
 * Keeps a picture that this device has just uploaded, so that it needn't be fetched. One that browsers can't show, the
 * server may give in another form.
 */
export function keepPicture(path: string, server: string, file: File): void {
  // The file itself may change or go.
  const copy = async () => new Blob([await file.arrayBuffer()], { type: file.type });
  if (passiveType(file.type)?.startsWith('image/')) void pictureThumbnail(path, server, copy);
}

/** A signed link to an uploaded video. It is kept for four hours, but not when there was none. */
export function videoLinkFor(path: string, server: string): Promise<string> {
  // Once the server has moved, its old links lead nowhere.
  const key = `${server}\n${path}`;
  const known = videoLinks.get(key);
  if (known && Date.now() - known.at < linkLifeMs) return known.link;

  const link = fetchUploadLink(path, server);
  videoLinks.set(key, { at: Date.now(), link });
  link.catch(() => videoLinks.delete(key));
  return link;
}
