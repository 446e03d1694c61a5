import type { SessionRow } from '~/core/model/sessionRow';
import type { ServerInUse } from '~/core/servers/pairings';

/** A record with the server that it came from, where several are in use. */
export interface Marked {
  server?: SessionRow['server'];
}

/** A session as a server lists it; frozen when it ran elsewhere and can only be read there. */
export interface Listed extends Marked {
  session: string;
  frozen?: unknown;
}

export interface ServerRows<Row> {
  server: ServerInUse;
  rows: Row[];
}

/** Tags each record with its server. */
export function markRows<Row extends Marked>({ server, rows }: ServerRows<Row>): Row[] {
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

/** The server that is known to hold a thread, if any. */
export type HolderOf = (session: string) => string | undefined;

/**
 * One row for each thread, from several servers' rows with the current server's first. One that isn't frozen comes before one
 * that is. Of two alike, that of the server known to hold the thread shows, else the first.
 */
export function oneOfEachThread<Row extends Listed>(rows: Row[], holderOf: HolderOf): Row[] {
  const rankOf = ({ session, server, frozen }: Row) => (frozen ? 0 : 2) + (server?.base === holderOf(session) ? 1 : 0);
  const shown = new Map<string, Row>();
  for (const row of rows) {
    const other = shown.get(row.session);
    if (other && rankOf(other) >= rankOf(row)) continue;
    // It keeps its position among its own server's rows.
    shown.delete(row.session);
    shown.set(row.session, row);
  }
  return [...shown.values()];
}

export const mergeSessionRows = <Row extends Listed>(lists: ServerRows<Row>[], holderOf: HolderOf): Row[] =>
  oneOfEachThread(lists.flatMap(markRows), holderOf);
