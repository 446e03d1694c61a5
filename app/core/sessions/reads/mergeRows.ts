import type { ServerInUse } from '~/core/pairing/pairings';
import type { SessionRow } from '~/core/sessions/sessionRow';

/** A record with the server that it came from, where several are in use. */
export interface Marked {
  server?: SessionRow['server'];
}

/** A session as a server lists it; frozen when it ran elsewhere and can only be read there. */
export interface Listed extends Marked {
  session: string;
  frozen?: unknown;
}

/** What one server lists; without a server the rows stay unmarked. */
export interface ServerRows<Row> {
  server?: ServerInUse;
  rows: Row[];
}

/** The records of one server, with its mark. */
export function markRows<Row extends Marked>({ server, rows }: ServerRows<Row>): Row[] {
  if (!server) return rows;
  const mark = { server: { base: server.base, name: server.name } };
  // Thousands come at once, and a spread takes several times as long.
  return rows.map((row) => Object.assign({}, row, mark));
}

/** The first record of each key. */
export function firstOfEach<Row>(rows: Row[], keyOf: (row: Row) => unknown): Row[] {
  const taken = new Set<unknown>();
  return rows.filter((row) => {
    const key = keyOf(row);
    return !taken.has(key) && taken.add(key);
  });
}

/**
 * One list of what several servers list, the current one first: the first server that lists a session wins, but a row
 * that is frozen, since its session ran elsewhere, gives way to one that is not.
 */
export function mergeSessionRows<Row extends Listed>(lists: ServerRows<Row>[]): Row[] {
  const merged = new Map<string, Row>();
  for (const row of lists.flatMap(markRows)) {
    const taken = merged.get(row.session);
    if (taken && (!taken.frozen || row.frozen)) continue;
    // What takes the place of a frozen row stands among its own server's.
    merged.delete(row.session);
    merged.set(row.session, row);
  }
  return [...merged.values()];
}
