import type { ServerInUse } from '~/core/pairing/pairings';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';

/** A record with the server that it came from, where several are in use. */
export interface Marked {
  server?: SessionRow['server'];
}

/** A server whose part of a list or a search is missing, or older than the rest. */
export interface MissingServer {
  base: string;
  name: string;
  error?: Error;
  /** It has not answered yet, but may. */
  isAwaited?: boolean;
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
  const mark = { server: server && { base: server.base, name: server.name } };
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

/** Leaves out what a server says of threads that another one holds. */
export const rowsOfHolders = <Row extends Marked & { session: string }>(rows: Row[], holderOf: HolderOf): Row[] =>
  rows.filter(({ session, server }) => {
    const holder = holderOf(session);
    return holder === undefined || holder === server?.base;
  });

/**
 * Merges several servers' lists, the current one first. A thread stays with the server that is known to hold it, until
 * that one lists it as frozen (it ran elsewhere) and another one does not. Of a thread that nobody is known to hold, the
 * first row wins, unless it is frozen and a later one is not.
 */
export function mergeSessionRows<Row extends Listed>(lists: ServerRows<Row>[], holderOf: HolderOf): Row[] {
  const rows = lists.flatMap(markRows);
  const live = new Set(rows.flatMap(({ session, frozen }) => (frozen ? [] : session)));
  const isGivenUp = ({ session, server, frozen }: Row) =>
    frozen && live.has(session) && server?.base === holderOf(session);
  const givenUp = new Set(rows.filter(isGivenUp).map(({ session }) => session));

  const merged = new Map<string, Row>();
  for (const row of rowsOfHolders(rows, (session) => (givenUp.has(session) ? undefined : holderOf(session)))) {
    const taken = merged.get(row.session);
    if (taken && (!taken.frozen || row.frozen)) continue;
    // A row that replaces a frozen one keeps its position among its own server's rows.
    merged.delete(row.session);
    merged.set(row.session, row);
  }
  return [...merged.values()];
}
