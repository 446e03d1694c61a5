import { isRoom } from '~/core/sessions/rowKinds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { highestFirst } from '~/lib/data/lists';
import { nowSeconds } from '~/lib/time';
import { holdOf, reminderOf } from './holds';

/** The time that a new hold starts from: the thread's latest activity. */
export function holdStartTime(row: SessionRow, now = nowSeconds()): number {
  const { live, at, recap, rested } = row;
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
