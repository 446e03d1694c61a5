import { createStore, derivedStore, isUpdate, type Store } from '~/lib/store';

/** Goes up by one each time the user changes server or account, or signs out. A server that only moved doesn't count. */
const generation = createStore(0);

/**
 * A store for data of the current server: it is back at `initial` as soon as another server becomes the current one.
 * Treat the value as immutable, since `initial` is reused.
 */
export function serverStore<T>(initial: T): Store<T> {
  const latest = createStore({ generation: generation.get(), value: initial });
  const get = () => {
    const now = latest.get();
    return now.generation === generation.get() ? now.value : initial;
  };
  const { subscribe } = derivedStore([latest, generation]);
  return {
    get,
    subscribe,
    set(next) {
      const value = isUpdate(next) ? next(get()) : next;
      if (!Object.is(value, get())) latest.set({ generation: generation.get(), value });
    },
  };
}

/** Call before a request; the returned function says whether the response still belongs to the current server. */
export function sameServerCheck(): () => boolean {
  const started = generation.get();
  return () => generation.get() === started;
}

/** Calls the listener after every `serverStore` was reset. Returns an unsubscribe function. */
export const onServerChange = generation.subscribe;

/** Resets every `serverStore`. Writing the current pairing does this, so screens don't need to. */
export const resetServerStores = () => generation.set((count) => count + 1);
