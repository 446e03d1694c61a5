import { clearThreadNotification } from '~/core/native/notify/notifications';
import { clearDueReminder, isHeld, isReminderDue, reminderOf, subscribeQuietMarks } from '~/core/sessions/holds/holds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { liveReaders } from '~/lib/liveReaders';
import { createStore, useStore } from '~/lib/store';
import { arrived, mark, markViewed, seen, seenAt, seenAtOrSince, viewedAt } from './marks';
import { noticeList, removeNotices } from './noticeList';

let open = '';

/** The thread that is open on the screen; empty without one. */
export const openThread = () => open;

export function setOpenThread(session: string | null | undefined): void {
  open = session ?? '';
  if (!open) return;
  markSeen(open);
  void clearDueReminder(open);
}

/** Marks threads as seen, whose notices then go. */
export function markSeenMany(sessions: string[]): void {
  if (!sessions.length) return;
  mark(seen, sessions, Date.now());
  removeNotices(({ session }) => sessions.includes(session));
  for (const session of sessions) clearThreadNotification(session);
}

export function markSeen(session: string): void {
  if (session === open) markViewed(session, Date.now());
  markSeenMany([session]);
}

/** Whether something of a thread has come that the user has not seen here. */
export function isUnseen(session: string): boolean {
  if (isHeld(session)) return false;
  const last = seenAt(session) ?? 0;
  const due = isReminderDue(session) ? (reminderOf(session)?.at ?? 0) * 1_000 : 0;
  return Math.max(arrived.get()[session] ?? 0, due) > last;
}

/** Whether a time in ms lies after the user last saw a thread; never while the thread is on hold. */
export const isNewerThanSeen = (session: string, at: number) => !isHeld(session) && at > seenAtOrSince(session);

/**
 * Marks as seen what a list shows to be read to its end on another device. A thread that has just come back was read
 * before that, and still calls. One without a mark gets none: many of them would push out those of the threads that the
 * user has looked at here.
 */
export function markReadFromList(rows: SessionRow[]): void {
  const noticed = new Set(noticeList.get().map(({ session }) => session));
  const read = rows.filter(({ session, recap, read_up_to }) => {
    if (!recap?.at || (read_up_to?.at ?? 0) < recap.at || isReminderDue(session)) return false;
    return (
      noticed.has(session) || recap.at * 1_000 > (seenAt(session) ?? Number.POSITIVE_INFINITY) || isUnseen(session)
    );
  });
  markSeenMany(read.map(({ session }) => session));
}

const version = createStore(0);
const changed = () => version.set((now) => now + 1);
for (const store of [seen, arrived, noticeList]) store.subscribe(changed);
subscribeQuietMarks(changed);

/** Counts the changes of marks, notices and holds. */
export const useSeenMarks = () => useStore(version);
export const useIsUnseen = (session: string) => useStore(version, () => isUnseen(session));

const readers = liveReaders({ isUnseen, isNewerThanSeen, seenAt, viewedAt }, version);

/** The readers of the marks for components, which are drawn again when a mark changes. */
export const useSeen = () => useStore(readers);
