import { localDatabase } from '~/lib/localDatabase';

const store = 'kv';

const { attempt } = localDatabase('mivora-chat', 3, (db) => {
  // The records are only copies of server data, so a new version starts empty.
  if (db.objectStoreNames.contains(store)) db.deleteObjectStore(store);
  db.createObjectStore(store);
});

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
