import type { SpeechNow } from '~/core/api/speech/speech';
import { onRoomMessage } from '~/core/native/notify/backgroundNotify';
import { notifyReply } from '~/core/native/notify/notifications';
import { mergedStore } from '~/core/pairing/serverStore';
import { currentMute, isHeld, onReminderDue } from '~/core/sessions/holds/holds';
import type { StateMap } from '~/core/sessions/reads/states';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { type TextKey, translate } from '~/i18n/runtime';
import { isPageVisible } from '~/lib/dom/visibility';
import { arrived, mark } from './marks';
import { type Notice, type NoticeKind, noticeList, showNotice } from './noticeList';
import { noteLook, noteShown, openThread } from './seen';

const titles = new Map<string, string>();
let lastId = 0;

const headlines: Partial<Record<NoticeKind, TextKey>> = { back: 'notice.back', news: 'notice.news' };

/** Raises a notice for a thread, unless the user is viewing it, or has muted it or put it on hold. */
export function raiseNotice(session: string, title: string, kind: NoticeKind, urgent = false, from?: string): void {
  const at = Date.now();
  mark(arrived, [session]);
  // A reminder is for somebody who may have left the thread open on another device.
  if (session === openThread() && isPageVisible() && kind !== 'back') {
    noteShown();
    return;
  }
  if (!urgent && (isHeld(session) || currentMute(knownSession(session)?.muted))) return;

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

/** Raises a notice for a release notes thread. */
export const raiseNewsNotice = (session: string, title: string) => raiseNotice(session, title, 'news');

const lastSpoken = mergedStore<string | undefined>(undefined);
const queued = new Set<string>();

/**
 * Raises notices for replies that started playing or were queued since the last call. The first call only sets the
 * baseline.
 */
export function noticesFromSpeechNow(now: Pick<SpeechNow, 'live' | 'replay' | 'session' | 'title' | 'queued'>): void {
  const spoken = lastSpoken.get();
  const isFirst = spoken === undefined;
  const live = now.live && !now.replay ? now.session : '';
  if (!isFirst && live && live !== spoken) raiseNotice(live, now.title, 'new');
  lastSpoken.set(live);
  for (const { session, title, at, urgent } of now.queued) {
    const key = `${session}|${at}`;
    if (!session || queued.has(key)) continue;
    queued.add(key);
    if (!isFirst) raiseNotice(session, title, 'waiting', urgent);
  }
}

const lastStates = mergedStore<StateMap | undefined>(undefined);

/** Raises notices for turns that ended and questions that appeared since the last call. */
export function noticesFromStates(
  states: StateMap,
  titleOf: (session: string) => string,
  named: Readonly<Record<string, string>> = {},
): void {
  for (const [session, title] of Object.entries(named)) if (title) titles.set(session, title);
  const before = lastStates.get();
  lastStates.set(states);
  if (!before) return;
  for (const [session, state] of Object.entries(states)) {
    const asks = state === 'approval' && before[session] !== 'approval';
    const replied = state === 'waiting' && before[session] === 'working';
    if (asks || replied) raiseNotice(session, titleOf(session), 'new', asks);
  }
}

/** What the user does in the open thread, and not in what lies over it. */
const noteUse = ({ target }: Event) => {
  if (target instanceof Element && target.closest('main')) noteLook();
};

/** Raises notices for due reminders and for messages from people. Returns a function that stops it. */
export function startNoticeSources(): () => void {
  for (const type of ['pointerdown', 'keydown']) document.addEventListener(type, noteUse, { capture: true });
  const stopReminders = onReminderDue((session, title) => raiseNotice(session, title, 'back'));
  const stopMessages = onRoomMessage((thread, _at, title, sender) =>
    raiseNotice(thread, title, 'person', false, sender),
  );
  return () => {
    for (const type of ['pointerdown', 'keydown']) document.removeEventListener(type, noteUse, { capture: true });
    stopReminders();
    stopMessages();
  };
}
