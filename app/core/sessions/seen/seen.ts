import type { SessionRow } from '~/core/model/sessionRow';
import { clearThreadNotification } from '~/core/native/notify/notifications';
import { longestLagMs } from '~/core/net/routing/changesOver';
import { serverTimeOf } from '~/core/net/routing/serverClock';
import { clearDueReminder, isHeld, isReminderDue, quietMarks, reminderOf } from '~/core/sessions/holds/holds';
import { listLagMs } from '~/core/sessions/rows/rowChanges';
import { readUntil } from '~/core/sessions/rows/rowKinds';
import { createStore, derivedStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';
import { arrived, mark, markViewed, noteFirstLook, seen, seenAt, seenAtOrSince, seenUntil } from './marks';
import { noticeList, removeNotices } from './noticeList';

let open = '';

/** The thread that is open on the screen; empty without one. */
export const openThread = () => open;

export function setOpenThread(session: string | null | undefined): void {
  const isOpened = open !== (session ?? '');
  open = session ?? '';
  if (open && isOpened) noteLook();
}

let touchedAt = Number.NEGATIVE_INFINITY;

/** When the user has last opened a thread, or done something in one, in ms. */
export const lastTouchAt = () => touchedAt;

export const noteThreadTouch = (): void => {
  touchedAt = Date.now();
};

/** The user has opened the thread on the screen, or does something in it. */
export function noteLook(): void {
  if (!open) return;
  noteThreadTouch();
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

/** Marks threads as seen, now or until a time of each, and removes their notices. */
export function markSeenMany(sessions: string[], timeOf?: (session: string) => number): void {
  if (!sessions.length) return;
  mark(seen, sessions, timeOf);
  removeNotices(({ session }) => sessions.includes(session));
  for (const session of sessions) clearThreadNotification(session);
}

export function markSeen(session: string): void {
  if (session === open) markViewed(session, Date.now());
  markSeenMany([session]);
}

/** Whether a reminder has brought a thread back, and the user has not seen it since. */
export const isBack = (session: string) =>
  isReminderDue(session) && (reminderOf(session)?.at ?? 0) * 1_000 > (seenAt(session) ?? 0);

/** Whether a thread has activity that the user has not seen on this device. */
export const isUnseen = (session: string) =>
  isBack(session) || ((arrived.get()[session] ?? 0) > seenUntil(session) && !isHeld(session));

/** Whether a time (ms) is after the user last saw a thread; always false while it is on hold. */
export const isNewerThanSeen = (session: string, at: number, isAgent = false) =>
  at > seenAtOrSince(session, isAgent) && !isHeld(session);

/** When the user has seen each thread at rest, in ms, until its agent works again. */
const restSeen = createStore<Readonly<Record<string, number>>>({});

/** Whether the user has seen how a thread's last turn ended, of which a list may still tell. */
export const hasSeenEnd = (session: string): boolean => session in restSeen.get();

/** Notes whether the user sees a thread at rest. */
export function noteRest(session: string, isAtRest: boolean): void {
  if (hasSeenEnd(session) === isAtRest) return;
  restSeen.set(({ [session]: _, ...others }) => (isAtRest ? { ...others, [session]: steadyNow() } : others));
}

/** Call it when the user's next message leaves. A list that says from then on that the agent works means its work on that message. */
export const noteNextTurn = (session: string) =>
  restSeen.set((all) => (session in all ? { ...all, [session]: Number.NEGATIVE_INFINITY } : all));

/** Call it when a list says that a thread's agent works. That may have been before. */
export function noteListedWork(session: string): void {
  if (steadyNow() - (restSeen.get()[session] ?? 0) > listLagMs) noteRest(session, false);
}

/**
 * Marks threads as seen when a list shows that they were fully read on another device. That holds for what had come by the
 * time of the list: `askedAt` is when the answer that brought a row was asked for, in ms. Skips threads with a due
 * reminder, and threads without a mark, which would evict the marks of threads actually viewed here.
 */
export function markReadFromList(rows: SessionRow[], askedAt = (_: SessionRow) => Number.NEGATIVE_INFINITY): void {
  noteFirstLook();
  const seenUntil = new Map<string, number>();
  for (const row of rows) {
    const { session, recap } = row;
    if (!recap?.at || readUntil(row) < recap.at || isReminderDue(session)) continue;
    const last = seenAt(session);
    const newest = Math.max(arrived.get()[session] ?? 0, last === undefined ? 0 : recap.at * 1_000);
    const until = serverTimeOf(session, askedAt(row)) - longestLagMs;
    if (newest > (last ?? 0) && newest <= until) seenUntil.set(session, until);
  }
  markSeenMany([...seenUntil.keys()], (session) => seenUntil.get(session) ?? 0);
}

/** Changes whenever a seen mark, a notice or a hold does. */
export const seenVersion = derivedStore([seen, arrived, noticeList, quietMarks]);
