import type { SessionRow } from '~/core/model/sessionRow';
import { inServerTime } from '~/core/net/routing/serverClock';
import { viewedAt } from '~/core/sessions/seen/marks';
import { unsentTime } from '~/core/sessions/sends/sends';
import { highestFirst } from '~/lib/data/lists';
import { nowSeconds } from '~/lib/time';
import { holdBy, timeWithDueReminder } from './holds/holdRules';
import { holdOf, marksOf, reminderOf } from './holds/holds';
import { isRoom } from './rows/rowKinds';

/** A thread's last activity and recap time, in seconds; newer sorts first. */
export type ThreadSortKey = readonly [at: number, recapAt: number];

/** A thread on hold keeps the time its hold began; a running one counts as active now. */
export function threadSortKey(row: SessionRow, now: number): ThreadSortKey {
  const { live, at, rested, recap } = row;
  const marks = marksOf(row.session, row);
  const there = inServerTime(row.session, now);
  const hold = holdBy(marks, there);
  if (hold) return [hold.at, 0];
  const recapAt = recap?.at ?? 0;
  return [timeWithDueReminder(live ? there : (at ?? rested?.at ?? recapAt), marks, there), recapAt];
}

/** The order that all lists of threads share. */
export function newestThreads(rows: SessionRow[], now = nowSeconds()): SessionRow[] {
  const keyed = rows.map((row) => ({ row, key: threadSortKey(row, now) }));
  return keyed.sort((one, other) => other.key[0] - one.key[0] || other.key[1] - one.key[1]).map(({ row }) => row);
}

const newestBy = (timeOf: (row: SessionRow) => number | undefined) => (rows: SessionRow[], now?: number) =>
  highestFirst(newestThreads(rows, now), (row) => timeOf(row) ?? -1);

export const sortByArchived = newestBy(({ archived_at }) => archived_at);
export const sortByViewed = newestBy(({ session }) => viewedAt(session));
export const sortByDraft = newestBy(({ session, draft_at }) => unsentTime(session, draft_at));
export const sortBySent = newestBy(({ you_at }) => you_at);
export const sortByChanges = (rows: SessionRow[]) => highestFirst(rows, ({ changes }) => changes?.at ?? 0);

/** Sessions that hold a run slot first, then those that have waited longest for one. */
export const sortBySlot = (rows: SessionRow[]): SessionRow[] =>
  highestFirst(
    rows,
    ({ slot_held: held }) => Number(held?.slot === 'high'),
    ({ slot_held: held }) => -(held?.since ?? 0),
  );

/** Open issues first, then those that were done last. */
export function sortByIssue(rows: SessionRow[]): SessionRow[] {
  const isOpen = ({ issue }: SessionRow) => issue?.state === 'open';
  return highestFirst(
    rows,
    (row) => Number(isOpen(row)),
    (row) => (isOpen(row) ? row.issue?.opened : row.issue?.done) ?? 0,
  );
}

/** The time that a new hold starts from: the thread's latest activity. */
export function holdStartTime(row: SessionRow): number {
  const { live, at, recap, rested } = row;
  const now = inServerTime(row.session);
  if (isRoom(row)) return recap?.at ?? at ?? now;
  return live ? now : (at ?? rested?.at ?? recap?.at ?? now);
}

/** Sorts by when the hold ends; open-ended holds and threads without one come last. */
export const sortByHoldEnd = (rows: SessionRow[], now = nowSeconds()): SessionRow[] =>
  highestFirst(
    rows,
    ({ session, quiet }) => -(holdOf(session, quiet, now)?.until ?? Number.MAX_VALUE),
    ({ session, quiet }) => holdOf(session, quiet, now)?.at ?? 0,
  );

export const sortByReminder = (rows: SessionRow[]): SessionRow[] =>
  highestFirst(rows, ({ session, remind }) => -(reminderOf(session, remind)?.at ?? Number.MAX_VALUE));
