import type { DBSchema } from 'idb';
import type { Id } from '~/lib/data/fields';
import { localDatabase } from '~/lib/localDatabase';

/** A practice's video, stored on this device. If two servers' practices have the same id, only the last one saved is kept. */
export interface OfflineVideo {
  id: Id;
  title: string;
  /** In bytes. */
  size: number;
  /** When it was saved, in seconds. */
  at: number;
  /** The lasting key of the server that it is from. Older copies have none, and show on every server. */
  server?: string;
  blob: Blob;
}

interface Videos extends DBSchema {
  videos: { key: Id; value: OfflineVideo };
}

const videos = localDatabase<Videos>('mivora-offline-videos', 1, (db) => {
  db.createObjectStore('videos', { keyPath: 'id' });
});

export const openOfflineVideoDb = videos.open;

/** Deletes the videos that are from none of these servers. Without a server, nothing stays. */
export const keepOfflineVideosOf = (servers: string[]) =>
  videos.attempt(async (db) => {
    if (servers.length === 0) return db.clear('videos');
    const isKept = ({ server }: OfflineVideo) => server === undefined || servers.includes(server);
    const gone = (await db.getAll('videos')).filter((video) => !isKept(video));
    await Promise.all(gone.map(({ id }) => db.delete('videos', id)));
  });
