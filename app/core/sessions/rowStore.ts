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
