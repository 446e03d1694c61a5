import * as v from 'valibot';
import { isPhoneFileRef } from '~/core/phone/files';
import { stripRefNotes } from '~/core/sessions/drafts/refs';
import { list, maybe } from '~/lib/data/fields';
import { highestFirst } from '~/lib/data/lists';
import { validItems } from '~/lib/data/schema';
import { readTab, storedKeys, writeTab } from '~/lib/storage';
import { createStore, parseStored, type Store } from '~/lib/store';
import { collapseSpaces, withoutEnd } from '~/lib/text';
import { nowSeconds } from '~/lib/time';
import { messageText } from './messages';
import type { ServerMessage, ShellCommand } from './messageTypes';
import { splitSharedFiles } from './sharedFiles';

const pendingSend = v.object({
  id: v.string(),
  text: v.string(),
  /** Seconds since the epoch. */
  at: v.number(),
  /** The times of the user's messages that were already in the thread; none of them is this send's echo. */
  before: list(v.number()),
  // A page that reloads cannot know how its request ended: the server most likely has it.
  state: v.pipe(
    v.picklist(['sending', 'sent', 'failed', 'untaken']),
    v.transform((state) => (state === 'sending' ? 'sent' : state)),
  ),
  /** Why the server keeps the message waiting. */
  waiting: maybe(v.picklist(['quota', 'busy', 'held', 'queued', 'queuedPane'])),
  error: maybe(v.string()),
  /** It failed without an answer, so the server may have it all the same. */
  unanswered: maybe(v.boolean()),
});

/** A message that the user sent and that no message of the thread echoes yet. */
export interface PendingSend extends Omit<v.InferOutput<typeof pendingSend>, 'state'> {
  state: 'sending' | 'sent' | 'failed' | 'untaken';
}

export type Waiting = NonNullable<PendingSend['waiting']>;

const echoWindowS = 900;
const sentForgetMs = 5 * 60_000;
/** For a message that the server said it holds. */
const waitingForgetMs = 6 * 60 * 60_000;
/** Timers may fire slightly early. */
const timerSlackMs = 10;

/** When an accepted send expires if it has no echo, in seconds. */
const givenUpAt = ({ at, waiting }: PendingSend) => at + (waiting ? waitingForgetMs : sentForgetMs) / 1_000;

const keyPrefix = 'mivora.chat.pending.';
const storageKey = (session: string) => keyPrefix + session;
const stores = new Map<string, Store<PendingSend[]>>();

/** A thread's pending sends. They outlive the view that sent them and, in this tab, a reload of the page. */
export function pendingSends(session: string): Store<PendingSend[]> {
  const known = stores.get(session);
  if (known) return known;
  const store = createStore<PendingSend[]>(parseStored(readTab(storageKey(session)), validItems(pendingSend), []));
  let givingUp: ReturnType<typeof setTimeout> | undefined;
  const giveUpInTime = () => {
    clearTimeout(givingUp);
    const ends = store.get().flatMap((send) => (send.state === 'sent' ? [givenUpAt(send)] : []));
    const wait = (Math.min(...ends) - nowSeconds()) * 1_000 + timerSlackMs;
    if (ends.length) givingUp = setTimeout(() => store.set((sends) => pruneSends(sends, [])), wait);
  };
  giveUpInTime();
  store.subscribe(() => {
    writeTab(storageKey(session), store.get().length ? JSON.stringify(store.get()) : '');
    giveUpInTime();
  });
  stores.set(session, store);
  return store;
}

export const loadPendingSends = (session: string) => pendingSends(session).get();
export const savePendingSends = (session: string, sends: PendingSend[]) => pendingSends(session).set(sends);

/** The threads with pending sends. */
export const threadsWithSends = () => storedKeys(keyPrefix).map((key) => key.slice(keyPrefix.length));

let counted = 0;

/**
 * Adds a pending send and returns its id. `isBehind`: the given messages may be outdated, so messages that already
 * exist on the server must not count as its echo.
 */
export function addSend(session: string, text: string, messages: ServerMessage[], isBehind = false): string {
  counted += 1;
  const id = `${Date.now()}-${counted}`;
  const known = userSends(messages).map(({ at }) => at);
  const before = isBehind ? [...known, nowSeconds()] : known;
  pendingSends(session).set((sends) => [...sends, { id, text, at: nowSeconds(), before, state: 'sending' }]);
  return id;
}

/** Hands a message that the server holds over to a thread that is about to be opened. */
export function addHeldSend(session: string, text: string, waiting: 'busy' | 'held'): void {
  const send: PendingSend = { id: `${Date.now()}-0`, text, at: nowSeconds(), before: [], state: 'sent', waiting };
  pendingSends(session).set((sends) => [...sends, send]);
}

