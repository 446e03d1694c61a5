import { type IDBPDatabase, openDB } from 'idb';

/** A browser may never answer, as when its database is damaged. */
const openLimitMs = 5_000;

/** A database on this device, which is opened on first use. `upgrade` creates its store for a new version. */
export function localDatabase<Schema = unknown>(
  name: string,
  version: number,
  upgrade: (db: IDBPDatabase<Schema>) => void,
) {
  let database: Promise<IDBPDatabase<Schema> | undefined> | undefined;
  const forget = () => {
    database = undefined;
  };

  /** Undefined where the page can't have the database. */
  function open(): Promise<IDBPDatabase<Schema> | undefined> {
    database ??= new Promise((resolve) => {
      const none = () => resolve(undefined);
      setTimeout(none, openLimitMs);
      openDB<Schema>(name, version, {
        upgrade,
        // Another tab has an older version open: run without a database instead of waiting.
        blocked: none,
        blocking(_from, _to, event) {
          (event.target as IDBDatabase).close();
          forget();
        },
        terminated: forget,
      }).then(resolve, none);
    });
    return database;
  }

  /** What the work resolves to, or undefined if it failed. */
  async function attempt<T>(work: (db: IDBPDatabase<Schema>) => Promise<T>): Promise<T | undefined> {
    try {
      const db = await open();
      return db && (await work(db));
    } catch {
      return undefined;
    }
  }

  return { open, attempt };
}
