import { localDatabase } from '~/lib/localDatabase';

const store = 'files';

/** The files that only this device has. */
const { attempt } = localDatabase('mivora-phone-files', 1, (db) => void db.createObjectStore(store));

/** Stores a file on the device. Resolves to whether it outlives the page: there may be no database, or no room. */
export const storePicked = async (reference: string, file: File): Promise<boolean> =>
  (await attempt((db) => db.put(store, file, reference))) !== undefined;

export const readPicked = (reference: string): Promise<File | undefined> => attempt((db) => db.get(store, reference));

export const deletePicked = (reference: string) => attempt((db) => db.delete(store, reference));

// A recording is stored in parts while it is made.
const partsOf = (id: string) => IDBKeyRange.bound([id], [id, []]);

export const addPart = (id: string, at: number, part: Blob) => attempt((db) => db.put(store, part, [id, at]));

export const readParts = async (id: string): Promise<Blob[]> =>
  (await attempt((db) => db.getAll(store, partsOf(id)))) ?? [];

export const deleteParts = (id: string) => attempt((db) => db.delete(store, partsOf(id)));

/** Deletes what is listed nowhere any more. It gets the reference of a picked file, or the id of a recording. */
export const deleteUnlisted = (isListed: (id: string) => boolean) =>
  attempt(async (db) => {
    for (const key of await db.getAllKeys(store)) {
      if (!isListed(String(Array.isArray(key) ? key[0] : key))) await db.delete(store, key);
    }
  });
