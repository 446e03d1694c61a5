import type { ReadableStore } from '~/lib/store';

/** Starts something for the first who joins, and stops it after the last who leaves. Returns the function to join. */
export function whileUsed(start: () => () => void): () => () => void {
  let users = 0;
  let stop: (() => void) | undefined;
  return () => {
    users += 1;
    stop ??= start();
    return () => {
      users -= 1;
      if (users > 0) return;
      stop?.();
      stop = undefined;
    };
  };
}

/** A store whose source runs only while somebody is subscribed. */
export function fedStore<T>({ get, subscribe }: ReadableStore<T>, start: () => () => void): ReadableStore<T> {
  const join = whileUsed(start);
  return {
    get,
    subscribe(listener) {
      const unsubscribe = subscribe(listener);
      const leave = join();
      return () => {
        unsubscribe();
        leave();
      };
    },
  };
}
