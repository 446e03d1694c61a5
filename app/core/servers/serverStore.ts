import { createStore, derivedStore, isUpdate, type Store } from '~/lib/store';

/** Goes up by one each time the user changes server or account, or signs out. A server that only moved doesn't count. */
const switches = createStore(0);

/** Goes up by one when other servers come into use than before. */
const changes = createStore(0);

/** A store that is back at `initial` as soon as the count goes up. */
function storeUntil<T>(count: Store<number>, initial: T): Store<T> {
  const latest = createStore({ count: count.get(), value: initial });
  const get = () => {
    const now = latest.get();
    return now.count === count.get() ? now.value : initial;
  };
  const { subscribe } = derivedStore([latest, count]);
  return {
    get,
    subscribe,
    set(next) {
      const value = isUpdate(next) ? next(get()) : next;
      if (!Object.is(value, get())) latest.set({ count: count.get(), value });
    },
  };
}

function unchangedCheck(count: Store<number>): () => boolean {
  const started = count.get();
  return () => count.get() === started;
}

/**
 * A store for data of the current server: it is back at `initial` as soon as another server becomes the current one.
 * Treat the value as immutable, since `initial` is reused.
 */
export const serverStore = <T>(initial: T) => storeUntil(switches, initial);

/** A store for data of all servers in use. It stays when another of them becomes the current one. */
export const mergedStore = <T>(initial: T) => storeUntil(changes, initial);

/** Call before a request; the returned function says whether the response still belongs to the current server. */
export const sameServerCheck = () => unchangedCheck(switches);

/** Call before a request to several servers; the returned function says whether the same ones are still in use. */
export const sameServersCheck = () => unchangedCheck(changes);

/** Calls the listener after every `serverStore` was reset. Returns an unsubscribe function. */
export const onServerChange = switches.subscribe;

/** Calls the listener after every `mergedStore` was reset. Returns an unsubscribe function. */
export const onServersChange = changes.subscribe;

/** Resets every `serverStore`. Writing the current pairing does this, so screens don't need to. */
export const resetServerStores = () => switches.set((count) => count + 1);

/** Resets every `mergedStore`, too. */
export function resetAllServerStores(): void {
  changes.set((count) => count + 1);
  resetServerStores();
}
