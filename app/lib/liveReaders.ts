import { createStore, type Store } from './store';

type Reader = (...args: never[]) => unknown;

/**
 * Functions that read stores, for components. After each change of a store they are new functions, so that whatever a
 * component computed with them is computed again.
 */
export function liveReaders<R extends Record<string, Reader>>(
  readers: R,
  ...stores: Pick<Store<unknown>, 'subscribe'>[]
): Store<R> {
  const renewed = () => {
    const entries = Object.entries(readers).map(([name, read]) => [name, (...args: never[]) => read(...args)]);
    return Object.fromEntries(entries) as R;
  };
  const live = createStore(renewed());
  for (const store of stores) store.subscribe(() => live.set(renewed()));
  return live;
}
