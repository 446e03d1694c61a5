import type { SpeechNow } from '~/core/api/speech/speech';
import { onRoomMessage } from '~/core/native/notify/backgroundNotify';
import { notifyReply } from '~/core/native/notify/notifications';
import { byServer } from '~/core/net/routing/byServer';
import { serverTime } from '~/core/net/routing/serverClock';
import { mergedStore } from '~/core/servers/serverStore';
import { currentMute, isHeld, onReminderDue } from '~/core/sessions/holds/holds';
import { type Turn, turnsTold } from '~/core/sessions/reads/states';
import { knownSession, sessionTitle } from '~/core/sessions/rows/knownSessions';
import { arrived, mark, seenAt } from '~/core/sessions/seen/marks';
import { type Notice, type NoticeKind, noticeList, removeNotices, showNotice } from '~/core/sessions/seen/noticeList';
import {
  hasSeenEnd,
  isUnseen,
  noteListedWork,
  noteLook,
  noteShown,
  noteThreadTouch,
  openThread,
} from '~/core/sessions/seen/seen';
import { endStop, hasJustStopped } from '~/core/thread/replyDue';
import { type TextKey, translate } from '~/i18n/runtime';
import { isPageFollowed } from '~/lib/dom/visibility';

let lastId = 0;

const headlines: Partial<Record<NoticeKind, TextKey>> = { back: 'notice.back', news: 'notice.news' };

/**
 * Something has come for a thread: marks it, and raises its notice, unless the user is viewing it, or has muted it or put it
 * on hold. Reminders always do.
 */
export function raiseNotice(session: string, title: string, kind: NoticeKind, urgent = false, from?: string): void {
  // The user has asked for a reminder, and may have left the thread open on another device. It makes its thread unread by
  // itself, until somebody has opened that anywhere.
  const isAskedFor = kind === 'back';
  if (!isAskedFor) mark(arrived, [session]);
  const at = Date.now();
  if (session === openThread() && isPageFollowed() && !isAskedFor) {
    noteShown();
    return;
  }
  if (!urgent && !isAskedFor && (isHeld(session) || currentMute(knownSession(session)?.muted, session))) return;

  const earlier = noticeList.get().find((notice) => notice.session === session);
  lastId += 1;
  const notice: Notice = {
    id: lastId,
    session,
    title: title || sessionTitle(session) || earlier?.title || '',
    // A reply that is being read does not go back to waiting.
    kind: earlier?.kind === 'new' && kind === 'waiting' ? 'new' : kind,
    urgent: urgent || Boolean(earlier?.urgent),
    at,
    ...(from && { from }),
  };
  // The user is choosing how long to hold the thread. Only a question is worth taking that away.
  if (urgent || !earlier?.held) showNotice(notice);
  if (notice.kind === 'person') return;
  const headline = notice.urgent ? 'notice.needsYou' : (headlines[notice.kind] ?? 'notice.newReply');
  void notifyReply(session, notice.title, translate(headline), notice.urgent);
}

/** Raises a notice for a release notes thread. */
export const raiseNewsNotice = (session: string, title: string) => raiseNotice(session, title, 'news');

const spokenByServer = mergedStore<Readonly<Record<string, string | undefined>>>({});
/** What each server read last; undefined until it has told that. */
const lastSpoken = byServer(spokenByServer, undefined);
const queued = new Set<string>();

/**
 * Raises notices for replies that a server has started to read, or queued, since the last call. What the first call tells is
 * from before the app began. Another server is asked only once it begins to read: that is new, but not what waits there.
 */
export function noticesFromSpeechNow(
  server: string,
  now: Pick<SpeechNow, 'live' | 'replay' | 'session' | 'title' | 'queued'>,
): void {
  const spoken = lastSpoken.get(server);
  const isFirst = Object.keys(spokenByServer.get()).length === 0;
  const live = now.live && !now.replay ? now.session : '';
  // The open thread shows its replies itself, if only once the screen is on again.
  if (live && live !== spoken && !isFirst && live !== openThread()) raiseNotice(live, now.title, 'new');
  lastSpoken.set(server, live);
  for (const { session, title, at, urgent } of now.queued) {
    const key = `${session}|${at}`;
    if (!session || queued.has(key)) continue;
    queued.add(key);
    if (spoken !== undefined && session !== openThread()) raiseNotice(session, title, 'waiting', urgent);
  }
}

/** What each server told last, by session. */
const lastTurns = mergedStore<ReadonlyMap<string, ReadonlyMap<string, Turn>>>(new Map());

const isQuestion = (turn?: Turn) => turn?.state === 'approval';

/**
 * Raises a notice for each question and each reply since a server's last answer. Its first one raises nothing: what waited
 * before is listed on the home page. A question that was answered takes its notice along.
 */
export function noticesFromStates(server: string, turns: Turn[]): void {
  const before = lastTurns.get().get(server);
  // An answer may lack a thread for once.
  const now = new Map([...(before ?? []), ...turns.map((turn) => [turn.session, turn] as const)]);
  lastTurns.set((all) => new Map(all).set(server, now));
  const isAnswered = (session: string) => isQuestion(before?.get(session)) && !isQuestion(now.get(session));
  removeNotices(({ session, urgent, held }) => urgent && !held && isAnswered(session));

  for (const turn of turns) {
    const { session, title, state, asked_at } = turn;
    const last = before?.get(session);
    if (state === 'working') noteListedWork(session);
    const hasEnded = state === 'waiting' && last?.state === 'working';
    const isStopped = hasJustStopped(session);
    if (hasEnded && isStopped) endStop(session);
    else if (hasEnded && !hasSeenEnd(session)) raiseNotice(session, title, 'new');
    const isNew = !isQuestion(last) || last?.asked_at !== asked_at;
    if (before && isQuestion(turn) && isNew) raiseNotice(session, title, 'new', true);
  }
}

/** The answers that have raised their notices. */
const noticed = new WeakSet<Turn[]>();

function noticesFromTurns(): void {
  for (const [server, turns] of turnsTold.get()) {
    if (!noticed.has(turns)) noticesFromStates(server, turns);
    noticed.add(turns);
  }
}

/** A look stores the marks of all threads, which is too much for each key that is typed. */
const lookMs = 10_000;

/** What the user does in the open thread, and not in what lies over it. */
const noteUse = ({ target }: Event) => {
  const session = openThread();
  if (!session || !(target instanceof Element) || !target.closest('main')) return;
  noteThreadTouch();
  const hasLooked = serverTime(session) - (seenAt(session) ?? 0) < lookMs && !isUnseen(session);
  if (!hasLooked) noteLook();
};

/** Raises notices for questions, replies, due reminders and messages from people. Returns a function that stops it. */
export function startNoticeSources(): () => void {
  for (const type of ['pointerdown', 'keydown']) document.addEventListener(type, noteUse, { capture: true });
  const stopTurns = turnsTold.subscribe(noticesFromTurns);
  noticesFromTurns();
  const stopReminders = onReminderDue((session, title) => raiseNotice(session, title, 'back'));
  const stopMessages = onRoomMessage((thread, _at, title, sender) =>
    raiseNotice(thread, title, 'person', false, sender),
  );
  return () => {
    for (const type of ['pointerdown', 'keydown']) document.removeEventListener(type, noteUse, { capture: true });
    stopTurns();
    stopReminders();
    stopMessages();
  };
}
