import { fetchContactPhoto } from '~/core/api/people/contacts';
import { fetchImageOrNull } from '~/core/api/raw';
import { displayUrl } from '~/core/files/safeBytes';

interface Entry {
  /** Null when there is no such picture. */
  url: Promise<string | null>;
  users: number;
}

/**
 * Local URLs of fetched pictures, so that each is fetched once however many rows show it. Of those that nothing shows,
 * only the most recently used are kept.
 */
export class PictureCache {
  private readonly entries = new Map<string, Entry>();
  /** The keys without users, the longest unused first. */
  private readonly unused = new Set<string>();
  private readonly mostUnused: number;

  constructor(mostUnused: number) {
    this.mostUnused = mostUnused;
  }

  /** The picture's URL, which stays valid until `signal` aborts. A failure is not cached. */
  async hold(key: string, fetchPicture: () => Promise<Blob | null>, signal: AbortSignal): Promise<string | null> {
    if (signal.aborted) return null;
    const entry = this.entries.get(key) ?? this.add(key, fetchPicture);
    entry.users += 1;
    this.unused.delete(key);
    signal.addEventListener('abort', () => this.release(key, entry));
    return entry.url;
  }

  private add(key: string, fetchPicture: () => Promise<Blob | null>): Entry {
    const entry: Entry = { url: fetchPicture().then((blob) => blob && displayUrl(blob)), users: 0 };
    this.entries.set(key, entry);
    entry.url.catch(() => this.entries.get(key) === entry && this.remove(key));
    return entry;
  }

  private release(key: string, entry: Entry): void {
    entry.users -= 1;
    if (entry.users > 0 || this.entries.get(key) !== entry) return;
    this.unused.add(key);
    const [oldest] = this.unused;
    if (oldest !== undefined && this.unused.size > this.mostUnused) this.remove(oldest);
  }

  private remove(key: string): void {
    this.entries.get(key)?.url.then(
      (url) => url && URL.revokeObjectURL(url),
      () => {},
    );
    this.entries.delete(key);
    this.unused.delete(key);
  }
}

/** The possible sources of a person's picture, on one server. */
export interface PictureChoice {
  /** The one that provides the contacts. */
  server: string;
  /** The server that the person is known to be a contact of. It is asked instead. */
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

/**
 * A local URL of the contact's photo, else of the row's picture, else null. It is valid until `signal` aborts. Rejects when
 * there may be one that could not be fetched.
 */
export async function findPicture(choice: PictureChoice, signal: AbortSignal): Promise<string | null> {
  const { server, holder, id, photo, url, etag = '' } = choice;
  const from = holder ?? server;
  const fetchPhoto = () => fetchContactPhoto(id, undefined, false, holder);
  const own = photo === undefined ? undefined : pictures.hold(`${from} ${id}:${photo}`, fetchPhoto, signal);
  if (!url) return own ?? null;
  const found = await own?.catch(() => null);
  if (found) return found;
  return pictures.hold(`${from} ${url}:${etag}`, () => fetchImageOrNull(url, undefined, holder), signal);
}
