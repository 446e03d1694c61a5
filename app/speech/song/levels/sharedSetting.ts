import { unlessRefused } from '~/core/net/apiError';
import { sameServerCheck, serverStore } from '~/core/pairing/serverStore';

/** A server setting that several controls show at the same time: what one of them loads or saves, all of them show. */
export function sharedSetting<T>(fetch: () => Promise<T>) {
  const store = serverStore<T | undefined>(undefined);
  let started = 0;
  let confirmed = 0;
  async function load(): Promise<void> {
    const isSameServer = sameServerCheck();
    const before = confirmed;
    const value = await fetch();
    // A change that was saved meanwhile is newer than this answer.
    if (isSameServer() && confirmed === before) store.set(value);
  }
  return {
    store,
    load,
    /** For `useSaved`, after a change whose answer was lost. */
    readAgain: unlessRefused(async () => {
      await load();
      return store.get();
    }),
    /** Takes a request that changes the setting and resolves to its new value. Of overlapping ones the newest wins. */
    async save(request: Promise<T>): Promise<T> {
      const isSameServer = sameServerCheck();
      const turn = ++started;
      const value = await request;
      if (isSameServer() && turn > confirmed) {
        confirmed = turn;
        store.set(value);
      }
      return value;
    },
  };
}
