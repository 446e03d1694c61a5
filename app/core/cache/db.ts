import { type IDBPDatabase, openDB } from 'idb';

const name = 'mivora-chat';
const version = 3;
const store = 'kv';

let database: Promise<IDBPDatabase | undefined> | undefined;

function open(): Promise<IDBPDatabase | undefined> {
  const forget = () => {
    database = undefined;
  };
  return new Promise((resolve) => {
    const none = () => resolve(undefined);
    openDB(name, version, {
      upgrade(db) {
        // The records are copies of what the servers hold: another version starts anew.
        if (db.objectStoreNames.contains(store)) db.deleteObjectStore(store);
        db.createObjectStore(store);
      },
      // Another page holds on to an older version: this one goes without, rather than wait for it.
      blocked: none,
      blocking(_from, _to, event) {
        (event.target as IDBDatabase).close();
        forget();
      },
      terminated: forget,
    }).then(resolve, none);
  });
}

/** The device's local database; nothing where the page has none. Opened once and shared. */
export function openLocalDatabase(): Promise<IDBPDatabase | undefined> {
  database ??= open().catch(() => undefined);
  return database;
}

async function attempt<T>(work: (db: IDBPDatabase) => Promise<T>): Promise<T | undefined> {
  try {
    const db = await openLocalDatabase();
    return db && (await work(db));
  } catch {
    return undefined;
  }
}

/** The four operations of the cache. None fails: a device without a database merely remembers nothing. */
export const readCacheEntry = (key: string): Promise<unknown> => attempt((db) => db.get(store, key));
export const writeCacheEntry = (key: string, value: unknown) => attempt((db) => db.put(store, value, key));
export const deleteCacheEntry = (key: string) => attempt((db) => db.delete(store, key));
export const clearCacheEntries = () => attempt((db) => db.clear(store));
