import * as v from 'valibot';
import { cachedThreadNow } from '~/core/cache/threads';
import { alone, pageId, whenPageEnds } from '~/core/device/livePages';
import { errorText, statusOf } from '~/core/model/apiError';
import type { ServerMessage } from '~/core/model/messageTypes';
import { newChatChoices, newChatRequest } from '~/core/model/newChatChoices';
import { haveSameWords } from '~/core/model/sharedFiles';
import { clockSlack, inServerTime, serverTime } from '~/core/net/routing/serverClock';
import { boxOf } from '~/core/sessions/drafts/box';
import { boxChoices, draftTime, hasDraft, replyTarget } from '~/core/sessions/drafts/drafts';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { formatItems, translate } from '~/i18n/runtime';
import { list, maybe, validItems } from '~/lib/data/fields';
import { unlessPageUnloads } from '~/lib/dom/unload';
import { readStored, readTab, storedKeys, writeTab } from '~/lib/storage';
import { createEvent, createStore, parseStored, type Store, storedStore, useStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
import {
  findEchoes,
  isAbove,
  isAccepted,
  isCommand,
  lastReplyId,
  overdueAt,
  pruneSends,
  stepOf,
  userSends,
} from './echoes';
import { waitingKind } from './replyOutcome';

const pendingSend = v.object({
  id: v.string(),
  text: v.string(),
  /** Seconds since the epoch. */
  at: v.number(),
  /** The times of the user's messages that were already in the thread; none of them is this send's echo. */
  before: list(v.number()),
  /** The echo has this time or a later one, by the server's clock. Only needed where `before` doesn't tell. */
  after: maybe(v.number()),
  /** The time of the newest message above it. */
  below: maybe(v.number()),
  /** The agent's newest reply by then; another one tells that it has the message. Absent in a chat with people. */
  lastReply: maybe(v.string()),
  state: v.picklist(['sending', 'sent', 'failed', 'untaken']),
  /** Why the server keeps the message waiting. */
  waiting: maybe(v.picklist(['quota', 'busy', 'held', 'queued', 'queuedPane'])),
  error: maybe(v.string()),
  /**
   * The names of the files that it waits for, which its text names as pending; none while its words are being checked. It
   * leaves once that is done.
   */
  waitsFor: maybe(validItems(v.string())),
  /** Its page got no answer, so the server may have it all the same. */
  unanswered: maybe(v.boolean()),
  /** The user took it back. */
  takenBack: maybe(v.boolean()),
  /** The page that sends it. */
  page: maybe(v.string()),
  /**
   * No message will show these words. Those of an edit or a new chat return to their box if this fails. An answer to a
   * question shows as a message then.
   */
  aside: maybe(v.union([v.literal(true), v.literal('answer')])),
  replyTo: maybe(replyTarget),
  /** "agent" when the text is a suggestion that the agent itself made. */
  fromChip: maybe(v.string()),
  /** It was spoken. */
  spoken: maybe(v.boolean()),
  /** The phrases of the text that were spoken earlier and not sent. */
  unsent: maybe(validItems(v.string())),
  /**
   * It was sent to an agent outside a thread, and has begun one or joined an older one. The server may have added something
   * to the words, or have written them itself.
   */
  begins: maybe(v.boolean()),
  /** The new chat that it begins. */
  chat: maybe(newChatRequest),
  /** Whom and what the words are for, if they were to begin a new chat and go another way now. */
  choices: maybe(newChatChoices),
});

/** Words that have left a box, and that no message of the thread echoes yet. */
export type PendingSend = v.InferOutput<typeof pendingSend>;

export type Waiting = NonNullable<PendingSend['waiting']>;

/** What is sent, and how. */
export type Outgoing = Pick<
  PendingSend,
  'waitsFor' | 'text' | 'replyTo' | 'fromChip' | 'spoken' | 'unsent' | 'chat' | 'choices'
>;

/** Whom and what the words of a new chat are for. */
export const choicesOf = ({ chat, choices }: Pick<Outgoing, 'chat' | 'choices'>) => chat?.choices ?? choices;

/** Timers may fire slightly early. */
const timerSlackMs = 10;

const keyPrefix = 'mivora.chat.pending.';
const storageKey = (session: string) => keyPrefix + session;
const sendList = validItems(pendingSend);
const stores = new Map<string, Store<PendingSend[]>>();
/** A token that changes with what becomes of any of them. */
export const unsentChanges = createStore({});

interface CutOff {
  session: string;
  send: PendingSend;
  failure: SendFailure;
}

/** Those that nobody has listened to yet. What tells of them loads late. */
const untold: CutOff[] = [];
const cutOffs = createEvent();

const whyCutOff = (files: string[]) =>
  translate(files.length ? 'thread.filesCutOff' : 'thread.notSent', { name: formatItems(files) });

/** Ends a send whose page has ended. */
async function takeOver(session: string, id: string): Promise<void> {
  const send = findSend(session, id);
  if (send?.state !== 'sending') return;
  // The request outlives its page, and the thread shows what has arrived.
  if (!send.waitsFor && !send.aside) {
    patchSend(session, id, { unanswered: true });
    return markSent(session, id);
  }
  const failure = send.waitsFor ? { error: whyCutOff(send.waitsFor) } : { error: '', unanswered: true };
  markFailed(session, id, failure);
  untold.push({ session, send, failure });
  cutOffs.emit();
}

const isWorthTelling = ({ waitsFor, aside, takenBack }: PendingSend) => !takenBack && Boolean(waitsFor || aside);

/**
 * Calls the listener for each message that could not leave, because the page that sent it has ended, and that no thread shows.
 * Returns an unsubscribe function.
 */
export function onCutOff(listener: (cutOff: CutOff) => void) {
  const tell = () => {
    for (const cutOff of untold.splice(0)) if (isWorthTelling(cutOff.send)) listener(cutOff);
  };
  tell();
  return cutOffs.on(tell);
}

/** Finds the messages that earlier pages were still sending as they ended. */
export function settleCutOff(): void {
  for (const session of threadsWithSends()) {
    const sends = parseStored(readStored(storageKey(session)), sendList, []);
    if (sends.some(isWorthTelling)) pendingSends(session);
  }
}

/**
 * Removes commands that are done from a thread's pending sends, tells when one without an answer is overdue, and ends what a
 * closed page was sending.
 */
function watchSends(session: string, store: Store<PendingSend[]>): void {
  let givingUp: ReturnType<typeof setTimeout> | undefined;
  const watched = new Set<string>();
  const watch = () => {
    clearTimeout(givingUp);
    const isTimed = (send: PendingSend) =>
      isAccepted(send) ? isCommand(send) : send.state === 'sent' && stepOf(send) === 'accepted';
    const ends = store.get().filter(isTimed).map(overdueAt);
    const wait = (Math.min(...ends) - nowSeconds()) * 1_000 + timerSlackMs;
    // A copy, since the lists must look again at one that has no answer.
    if (ends.length) givingUp = setTimeout(() => store.set((sends) => [...pruneSends(sends, [])]), wait);
    for (const { id, state, page, at } of store.get()) {
      if (state !== 'sending' || page === pageId() || watched.has(id)) continue;
      watched.add(id);
      whenPageEnds(page ?? '', at * 1_000, () => void alone(session, () => takeOver(session, id)));
    }
  };
  watch();
  store.subscribe(watch);
}

/** What a thread's boxes have sent and not got back yet. It is kept on the device, and all tabs share it. */
export function pendingSends(session: string): Store<PendingSend[]> {
  const known = stores.get(session);
  if (known) return known;
  const store = storedStore(storageKey(session), sendList, []);
  stores.set(session, store);
  // Earlier versions kept it in the tab.
  const inTab = parseStored(readTab(storageKey(session)), sendList, []);
  if (inTab.length) store.set((sends) => [...inTab, ...sends]);
  writeTab(storageKey(session), '');
  watchSends(session, store);
  store.subscribe(() => unsentChanges.set({}));
  return store;
}

export const loadPendingSends = (session: string) => pendingSends(session).get();
export const savePendingSends = (session: string, sends: PendingSend[]) => pendingSends(session).set(sends);

/** Whether it will show in its thread as things are. */
export const isUnderWay = (send: PendingSend) =>
  !send.aside && ['waiting', 'sending', 'accepted'].includes(stepOf(send));

/** Whether a reply to it is due. What still waits for its files gets none yet, and the terminal's own commands never do. */
export const awaitsReply = (send: PendingSend) =>
  isUnderWay(send) && !send.waitsFor?.length && !send.waiting && !(send.state === 'sent' && isCommand(send));

/** The threads with pending sends. */
export const threadsWithSends = () => storedKeys(keyPrefix).map((key) => key.slice(keyPrefix.length));

export const findSend = (session: string, id: string) => loadPendingSends(session).find((send) => send.id === id);

/** Whether words stand as a failed message, in their thread or above the box of a new chat. That says itself why. */
export const isFailedMessage = (session: string, text: string): boolean =>
  loadPendingSends(session).some(
    (send) => ['failed', 'untaken'].includes(send.state) && haveSameWords(send.text, text),
  );

export const patchSend = (session: string, id: string, change: Partial<PendingSend>) =>
  pendingSends(session).set((sends) => sends.map((send) => (send.id === id ? { ...send, ...change } : send)));

const asBoxMessage = ({ text, replyTo, unsent, ...outgoing }: Outgoing) => ({
  text,
  replyTo,
  unsent,
  choices: choicesOf(outgoing),
});

/** Gives words back to their box, with all that they were for. */
export const returnToBox = (session: string, outgoing: Outgoing) => boxOf(session).put(asBoxMessage(outgoing), 'first');

/** An id that no other send of the thread has, whichever tab it came from. */
function newId(session: string): string {
  const now = Date.now();
  let count = 1;
  while (findSend(session, `${now}-${count}`)) count += 1;
  return `${now}-${count}`;
}

export interface SendContext {
  /** The thread's messages, none of which is the echo. */
  messages?: ServerMessage[];
  /** They may be outdated, and another device may have sent the same words since. */
  isBehind?: boolean;
  /** The agent had nothing to do, so its next reply tells that it has the message. */
  isIdle?: boolean;
  /** The words stand in the box, which is emptied as soon as they are stored here. */
  fromBox?: boolean;
  /** No message shows the words. */
  aside?: true;
  /** The send that this one stands in for, such as a failed one that is tried again. It keeps the id. */
  replaces?: string;
}

/** Adds what is being sent, and returns its id. The same words are offered nowhere else from then on. */
export function addSend(session: string, outgoing: Outgoing, context: SendContext = {}): string {
  const { messages = [], isBehind, isIdle, fromBox, aside, replaces } = context;
  const id = (replaces && findSend(session, replaces)?.id) || newId(session);
  const before = userSends(messages).map(({ at }) => at);
  const isKnown = context.messages && !isBehind;
  const row = knownSession(session);
  const now = serverTime(session) / 1_000;
  const send: PendingSend = {
    ...outgoing,
    choices: outgoing.choices ?? (fromBox && !outgoing.chat ? boxChoices(session) : undefined),
    id,
    at: nowSeconds(),
    before,
    after: isKnown ? (before.length ? undefined : (messages.at(-1)?.at ?? 0)) : now - clockSlack,
    below: (isBehind ? undefined : messages.at(-1)?.at) ?? now,
    lastReply: isIdle && !isBehind && !isRoom(row) ? lastReplyId(messages) : undefined,
    state: 'sending',
    page: pageId(),
    aside,
  };
  pendingSends(session).set((sends) => {
    const isSame = ({ state, text, replyTo }: PendingSend) =>
      state === 'failed' && text.trim() === outgoing.text.trim() && replyTo?.id === outgoing.replyTo?.id;
    const replaced = sends.find((one) => one.id === replaces) ?? (aside ? undefined : sends.find(isSame));
    // One that has only waited for its turn keeps its place.
    if (replaced?.state === 'sending') return sends.map((one) => (one === replaced ? send : one));
    return [...sends.filter((one) => one !== replaced), send];
  });
  const box = boxOf(session);
  if (fromBox) box.take();
  box.withdraw(outgoing.text);
  return id;
}

/** Takes a failed message back into the box. Other words there change places with it. */
export function takeUpFailed(session: string, id: string): void {
  const send = findSend(session, id);
  if (!send) return;
  const box = boxOf(session);
  const words = box.keep(asBoxMessage(send));
  dropFailed(session, id);
  box.show(words);
}

/**
 * What became of words that this page has sent. "unknown" means that they may have arrived. A message that has failed, or
 * may have, can be sent again or given up.
 */
type SendOutcome = 'accepted' | 'failed' | 'unknown' | 'givenUp';

const outcomes = createEvent<{ session: string; outcome: SendOutcome; isAnswer: boolean }>();
/** Tells what has become of a message, or of an answer to a question. */
export const announce = (session: string, outcome: SendOutcome, isAnswer = false) =>
  outcomes.emit({ session, outcome, isAnswer });

/** Whether it was not sent, or may not have been. What the server has accepted shows once its thread is open. */
const isUnsent = (send: PendingSend) => ['refused', 'unknown'].includes(stepOf(send)) && !isAccepted(send);

/** Lists ask for hundreds of threads, so this makes no store for those that have nothing. */
const failedSends = (session: string): PendingSend[] =>
  readStored(storageKey(session)) ? loadPendingSends(session).filter(isUnsent) : [];

/** A message without an answer may have arrived, so nobody says that it was not sent. */
function unsentOf(session: string): 'failed' | 'draft' | undefined {
  const failed = failedSends(session);
  if (failed.some(({ unanswered }) => !unanswered)) return 'failed';
  return failed.length || hasDraft(session) ? 'draft' : undefined;
}

/** When the last words of a thread were written that were not sent. `serverAt` is the time of its server's draft. */
export const unsentTime = (session: string, serverAt?: number): number | undefined =>
  Math.max(failedSends(session).at(-1)?.at ?? 0, draftTime(session, serverAt) ?? 0) || undefined;

/** What any of these threads has that was not sent. A failed message counts more than a draft. */
export const useUnsentMark = (sessions: string[]) =>
  useStore(unsentChanges, () => {
    const unsent = sessions.map(unsentOf);
    return unsent.find((mark) => mark === 'failed') ?? unsent.find(Boolean);
  });

/** Follows all that leaves the box of a thread, whichever key has sent it. Returns an unsubscribe function. */
export const onSendOutcome = (session: string, listener: (outcome: SendOutcome, isAnswer: boolean) => void) =>
  outcomes.on((last) => {
    if (last.session === session) listener(last.outcome, last.isAnswer);
  });

/**
 * Removes what the thread has echoed, and what stands above its loaded messages if it has older ones. Returns the messages
 * that the user had taken back.
 */
export function takeEchoes(session: string, messages: ServerMessage[], hasOlder = false): ServerMessage[] {
  const before = loadPendingSends(session);
  // This runs for each streamed word.
  if (!before.length) return [];
  const hasOtherMessage = (send: PendingSend) => {
    const echoes = [...findEchoes(before, messages).values()].map(({ id }) => id);
    return userSends(messages).some(({ id, at }) => !echoes.includes(id) && at >= (send.below ?? send.at));
  };
  // A network of people may have rewritten what its server has accepted.
  const isRewritten = (send: PendingSend) =>
    isAccepted(send) && nowSeconds() > overdueAt(send) && isRoom(knownSession(session)) && hasOtherMessage(send);
  const kept = pruneSends(before, messages).filter(
    (send) => !isRewritten(send) && !(hasOlder && isAbove(send, messages)),
  );
  if (kept.length === before.length) return [];
  savePendingSends(session, kept);
  const gone = before.filter(({ id }) => !kept.some((send) => send.id === id));
  for (const { state, text, page } of gone) {
    boxOf(session).withdraw(text);
    if (state !== 'sent' && page === pageId()) announce(session, 'accepted');
  }
  const echoes = findEchoes(before, messages);
  const ids = gone.flatMap((send) => (send.takenBack && echoes.get(send)?.id) || []);
  return messages.filter(({ id }) => ids.includes(id));
}

interface HandOver extends Pick<PendingSend, 'text' | 'begins'> {
  /** When it left, in seconds. */
  sentAt: number;
  /** What its server has answered. */
  answer?: Record<string, unknown>;
}

/** Hands a message that the server has over to a thread that is about to be opened. */
export function handOver(session: string, { text, sentAt, answer = {}, begins }: HandOver): void {
  // The thread may be an old one, which had the same words before.
  const known = cachedThreadNow(session)?.messages ?? [];
  const after = inServerTime(session, sentAt) - clockSlack;
  const send: PendingSend = {
    id: `${Date.now()}-0`,
    text,
    at: nowSeconds(),
    before: userSends(known).map(({ at }) => at),
    after,
    below: after,
    state: 'sent',
    waiting: waitingKind(answer),
    begins,
  };
  pendingSends(session).set((sends) => [...sends, send]);
}

export function markSent(session: string, id: string, waiting?: Waiting): void {
  if (findSend(session, id)?.state !== 'sending') return;
  patchSend(session, id, { state: 'sent', waiting });
  announce(session, 'accepted');
}

export interface SendFailure {
  error: string;
  /** The words reached the agent's terminal, but it did not take them. */
  untaken?: boolean;
  unanswered?: boolean;
}

/** The words stay in the thread, to be sent again, or return to their box if they show no message. */
export function markFailed(session: string, id: string, failure: SendFailure): void {
  const send = findSend(session, id);
  if (send?.state !== 'sending') return;
  if (send.takenBack) {
    // Without an answer it may still arrive, and is taken back then.
    if (failure.unanswered) patchSend(session, id, { state: 'sent', unanswered: true });
    else discardSend(session, id);
    return;
  }
  keepFailed(session, send, failure);
  if (send.page === pageId()) announce(session, failure.unanswered ? 'unknown' : 'failed');
}

function keepFailed(session: string, send: PendingSend, { error, untaken, unanswered }: SendFailure): void {
  const { id } = send;
  // The first message of a new chat never mixes with another one, and is never offered like words that nobody has, or
  // without the file that it was sent with.
  const staysApart = send.chat && (unanswered || send.waitsFor || !boxOf(session).isBlank());
  if (send.aside === true && !staysApart) {
    boxOf(session).put(asBoxMessage(send), 'apart');
    discardSend(session, id);
    return;
  }
  patchSend(session, id, { state: untaken ? 'untaken' : 'failed', error: error || undefined, unanswered });
  if (!staysApart && !untaken && !send.aside) boxOf(session).offer(send.text, send.at);
}

/** Removes a send. */
export const discardSend = (session: string, id: string) =>
  pendingSends(session).set((sends) => sends.filter((send) => send.id !== id));

/** Gives up a failed message. The returned function brings it back. */
export function dropFailed(session: string, id: string): () => void {
  const send = findSend(session, id);
  if (!send) return () => {};
  discardSend(session, id);
  boxOf(session).withdraw(send.text);
  announce(session, 'givenUp');
  return () => {
    pendingSends(session).set((sends) => [...sends.filter((one) => one.id !== id), send]);
    announce(session, 'failed');
  };
}

/** Removes words that have gone another way from whatever holds them: a failed message or the box. */
export function dropWords(session: string, words: string): void {
  const failed = loadPendingSends(session).find((send) => send.state === 'failed' && send.text.trim() === words.trim());
  if (failed) dropFailed(session, failed.id);
  else boxOf(session).remove(words);
}

/**
 * Takes words out of a box for something that shows no message, such as an edit or a new chat. They return to the box,
 * with their purpose, if the request fails or the page ends before it is answered.
 */
export async function sendAside<T>(
  session: string,
  outgoing: Outgoing,
  request: () => Promise<T>,
  context: Pick<SendContext, 'fromBox' | 'replaces'> = { fromBox: true },
): Promise<T> {
  const id = addSend(session, outgoing, { ...context, aside: true });
  try {
    const answer = await unlessPageUnloads(request());
    discardSend(session, id);
    announce(session, 'accepted');
    return answer;
  } catch (error) {
    markFailed(session, id, { error: errorText(error), unanswered: statusOf(error) === 0 });
    throw error;
  }
}
