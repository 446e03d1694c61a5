import { unlessRefused } from '~/core/model/apiError';
import { byServer } from '~/core/net/routing/byServer';
import { mergedStore, sameServersCheck } from '~/core/servers/serverStore';

/** A setting of each server that several controls show at the same time: what one loads or saves, all of them show. */
export function sharedSetting<T>(fetch: (server: string) => Promise<T>) {
  const values = byServer<T | undefined>(mergedStore({}), undefined);
  /** The newest change that each server has confirmed. */
  const confirmed = byServer(mergedStore({}), 0);
  let started = 0;
  async function load(server: string): Promise<T | undefined> {
    const isStillWanted = sameServersCheck();
    const before = confirmed.get(server);
    const value = await fetch(server);
    // A change that was saved meanwhile is newer than this answer.
    if (isStillWanted() && confirmed.get(server) === before) values.set(server, () => value);
    return values.get(server);
  }
  return {
    get: values.get,
    useValue: values.useValue,
    load,
    /** For `useSavedAt`, after a change whose answer was lost. */
    readAgain: (server: string) => unlessRefused(() => load(server)),
    /** Takes a request that changes the setting and resolves to its new value. Of overlapping ones the newest wins. */
    async save(server: string, request: Promise<T>): Promise<T> {
      const isStillWanted = sameServersCheck();
      started += 1;
      const turn = started;
      const value = await request;
      if (isStillWanted() && turn > confirmed.get(server)) {
        confirmed.set(server, turn);
        values.set(server, () => value);
      }
      return value;
    },
  };
}
