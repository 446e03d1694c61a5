import { mergedStore } from '~/core/pairing/serverStore';
import { isRecord, sameJson } from '~/lib/data/records';
import type { SessionRow } from './sessionRow';

/** Fields of a row. An undefined value takes its field away. */
export type RowFields = Partial<Omit<SessionRow, 'session'>>;
type FieldName = keyof RowFields;

/** What this device knows of a row, and the lists may not show yet. */
interface RowChange {
  id: number;
  fields: RowFields;
  /** When the server accepted it, in ms; infinite until then. */
  at: number;
  /** Every list that is asked for later knows better. */
  untilListed: boolean;
}

/** By session, the oldest first. */
export const rowChanges = mergedStore<ReadonlyMap<string, readonly RowChange[]>>(new Map());

/** How long a change holds while no list agrees with it. */
const holdsMs = 10 * 60_000;
const muteHoldsMs = 120_000;
/** A run that was ended here may still be listed as live for this long. */
const endingMs = 30_000;

const endOf = (name: FieldName, { at }: RowChange) => at + (name === 'muted' ? muteHoldsMs : holdsMs);

let lastId = 0;
let endTimer: ReturnType<typeof setTimeout> | undefined;

type Rework = (all: readonly RowChange[]) => readonly RowChange[];

/** Reworks the changes of some sessions. Those that stay the same keep their identity. */
function update(sessions: Iterable<string>, rework: Rework): void {
  rowChanges.set((now) => {
    const next = new Map(now);
    for (const session of sessions) {
      const after = rework(now.get(session) ?? []);
      if (after.length) next.set(session, after);
      else next.delete(session);
    }
    return next.size === now.size && [...next].every(([session, all]) => all === now.get(session)) ? now : next;
  });
}

/** Takes away the fields that don't pass. A change that has none left is over, unless its answer is still to come. */
const keepFields =
  (keeps: (name: FieldName, change: RowChange) => boolean): Rework =>
  (all) => {
    const after = all.flatMap((change) => {
      const names = Object.keys(change.fields) as FieldName[];
      const kept = names.filter((name) => keeps(name, change));
      if (kept.length === names.length) return change;
      const fields = Object.fromEntries(kept.map((name) => [name, change.fields[name]]));
      return kept.length || change.at === Number.POSITIVE_INFINITY ? { ...change, fields } : [];
    });
    return after.length === all.length && after.every((change, index) => change === all[index]) ? all : after;
  };

/** Ends each change when its time is over, which redraws its row. */
function scheduleEnds(): void {
  clearTimeout(endTimer);
  const all = [...rowChanges.get().values()].flat();
  const ends = all.flatMap((change) => Object.keys(change.fields).map((name) => endOf(name as FieldName, change)));
  const next = Math.min(...ends);
  if (next === Number.POSITIVE_INFINITY) return;
  const end = () => {
    const now = Date.now();
    update(
      rowChanges.get().keys(),
      keepFields((name, change) => endOf(name, change) > now),
    );
    scheduleEnds();
  };
  endTimer = setTimeout(end, Math.max(0, next - Date.now()));
}

/** A change whose request is under way. */
export interface OpenChange {
  /** The server has accepted it, and these are the row's fields now. */
  accept(fields: RowFields): void;
  /** Takes back this change, and never a newer one. */
  undo(): void;
}

/** Shows changed fields of a row everywhere at once. A newer change of the same field lies over an older one. */
export function changeRow(session: string, fields: RowFields): OpenChange {
  lastId += 1;
  const id = lastId;
  const open = { id, fields, at: Number.POSITIVE_INFINITY, untilListed: false };
  update([session], (all) => [...all, open]);
  return {
    accept(accepted) {
      const done = { ...open, fields: accepted, at: Date.now() };
      update([session], (all) => all.map((change) => (change.id === id ? done : change)));
      scheduleEnds();
    },
    undo: () => update([session], (all) => all.filter((change) => change.id !== id)),
  };
}

/** Gives a field back to the lists, whatever was changed. */
export const forgetChange = (session: string, field: FieldName): void =>
  update(
    [session],
    keepFields((name) => name !== field),
  );

/** Shows what is known of a row before the next list does. */
export function patchCachedSession(session: string, fields: RowFields): void {
  lastId += 1;
  const change = { id: lastId, fields, at: Date.now(), untilListed: true };
  update([session], (all) => [...all, change]);
  scheduleEnds();
}

/** Whether a listed value has all that a changed one has. An acknowledged change tells less than the lists do. */
const holds = (listed: unknown, value: unknown): boolean =>
  isRecord(value) && !Array.isArray(value) && isRecord(listed)
    ? Object.entries(value).every(([name, inner]) => inner === undefined || holds(listed[name], inner))
    : sameJson(listed, value);

/** Whether a list says the same as a change, or knows of something newer. */
function agrees(name: FieldName, row: SessionRow, { fields, at }: RowChange): boolean {
  const value = fields[name];
  const listed = row[name];
  // A new message brings an archived chat back.
  if (name === 'archived' && value && (row.recap?.at ?? row.at ?? 0) * 1_000 > at) return true;
  // What is still live half a minute after its end has been started again.
  if (name === 'live' && !value) return Boolean(listed) && Date.now() - at > endingMs;
  return holds(listed, value) || (!listed && !value);
}

/** Ends a session's changes that a list agrees with, if it was asked for after them. */
export function settleChanges(listed: SessionRow, askedAt: number, only?: FieldName): void {
  const all = rowChanges.get().get(listed.session);
  if (!all) return;
  const isOver = (field: FieldName) => {
    // The whole title belongs to the shortened one.
    const name = field === 'title_whole' ? 'title' : field;
    const newest = all.findLast(({ fields }) => name in fields);
    if (!newest || (only && only !== name)) return false;
    const { at, untilListed } = newest;
    // One that is dated ahead was made before the clock was set back.
    const isNewer = at === Number.POSITIVE_INFINITY || (at >= askedAt && at <= Date.now());
    return !isNewer && (untilListed || agrees(name, listed, newest));
  };
  update(
    [listed.session],
    keepFields((name) => !isOver(name)),
  );
}

/** The changes that the server has accepted, to be kept over a restart. */
export const acceptedChanges = () =>
  [...rowChanges.get()].flatMap(([session, all]) =>
    all.filter(({ at }) => at !== Number.POSITIVE_INFINITY).map(({ fields, at }) => ({ session, fields, at })),
  );

/** Brings back the changes of an earlier run whose time isn't over. */
export function restoreChanges(saved: ReturnType<typeof acceptedChanges>): void {
  // Each is put in front, before what was changed since the start. So the oldest comes last.
  for (const { session, fields, at } of saved.toReversed()) {
    lastId += 1;
    const change = { id: lastId, fields, at, untilListed: false };
    update([session], (all) => [change, ...all]);
  }
  scheduleEnds();
}

const merged = new WeakMap<readonly RowChange[], RowFields>();
const unchanged: RowFields = {};

/** The fields of a row that were changed here, and that the lists may not show yet. */
export function changedFields(session: string): RowFields {
  const all = rowChanges.get().get(session);
  if (!all) return unchanged;
  const known = merged.get(all) ?? Object.assign({}, ...all.map(({ fields }) => fields));
  merged.set(all, known);
  return known;
}
