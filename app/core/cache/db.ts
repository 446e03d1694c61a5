import { type IDBPDatabase, openDB } from 'idb';

const name = 'mivora-chat';
const version = 3;
const store = 'kv';
/** A browser may never answer, as when its database is damaged. */
const openLimitMs = 5_000;

let database: Promise<IDBPDatabase | undefined> | undefined;

function open(): Promise<IDBPDatabase | undefined> {
  const forget = () => {
    database = undefined;
  };
  return new Promise((resolve) => {
    const none = () => resolve(undefined);
    setTimeout(none, openLimitMs);
    openDB(name, version, {
      upgrade(db) {
        // The records are only copies of server data, so a new version starts empty.
        if (db.objectStoreNames.contains(store)) db.deleteObjectStore(store);
        db.createObjectStore(store);
      },
      // Another tab has an older version open: run without a database instead of waiting.
      blocked: none,
      blocking(_from, _to, event) {
        (event.target as IDBDatabase).close();
        forget();
      },
      terminated: forget,
    }).then(resolve, none);
  });
}

/** The device's local database, or undefined if unavailable. Opened once and shared. */
function openLocalDatabase(): Promise<IDBPDatabase | undefined> {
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

/** The cache operations never reject: without a database, nothing is cached. */
export const readCacheEntry = (key: string): Promise<unknown> => attempt((db) => db.get(store, key));
export const writeCacheEntry = (key: string, value: unknown) => attempt((db) => db.put(store, value, key));
export const deleteCacheEntry = (key: string) => attempt((db) => db.delete(store, key));
export const readCacheKeys = async () => ((await attempt((db) => db.getAllKeys(store))) ?? []).map(String);
export const clearCacheEntries = () => attempt((db) => db.clear(store));

export const listKeys = {
  targets: 'list:targets',
  changes: 'list:changes',
  states: 'list:states',
  dashboard: 'home:dashboard',
  practice: 'practice-list',
};

/** Deletes the cached lists. `wireCore` runs this on every change of server, without loading the lists' schemas. */
export async function deleteSavedLists(): Promise<void> {
  await Promise.all(Object.values(listKeys).map((key) => deleteCacheEntry(key)));
}
