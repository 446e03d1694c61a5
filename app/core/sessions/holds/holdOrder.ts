import type { SessionRow } from '~/core/sessions/sessionRow';
import { nowSeconds } from '~/lib/time';
import { holdOf, reminderOf } from './holds';

/** The time from which a new hold counts: the last that the thread has to show. */
export function holdStartTime({ harness, live, at, recap, rested }: SessionRow, now = nowSeconds()): number {
  if (harness === 'matrix') return recap?.at ?? at ?? now;
  return live ? now : (at ?? rested?.at ?? recap?.at ?? now);
}

/** The holds that end first stand first, those without an end and the threads without a hold last. */
export function sortByHoldEnd(rows: SessionRow[], now = nowSeconds()): SessionRow[] {
  const keyed = rows.map((row) => {
    const hold = holdOf(row.session, row.quiet, now);
    return { row, until: hold?.until ?? Number.MAX_VALUE, at: hold?.at ?? 0 };
  });
  return keyed.sort((one, other) => one.until - other.until || other.at - one.at).map(({ row }) => row);
}

export function sortByReminder(rows: SessionRow[]): SessionRow[] {
  const dueAt = ({ session, remind }: SessionRow) => reminderOf(session, remind)?.at ?? Number.MAX_VALUE;
  return [...rows].sort((one, other) => dueAt(one) - dueAt(other));
}
