import type { DBSchema } from 'idb';
import type { Id } from '~/lib/data/fields';
import { localDatabase } from '~/lib/localDatabase';

/** A practice's video, stored on this device. */
export interface OfflineVideo {
  id: Id;
  title: string;
  /** In bytes. */
  size: number;
  /** When it was saved, in seconds. */
  at: number;
  blob: Blob;
}

interface Videos extends DBSchema {
  videos: { key: Id; value: OfflineVideo };
}

const videos = localDatabase<Videos>('mivora-offline-videos', 1, (db) => {
  db.createObjectStore('videos', { keyPath: 'id' });
});

export const openOfflineVideoDb = videos.open;

export const clearOfflineVideos = () => videos.attempt((db) => db.clear('videos'));
