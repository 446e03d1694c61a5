import type { SessionRow } from '~/core/model/sessionRow';
import { longestLagMs } from '~/core/net/routing/changesOver';
import { clockSlack, serverTimeOf } from '~/core/net/routing/serverClock';
import { mergedStore } from '~/core/servers/serverStore';
import { isRecord, sameJson } from '~/lib/data/records';
import { steadyNow } from '~/lib/time';
import { lastMessageAt } from './rowKinds';

/** Fields of a row. An undefined value takes its field away. */
export type RowFields = Partial<Omit<SessionRow, 'session'>>;
type FieldName = keyof RowFields;

/** What this device knows of a row, and the lists may not show yet. */
interface RowChange {
  id: number;
  fields: RowFields;
  /** When the server accepted it, in ms; infinite until then. */
  at: number;
  /** It follows from something else, such as a sent message. Lists that surely know of that know better. */
  isNote: boolean;
}

/** By session, the oldest first. */
export const rowChanges = mergedStore<ReadonlyMap<string, readonly RowChange[]>>(new Map());

/** So long do lists usually not know yet what has changed. */
export const listLagMs = 10_000;
/** How long a change holds while no list agrees with it. */
const holdsMs = 10 * 60_000;
const muteHoldsMs = 120_000;
/** A server may need minutes for these. Of all else, a list that surely knows of the change is right. */
const slowFields = new Set<FieldName>([
  'archived',
  'archived_at',
  'sealed',
  'project',
  'title',
  'live',
  'quiet',
  'quiet_rule',
  'remind',
  'muted',
  'issue',
]);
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
    const now = steadyNow();
    update(
      rowChanges.get().keys(),
      keepFields((name, change) => endOf(name, change) > now),
    );
    scheduleEnds();
  };
  endTimer = setTimeout(end, Math.max(0, next - steadyNow()));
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
  const open = { id, fields, at: Number.POSITIVE_INFINITY, isNote: false };
  update([session], (all) => [...all, open]);
  return {
    accept(accepted) {
      const done = { ...open, fields: accepted, at: steadyNow() };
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

/** Shows what follows for a row from something else before the lists do. */
export function patchCachedSession(session: string, fields: RowFields): void {
  lastId += 1;
  const change = { id: lastId, fields, at: steadyNow(), isNote: true };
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
  if (name === 'archived' && value && lastMessageAt(row) * 1_000 > serverTimeOf(row.session, at)) return true;
  // What is listed as live when the lists surely know of its end has been started again.
  if (name === 'live' && !value) return Boolean(listed) && steadyNow() - at > longestLagMs;
  return holds(listed, value) || (!listed && !value);
}

/** Ends a session's changes that a list agrees with, if it was asked for after them. */
export function settleChanges(listed: SessionRow, askedAt: number): void {
  const all = rowChanges.get().get(listed.session);
  if (!all) return;
  const isOver = (field: FieldName) => {
    // The whole title belongs to the shortened one.
    const name = field === 'title_whole' ? 'title' : field;
    const [newest, ...older] = all.filter(({ fields }) => name in fields).reverse();
    if (!newest || newest.at === Number.POSITIVE_INFINITY || newest.at >= askedAt) return false;
    const since = askedAt - newest.at;
    if (newest.isNote) return since > (name === 'live' ? longestLagMs : listLagMs);
    if (since > longestLagMs && !slowFields.has(name)) return true;
    // Where a change takes back an earlier one, a list from before both of them says the same.
    return (since > listLagMs || !older.length) && agrees(name, listed, newest);
  };
  update(
    [listed.session],
    keepFields((name) => !isOver(name)),
  );
}

/** The changes that the server has accepted, to be kept over a restart. */
export const acceptedChanges = () =>
  [...rowChanges.get()].flatMap(([session, all]) =>
    all
      .filter(({ at }) => at !== Number.POSITIVE_INFINITY)
      .map(({ fields, at, isNote }) => ({ session, fields, at, isNote })),
  );

/** Brings back the changes of an earlier run whose time isn't over. */
export function restoreChanges(saved: ReturnType<typeof acceptedChanges>): void {
  // Each is put in front, before what was changed since the start. So the oldest comes last.
  for (const { session, at, ...change } of saved.toReversed()) {
    lastId += 1;
    // One that is dated ahead was made before the clock was set back.
    const restored = { ...change, id: lastId, at: Math.min(at, steadyNow()) };
    update([session], (all) => [restored, ...all]);
  }
  scheduleEnds();
}

/** Whether a row has a later message than a change, and so knows better what was noted, or archived. */
function isOutdated(name: FieldName, change: RowChange, session: string, row: Partial<SessionRow>): boolean {
  const messageAt = lastMessageAt(row);
  if (change.isNote) return messageAt > (change.fields.at ?? Number.POSITIVE_INFINITY);
  const isArchived = name === 'archived' && change.fields.archived === true;
  return isArchived && (messageAt - clockSlack) * 1_000 > serverTimeOf(session, change.at);
}

const merged = new WeakMap<readonly RowChange[], RowFields>();
const unchanged: RowFields = {};

/** The fields of a session that were changed here. With a `row`, those that it may not know yet. */
export function changedFields(session: string, row: Partial<SessionRow> = {}): RowFields {
  const all = rowChanges.get().get(session);
  if (!all) return unchanged;
  const over = keepFields((name, change) => {
    const newest = all.findLast(({ fields }) => name in fields) ?? change;
    return !isOutdated(name, newest, session, row);
  })(all);
  const known = merged.get(over) ?? Object.assign({}, ...over.map(({ fields }) => fields));
  merged.set(over, known);
  return known;
}
