import { clearThreadNotification } from '~/core/native/notify/notifications';
import { clearDueReminder, isHeld, isReminderDue, quietMarks, reminderOf } from '~/core/sessions/holds/holds';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { derivedStore } from '~/lib/store';
import { arrived, mark, markViewed, noteFirstLook, seen, seenAt, seenAtOrSince } from './marks';
import { noticeList, removeNotices } from './noticeList';

let open = '';

/** The thread that is open on the screen; empty without one. */
export const openThread = () => open;

export function setOpenThread(session: string | null | undefined): void {
  const isOpened = open !== (session ?? '');
  open = session ?? '';
  if (open && isOpened) noteLook();
}

/** The user has opened the thread on the screen, or does something in it. */
export function noteLook(): void {
  if (!open) return;
  void clearDueReminder(open);
  markSeen(open);
}

/**
 * Something has come in the thread on the screen, which may be a laptop that nobody looks at. So a reminder stays due until
 * the user does something, and the thread unread with it.
 */
export function noteShown(): void {
  if (open && !isReminderDue(open)) markSeen(open);
}

/** Marks threads as seen and removes their notices. */
export function markSeenMany(sessions: string[]): void {
  if (!sessions.length) return;
  mark(seen, sessions);
  removeNotices(({ session }) => sessions.includes(session));
  for (const session of sessions) clearThreadNotification(session);
}

export function markSeen(session: string): void {
  if (session === open) markViewed(session, Date.now());
  markSeenMany([session]);
}

/** Whether a thread has activity that the user has not seen on this device. */
export function isUnseen(session: string): boolean {
  const last = seenAt(session) ?? 0;
  const due = isReminderDue(session) ? (reminderOf(session)?.at ?? 0) * 1_000 : 0;
  return Math.max(arrived.get()[session] ?? 0, due) > last && !isHeld(session);
}

/** Whether a time (ms) is after the user last saw a thread; always false while it is on hold. */
export const isNewerThanSeen = (session: string, at: number, isAgent = false) =>
  at > seenAtOrSince(session, isAgent) && !isHeld(session);

/**
 * Marks threads as seen when a list shows they were fully read on another device. Skips threads with a due reminder,
 * and threads without a mark, which would evict the marks of threads actually viewed here.
 */
export function markReadFromList(rows: SessionRow[]): void {
  noteFirstLook();
  const noticed = new Set(noticeList.get().map(({ session }) => session));
  const read = rows.filter(({ session, recap, read_up_to }) => {
    if (!recap?.at || (read_up_to?.at ?? 0) < recap.at || isReminderDue(session)) return false;
    return (
      noticed.has(session) || recap.at * 1_000 > (seenAt(session) ?? Number.POSITIVE_INFINITY) || isUnseen(session)
    );
  });
  markSeenMany(read.map(({ session }) => session));
}

/** Changes whenever a seen mark, a notice or a hold does. */
export const seenVersion = derivedStore([seen, arrived, noticeList, quietMarks]);
