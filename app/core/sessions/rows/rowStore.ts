import { patchRow, type SessionRow } from '~/core/model/sessionRow';
import { mergedStore } from '~/core/servers/serverStore';
import { sameJson } from '~/lib/data/records';
import { derivedStore, type ReadableStore, useStore } from '~/lib/store';
import { changedFields, rowChanges, settleChanges } from './rowChanges';

type Rows = ReadonlyMap<string, SessionRow>;

/** What the lists said last, by session id. */
const listed = mergedStore<Rows>(new Map());

const shown = new WeakMap<object, { changes: object; row: object }>();

/** A row with what was changed on this device laid over it. Without a change, the row itself. */
export function withChanges<Row extends { session: string }>(row: Row): Row {
  const changes = rowChanges.get().get(row.session);
  if (!changes) return row;
  const known = shown.get(row);
  if (known?.changes === changes) return known.row as Row;
  const changed = patchRow(row, changedFields(row.session, row));
  shown.set(row, { changes, row: changed });
  return changed;
}

/** `withChanges` for components, which re-render when the row is changed here. */
export const useChanged = <Row extends { session: string }>(row: Row): Row =>
  useStore(rowChanges, () => withChanges(row));

/** The one owner of session rows, by session id. Lists and caches only decide which rows show, and in what order. */
export const rowStore: ReadableStore<Rows> = derivedStore([listed, rowChanges], () => {
  const rows = listed.get();
  const changed = [...rowChanges.get().keys()].flatMap((session) => rows.get(session) ?? []);
  return changed.length ? new Map([...rows, ...changed.map((row) => [row.session, withChanges(row)] as const)]) : rows;
});

const justNow = (_: SessionRow) => Number.POSITIVE_INFINITY;

/**
 * Stores the rows of a list and returns them. An unchanged row keeps its identity, so it does not re-render. `askedAt` is
 * when the answer that brought a row was asked for, in ms.
 */
export function keepRows(rows: SessionRow[], askedAt = justNow): SessionRow[] {
  const before = listed.get();
  const known = rowStore.get();
  const changed = rows.filter((row) => !sameJson(before.get(row.session), row));
  if (changed.length) {
    const next = new Map(before);
    for (const row of changed) {
      const seen = known.get(row.session);
      next.set(row.session, seen && sameJson(seen, row) ? seen : row);
    }
    listed.set(next);
  }
  if (rowChanges.get().size) for (const row of rows) settleChanges(row, askedAt(row));
  return latestRows(rows);
}

/** Stores rows from an older source, such as the device's cache, without replacing any that are known. */
export function keepMissingRows(rows: SessionRow[]): void {
  const known = listed.get();
  const missing = rows.filter(({ session }) => !known.has(session));
  if (missing.length) listed.set(new Map([...known, ...missing.map((row) => [row.session, row] as const)]));
}

/** The current version of each row; the same array when none has changed. */
export function latestRows(rows: SessionRow[]): SessionRow[] {
  const known = rowStore.get();
  const latest = rows.map((row) => known.get(row.session) ?? row);
  return latest.every((row, at) => row === rows[at]) ? rows : latest;
}
