import { serverStore } from '~/core/pairing/serverStore';
import { sameJson } from '~/lib/data/records';
import type { SessionRow } from './sessionRow';

/** The one owner of session rows, by session id. Lists and caches only decide which rows show, and in what order. */
export const rowStore = serverStore<ReadonlyMap<string, SessionRow>>(new Map());

/** Stores the rows of a list and returns them. An unchanged row keeps its identity, so it does not re-render. */
export function keepRows(rows: SessionRow[]): SessionRow[] {
  const known = rowStore.get();
  const changed = rows.filter((row) => !sameJson(known.get(row.session), row));
  if (changed.length) {
    const next = new Map(known);
    for (const row of changed) next.set(row.session, row);
    rowStore.set(next);
  }
  return latestRows(rows);
}

/** Stores rows from an older source, such as the device's cache, without replacing any that are known. */
export const keepMissingRows = (rows: SessionRow[]) =>
  void keepRows(rows.filter(({ session }) => !rowStore.get().has(session)));

/** The current version of each row; the same array when none has changed. */
export function latestRows(rows: SessionRow[]): SessionRow[] {
  const known = rowStore.get();
  const latest = rows.map((row) => known.get(row.session) ?? row);
  return latest.every((row, at) => row === rows[at]) ? rows : latest;
}

/** When the user last changed each session here, in ms; infinite until the server has answered. */
const changes = serverStore<ReadonlyMap<string, number>>(new Map());

export const noteRowChange = (session: string, at = Date.now()) => changes.set((all) => new Map(all).set(session, at));

/** The rows of a list, with the changes that the user has made since it was asked for. */
export function withLaterChanges(rows: SessionRow[], askedAt: number): SessionRow[] {
  const known = rowStore.get();
  const later = new Map(
    [...changes.get()].flatMap(([session, at]) => {
      const row = at >= askedAt && known.get(session);
      return row ? [[session, row]] : [];
    }),
  );
  return later.size ? rows.map((row) => later.get(row.session) ?? row) : rows;
}
