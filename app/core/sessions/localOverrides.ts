/** A value that the user set on this device, and when in ms: the servers' lists may still carry the old one. */
export interface LocalOverride<T> {
  value: T;
  at: number;
}

/** How long a change made here outweighs what the lists still say. */
export const localChangeWindowMs = 10 * 60_000;

/** What the user set of one kind, by session. It counts for ten minutes, or until the lists agree. */
export function localOverrides<T>(changed: () => void) {
  const entries = new Map<string, LocalOverride<T>>();

  function put(session: string, entry: LocalOverride<T> | undefined): LocalOverride<T> | undefined {
    const before = entries.get(session);
    if (entry) entries.set(session, entry);
    else entries.delete(session);
    if (entry || before) changed();
    return before;
  }

  return {
    /** Answers the entry that was there, which `put` brings back. */
    set: (session: string, value: T) => put(session, { value, at: Date.now() }),
    put,
    get(session: string): LocalOverride<T> | undefined {
      const entry = entries.get(session);
      if (!entry || Date.now() - entry.at <= localChangeWindowMs) return entry;
      entries.delete(session);
      return undefined;
    },
    /** Drops what a list agrees with, without telling anybody. Answers whether there was any. */
    settle<Row extends { session: string }>(rows: Row[], agrees: (row: Row, entry: LocalOverride<T>) => boolean) {
      let isSettled = false;
      for (const row of rows) {
        const entry = entries.get(row.session);
        if (entry && agrees(row, entry)) isSettled = entries.delete(row.session);
      }
      return isSettled;
    },
    sessions: () => [...entries.keys()],
    values: () => [...entries.values()].map(({ value }) => value),
    clear: () => entries.clear(),
  };
}
