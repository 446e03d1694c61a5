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

/** One server's rows; without a server they are not tagged. */
export interface ServerRows<Row> {
  server?: ServerInUse;
  rows: Row[];
}

/** Tags each record with its server. */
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
 * Merges several servers' lists, the current one first. The first server to list a session wins, except that a frozen
 * row (its session ran elsewhere) loses to one that is not frozen.
 */
export function mergeSessionRows<Row extends Listed>(lists: ServerRows<Row>[]): Row[] {
  const merged = new Map<string, Row>();
  for (const row of lists.flatMap(markRows)) {
    const taken = merged.get(row.session);
    if (taken && (!taken.frozen || row.frozen)) continue;
    // A row that replaces a frozen one keeps its position among its own server's rows.
    merged.delete(row.session);
    merged.set(row.session, row);
  }
  return [...merged.values()];
}