const patchSend = (session: string, id: string, patch: (send: PendingSend) => PendingSend) =>
  pendingSends(session).set((sends) => sends.map((send) => (send.id === id ? patch(send) : send)));

export const markSent = (session: string, id: string, waiting?: Waiting) =>
  patchSend(session, id, (send) => (send.state === 'sending' ? { ...send, state: 'sent', waiting } : send));

export interface SendFailure {
  error: string;
  /** The words reached the agent's terminal, but it did not take them. */
  untaken?: boolean;
  unanswered?: boolean;
}

export const markFailed = (session: string, id: string, { error, untaken, unanswered }: SendFailure) =>
  patchSend(session, id, (send) => ({ ...send, state: untaken ? 'untaken' : 'failed', error, unanswered }));

export const discardSend = (session: string, id: string) =>
  pendingSends(session).set((sends) => sends.filter((send) => send.id !== id));

/** A message of the user as the thread has it. */
interface UserSend {
  at: number;
  text: string;
  command?: { text?: string } | null;
  shell?: ShellCommand | null;
  hasMedia?: boolean;
}

export const userSends = (messages: ServerMessage[]): UserSend[] =>
  messages
    .filter(({ role, peer, compacted }) => compacted || (role === 'user' && !peer))
    .map((message) => ({
      at: message.at,
      text: message.compacted ? '/compact' : messageText(message),
      command: message.command,
      shell: message.shell,
      hasMedia: message.parts.some(({ type }) => type === 'media'),
    }));

const isProse = (text: string) => /\p{L}/u.test(text) && !/[`/\\\n\r]/.test(text) && !/^[!$]/.test(text);
const withoutEndMarks = (text: string) => withoutEnd(text, '.!?。！？');
const tightBang = (text: string) => text.replace(/^!\s+/, '!');
const quotedReplyPrefix = /^Re:\s*["“”][^"“”]*["“”]\s*[—–-]\s*/;

/** Whether a message of the thread is the echo of a text that was sent. */
export function sendMatchesText(send: UserSend, sent: string): boolean {
  const wanted = collapseSpaces(sent);
  if (!wanted) return false;
  // The phone's own chats echo attached files as media, without the words.
  if (send.hasMedia && splitSharedFiles(sent, isPhoneFileRef).files.length) return true;
  if (send.shell) {
    const command = collapseSpaces(send.shell.command);
    return command !== '' && wanted.startsWith('!') && collapseSpaces(wanted.slice(1)) === command;
  }
  const text = collapseSpaces(send.text);
  if (text === wanted) return true;
  if (isProse(send.text) && isProse(sent) && !send.command && withoutEndMarks(text) === withoutEndMarks(wanted)) {
    return true;
  }
  if (wanted.startsWith('!') && tightBang(text) === tightBang(wanted)) return true;
  if (collapseSpaces(stripRefNotes(send.text)) === wanted) return true;
  if (collapseSpaces(send.text.replace(quotedReplyPrefix, '')) === wanted) return true;
  const command = send.command?.text;
  return (
    command !== undefined && [command, `${command} ${send.text}`].some((typed) => collapseSpaces(typed) === wanted)
  );
}

function findEcho(send: PendingSend, echoes: UserSend[], used: Set<UserSend>): UserSend | undefined {
  const latest = send.waiting ? givenUpAt(send) : send.at + echoWindowS;
  // The device's and the server's clocks may differ a lot, so the server's own timestamps also decide what is new.
  const newest = send.before.length ? Math.max(...send.before) : Number.POSITIVE_INFINITY;
  const isInTime = (at: number) => at > newest || (at > send.at - echoWindowS && at < latest);
  return echoes.find(
    (echo) =>
      !used.has(echo) && isInTime(echo.at) && !send.before.includes(echo.at) && sendMatchesText(echo, send.text),
  );
}

/**
 * Removes the sends that have been echoed; returns the same array if there are none. Each echo matches one send only,
 * and is added to `before` for the others.
 */
export function pruneSends(sends: PendingSend[], echoes: UserSend[], now = nowSeconds()): PendingSend[] {
  const used = new Set<UserSend>();
  const stays = (send: PendingSend) => {
    if (send.state === 'untaken' || (send.state === 'failed' && !send.unanswered)) return true;
    if (send.state === 'sent' && now > givenUpAt(send)) return false;
    const echo = findEcho(send, echoes, used);
    if (echo) used.add(echo);
    return !echo;
  };
  // Match failed sends last: if the same text was resent, the echo most likely belongs to the retry.
  const byChance = highestFirst(sends, ({ state }) => Number(state !== 'failed'));
  const staying = new Set(byChance.filter(stays));
  const kept = sends.filter((send) => staying.has(send));
  if (kept.length === sends.length) return sends;
  const spent = [...used].map(({ at }) => at);
  return spent.length ? kept.map((send) => ({ ...send, before: [...send.before, ...spent] })) : kept;
}
