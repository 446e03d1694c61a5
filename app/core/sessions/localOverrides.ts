import { serverStore } from '~/core/pairing/serverStore';

/** A value that the user set on this device, and when (ms). The servers' lists may still carry the old one. */
export interface LocalOverride<T> {
  value: T;
  at: number;
}

/** How long a local change takes precedence over the lists. */
const localChangeWindowMs = 10 * 60_000;

/** Local changes to one field, by session. Each applies for ten minutes, or until a list agrees with it. */
export function localOverrides<T>() {
  const store = serverStore<ReadonlyMap<string, LocalOverride<T>>>(new Map());

  function remove(sessions: string[]): void {
    if (sessions.length) store.set((all) => new Map([...all].filter(([session]) => !sessions.includes(session))));
  }

  function put(session: string, entry: LocalOverride<T> | undefined): LocalOverride<T> | undefined {
    const before = store.get().get(session);
    if (entry) store.set((all) => new Map(all).set(session, entry));
    else if (before) remove([session]);
    return before;
  }

  return {
    store,
    /** Returns the previous entry; pass it to `put` to roll back. */
    set: (session: string, value: T) => put(session, { value, at: Date.now() }),
    put,
    get(session: string): LocalOverride<T> | undefined {
      const entry = store.get().get(session);
      return entry && Date.now() - entry.at <= localChangeWindowMs ? entry : undefined;
    },
    /** Drops the overrides that the given rows agree with. */
    settle<Row extends { session: string }>(rows: Row[], agrees: (row: Row, entry: LocalOverride<T>) => boolean) {
      if (!store.get().size) return;
      const settled = rows.filter((row) => {
        const entry = store.get().get(row.session);
        return entry && agrees(row, entry);
      });
      remove(settled.map(({ session }) => session));
    },
    sessions: () => [...store.get().keys()],
    values: () => [...store.get().values()].map(({ value }) => value),
  };
}
