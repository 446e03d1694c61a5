import type { SpeechNow } from '~/core/api/speech/speech';
import { listsForgotten } from '~/core/cache/lists';
import { onRoomMessage } from '~/core/native/notify/backgroundNotify';
import { clearThreadNotification, notifyReply } from '~/core/native/notify/notifications';
import {
  clearDueReminder,
  isHeld,
  isReminderDue,
  onReminderDue,
  reminderOf,
  subscribeQuietMarks,
} from '~/core/sessions/holds/holds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import type { StateMap } from '~/core/sessions/states/states';
import { type TextKey, translate } from '~/i18n/runtime';
import { liveReaders } from '~/lib/liveReaders';
import { isPageVisible } from '~/lib/page';
import { createStore, useStore } from '~/lib/store';
import { arrived, mark, markViewed, seen, seenAt, seenAtOrSince, viewedAt } from './noticeMarks';

/** Why a thread calls: a reply, one that waits its turn, a reminder, release notes, or a person. */
export type NoticeKind = 'new' | 'waiting' | 'back' | 'news' | 'person';

export interface Notice {
  id: number;
  session: string;
  title: string;
  kind: NoticeKind;
  urgent: boolean;
  /** When it was raised, in ms. */
  at: number;
  /** Who wrote, where a person did. */
  from?: string;
}

const maxNotices = 2;
const shownMs = 12_000;
const longShownMs = 30_000;

/** The notices on the screen, the newest first. */
export const noticeList = createStore<Notice[]>([]);
const timers = new Map<number, ReturnType<typeof setTimeout>>();
const titles = new Map<string, string>();
let lastId = 0;
let open = '';

export const useNotices = () => useStore(noticeList);

/** Keeps a notice until it is dismissed. */
export function holdNotice(id: number): void {
  clearTimeout(timers.get(id));
  timers.delete(id);
}

function removeNotices(goes: (notice: Notice) => boolean): void {
  const gone = noticeList.get().filter(goes);
  for (const { id } of gone) holdNotice(id);
  if (gone.length) noticeList.set((all) => all.filter((notice) => !gone.includes(notice)));
}

export const dismissNotice = (id: number) => removeNotices((notice) => notice.id === id);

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

const headlines: Partial<Record<NoticeKind, TextKey>> = { back: 'notice.back', news: 'notice.news' };

/** Tells the user that a thread calls, unless they look at it or have put it on hold. */
export function raiseNotice(session: string, title: string, kind: NoticeKind, urgent = false, from?: string): void {
  const at = Date.now();
  mark(arrived, [session], at);
  if (session === open && isPageVisible()) {
    markSeen(session);
    void clearDueReminder(session);
    return;
  }
  if (!urgent && isHeld(session)) return;

  const earlier = noticeList.get().find((notice) => notice.session === session);
  lastId += 1;
  const notice: Notice = {
    id: lastId,
    session,
    title: title || titles.get(session) || earlier?.title || '',
    // A reply that is being read does not go back to waiting.
    kind: earlier?.kind === 'new' && kind === 'waiting' ? 'new' : kind,
    urgent: urgent || Boolean(earlier?.urgent),
    at,
    ...(from && { from }),
  };
  const others = noticeList.get().filter((other) => other !== earlier);
  const shown = [notice, ...others].slice(0, maxNotices);
  for (const { id } of noticeList.get()) if (!shown.some((kept) => kept.id === id)) holdNotice(id);
  timers.set(
    notice.id,
    setTimeout(() => dismissNotice(notice.id), notice.urgent || notice.kind === 'news' ? longShownMs : shownMs),
  );
  noticeList.set(shown);
  if (notice.kind === 'person') return;
  const headline = notice.urgent ? 'notice.needsYou' : (headlines[notice.kind] ?? 'notice.newReply');
  void notifyReply(session, notice.title, translate(headline), notice.urgent);
}

/** Tells of the release notes that came as a thread. */
export const raiseNewsNotice = (session: string, title: string) => raiseNotice(session, title, 'news');

let spoken: string | undefined;
const queued = new Set<string>();

/** Compares what is being read aloud with the last time; the first record only tells where things stand. */
export function noticesFromSpeechNow(now: Pick<SpeechNow, 'live' | 'replay' | 'session' | 'title' | 'queued'>): void {
  const isFirst = spoken === undefined;
  const live = now.live && !now.replay ? now.session : '';
  if (!isFirst && live && live !== spoken) raiseNotice(live, now.title, 'new');
  spoken = live;
  for (const { session, title, at, urgent } of now.queued) {
    const key = `${session}|${at}`;
    if (!session || queued.has(key)) continue;
    queued.add(key);
    if (!isFirst) raiseNotice(session, title, 'waiting', urgent);
  }
}

let lastStates: StateMap | undefined;
listsForgotten.subscribe(() => {
  lastStates = undefined;
  spoken = undefined;
});

/** Compares how the sessions stand with the last time: a turn that has ended and a question call the user. */
export function noticesFromStates(
  states: StateMap,
  titleOf: (session: string) => string,
  named: Readonly<Record<string, string>> = {},
): void {
  for (const [session, title] of Object.entries(named)) if (title) titles.set(session, title);
  const before = lastStates;
  lastStates = states;
  if (!before) return;
  for (const [session, state] of Object.entries(states)) {
    const asks = state === 'approval' && before[session] !== 'approval';
    const replied = state === 'waiting' && before[session] === 'working';
    if (asks || replied) raiseNotice(session, titleOf(session), 'new', asks);
  }
}

onReminderDue((session, title) => raiseNotice(session, title || (titles.get(session) ?? ''), 'back'));
onRoomMessage((thread, _at, title, sender) => raiseNotice(thread, title, 'person', false, sender));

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
