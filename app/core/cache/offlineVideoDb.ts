import { type DBSchema, type IDBPDatabase, openDB } from 'idb';
import type { Id } from '~/lib/data/fields';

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

let database: Promise<IDBPDatabase<Videos> | undefined> | undefined;

function open(): Promise<IDBPDatabase<Videos> | undefined> {
  return new Promise((resolve, reject) => {
    openDB<Videos>('mivora-offline-videos', 1, {
      upgrade(db) {
        if (!db.objectStoreNames.contains('videos')) db.createObjectStore('videos', { keyPath: 'id' });
      },
      blocked: () => resolve(undefined),
    }).then(resolve, reject);
  });
}

/** The database of videos, or undefined where the page can't have one. It is opened once. */
export function openOfflineVideoDb() {
  database ??= open().catch(() => undefined);
  return database;
}

export const clearOfflineVideos = async () =>
  void (await (await openOfflineVideoDb())?.clear('videos').catch(() => {}));
