import type { SpeechNow } from '~/core/api/speech/speech';
import { listsForgotten } from '~/core/cache/lists';
import { onRoomMessage } from '~/core/native/notify/backgroundNotify';
import { notifyReply } from '~/core/native/notify/notifications';
import { onReminderDue } from '~/core/sessions/holds/dueReminders';
import { clearDueReminder, isHeld } from '~/core/sessions/holds/holds';
import type { StateMap } from '~/core/sessions/states/states';
import { type TextKey, translate } from '~/i18n/runtime';
import { isPageVisible } from '~/lib/dom/visibility';
import { arrived, mark } from './marks';
import { type Notice, type NoticeKind, noticeList, showNotice } from './noticeList';
import { markSeen, openThread } from './seen';

const titles = new Map<string, string>();
let lastId = 0;

const headlines: Partial<Record<NoticeKind, TextKey>> = { back: 'notice.back', news: 'notice.news' };

/** Tells the user that a thread calls, unless they look at it or have put it on hold. */
export function raiseNotice(session: string, title: string, kind: NoticeKind, urgent = false, from?: string): void {
  const at = Date.now();
  mark(arrived, [session], at);
  if (session === openThread() && isPageVisible()) {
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
  showNotice(notice);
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

onReminderDue((session, title) => raiseNotice(session, title, 'back'));
onRoomMessage((thread, _at, title, sender) => raiseNotice(thread, title, 'person', false, sender));
