import { fetchServerDraft, saveServerDraft } from '~/core/api/conversations/drafts';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { randomUuid } from '~/lib/data/randomUuid';
import { holdsPhrase } from '~/lib/text';
import {
  type BesideBox,
  besideStore,
  type Draft,
  draftStore,
  nextChangeAt,
  readDraft,
  shortestStep,
  staysHere,
  withHeldPhrases,
} from './drafts';
import { keepBeside } from './waiting';

/**
 * A server keeps one draft for each thread, which all devices of the user share. A device replaces it only while it stands
 * in its own box. Once something else was typed there, the server's waits beside the box, and what was typed stays on the
 * device.
 */
export type ServerDraft = Pick<Draft, 'text' | 'at'>;

const mostSeen = 20;
const withSeen = (draft: Draft, at: number): Draft =>
  draft.seen?.includes(at) ? draft : { ...draft, seen: [...(draft.seen ?? []), at].slice(-mostSeen) };

/** Where nobody writes blanks, a sign counts as a word. */
const word = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}\p{Script=Thai}]|[\p{L}\p{N}]+/gu;

/** Whether a text is what has become of another one: it still has half of the words. */
function isMadeOf(text: string, earlier: string): boolean {
  const now = new Set(text.match(word));
  const before = [...new Set(earlier.match(word))];
  return 2 * before.filter((one) => now.has(one)).length >= before.length;
}

/** What the user's other devices are offered. */
const offered = ({ text, offered: failed = '' }: Draft) => (text.trim() ? text : failed);

/** What becomes of the server's draft, and of what stands here. */
export type Place =
  /** This device may replace it: it stood in this box, or is a part of what is written here. */
  | 'replaced'
  /** The box shows it. */
  | 'in the box'
  /** The box shows it, and what stood there waits beside it. */
  | 'in place of ours'
  /** It waits beside the box. */
  | 'beside';

interface Here {
  /** The draft before the server was asked. */
  asked: Draft;
  ours: Draft;
  /** The box is open, and is the user's by now. */
  isTouched: boolean;
  /** The server's draft waits beside the box already. */
  isAside: boolean;
}

/** Decides whose words stand where. */
export function placeOf(theirs: ServerDraft, { asked, ours, isTouched, isAside }: Here): Place {
  const [written, other] = [ours.text.trim(), theirs.text.trim()];
  const stoodHere = !theirs.at || theirs.text === offered(ours) || ours.seen?.includes(theirs.at);
  if (stoodHere) return isAside ? 'beside' : 'replaced';
  const isShared = asked.at === ours.at && asked.serverAt === asked.at;
  // Every change is dated after what its device had last read.
  const knewOurs = theirs.at > ours.at;
  if (!other) return isShared && knewOurs ? 'in the box' : 'replaced';
  const isFree = isShared || (written && other.includes(written)) || !(written || ours.replyTo);
  const isLaterVersion = other.includes(written) || (knewOurs && isMadeOf(other, written));
  if (isFree && !isTouched) return isLaterVersion ? 'in the box' : 'in place of ours';
  return holdsPhrase(written, other) ? 'replaced' : 'beside';
}

/**
 * The threads whose box is open, and whether it is the user's by now: once they have tapped or typed there, or have seen
 * what the server has. From then on nothing changes under their hands.
 */
const openBoxes = new Map<string, boolean>();

/** The user looks at the box anew, so it may show what was written elsewhere. */
export function openBox(session: string): void {
  openBoxes.set(session, false);
  void syncDraft(session);
}

export const noteTouch = (session: string) => void openBoxes.set(session, true);
export const closeBox = (session: string) => void openBoxes.delete(session);

/** The threads whose box holds words that have been sent, and wait there for a file. */
const leaving = new Set<string>();
export const isLeaving = (session: string) => leaving.has(session);

/** Keeps a box as it is, whatever other devices do, until the returned function is called. */
export function holdBox(session: string): () => void {
  leaving.add(session);
  return () => {
    leaving.delete(session);
    void syncDraft(session);
  };
}

const isOfServer = ({ serverAt }: BesideBox) => serverAt !== undefined;

/** This device may replace the server's draft from now on. */
const replacing = (draft: Draft, theirs: ServerDraft): Draft => {
  if (theirs.text === offered(draft)) {
    // The server's own time tells this draft from the next one.
    const same = theirs.at || draft.at;
    return withSeen({ ...draft, at: same, serverAt: same }, same);
  }
  const at = draft.at && Math.max(draft.at, theirs.at + shortestStep);
  return withSeen({ ...draft, at, serverAt: 0 }, theirs.at);
};

/** Puts the server's draft where it belongs. Returns whether this device may replace it. */
function settle(session: string, asked: Draft, theirs: ServerDraft): boolean {
  if (isLeaving(session)) return false;
  const ours = readDraft(session);
  const beside = besideStore(session);
  const isAside = beside.get().some(({ serverAt }) => serverAt === theirs.at);
  const place = placeOf(theirs, { asked, ours, isTouched: openBoxes.get(session) ?? false, isAside });
  if (place === 'beside' && isAside) return false;
  beside.set((all) => (all.some(isOfServer) ? all.filter((one) => !isOfServer(one)) : all));
  if (place === 'beside') {
    keepBeside(session, { text: theirs.text, purpose: randomUuid(), serverAt: theirs.at });
    return false;
  }
  if (place === 'replaced') {
    draftStore(session).set((draft) => replacing(draft, theirs));
    return true;
  }
  // What is on its way for words that have gone from the box, such as a file, still finds them.
  const isOther = place === 'in place of ours' || !ours.text.trim();
  if (isOther) keepBeside(session, { text: ours.text, replyTo: ours.replyTo, purpose: ours.purpose ?? '' });
  const other = isOther && { replyTo: undefined, purpose: randomUuid() };
  draftStore(session).set((draft) =>
    withSeen(withHeldPhrases({ ...draft, ...theirs, serverAt: theirs.at, offered: undefined, ...other }), theirs.at),
  );
  return true;
}

interface Push {
  text: string;
  at: number;
  taken: Promise<boolean>;
}

/** The drafts that are being sent to their servers, by session. */
const pushes = new Map<string, Push>();

/**
 * The servers' drafts that may be replaced, as this page last knew them, by session. A change that is made without asking
 * again is dated `next`, which is before anything that another device has written since.
 */
const known = new Map<string, { text: string; next: number }>();

/** Sends the draft, unless the server has it. Resolves to whether it has it now. */
async function push(session: string, latest = Number.POSITIVE_INFINITY, keepalive = false): Promise<boolean> {
  const draft = readDraft(session);
  if (!draft.at || draft.at === draft.serverAt) return true;
  const [text, at] = [offered(draft), Math.min(draft.at, latest)];
  const last = pushes.get(session);
  if (last?.text === text && last.at === at) return last.taken;
  draftStore(session).set((now) => withSeen(now, at));
  const taken = saveServerDraft(session, text, at, { keepalive }).then(
    () => {
      known.set(session, { text, next: Math.max(known.get(session)?.next ?? 0, at + shortestStep) });
      draftStore(session).set((now) => (now.at === draft.at ? { ...now, at, serverAt: at } : now));
      return true;
    },
    (error) => {
      whenWorthRetry(error, () => void syncDraft(session));
      return false;
    },
  );
  const own = { text, at, taken };
  pushes.set(session, own);
  void taken.then(() => pushes.get(session) === own && pushes.delete(session));
  return taken;
}

/** A server that takes longer must not keep the user's words from it. */
const pullMs = 10_000;

/** The reads that are under way. Each waits for the one before it. */
const pulls = new Map<string, Promise<unknown>>();

const isUnsynced = ({ at, serverAt }: Draft) => at > 0 && at !== serverAt;

/** Tells a draft, by its text and time, that another device has sent. */
export type SentTest = (text: string, at: number) => boolean;

async function readAndSend(session: string, isSent?: SentTest): Promise<boolean> {
  const asked = readDraft(session);
  let read: ServerDraft;
  try {
    read = await fetchServerDraft(session, AbortSignal.timeout(pullMs));
  } catch (error) {
    // Nobody knows what a text from here would replace.
    known.delete(session);
    if (isUnsynced(asked) || openBoxes.has(session)) whenWorthRetry(error as Error, () => void syncDraft(session));
    return false;
  }
  // A device empties the server's draft only after it has sent it.
  const isOver = read.text !== '' && isSent?.(read.text, read.at);
  const isFree = settle(session, asked, isOver ? { text: '', at: nextChangeAt(read) } : read);
  if (isFree) {
    draftStore(session).set((draft) => withSeen(draft, read.at));
    known.set(session, { text: read.text, next: nextChangeAt(readDraft(session)) });
  } else known.delete(session);
  if (openBoxes.has(session)) openBoxes.set(session, true);
  return isFree && push(session);
}

/** Brings a draft and its server together. Resolves to whether the server has what is written here. */
export async function syncDraft(session: string, isSent?: SentTest): Promise<boolean> {
  if (staysHere(session)) return false;
  const pull = Promise.resolve(pulls.get(session)).then(() => readAndSend(session, isSent));
  pulls.set(session, pull);
  const isTaken = await pull;
  if (pulls.get(session) === pull) pulls.delete(session);
  return isTaken;
}

/** The page ends, or may end at any moment: there is no time to ask the server again. */
export function pushLast(session: string): void {
  const server = known.get(session);
  const isAside = besideStore(session).get().some(isOfServer);
  if (server && !isAside && offered(readDraft(session)) !== server.text) void push(session, server.next, true);
}

/** The user has given up the server's draft that stands beside the box. */
export function giveUpServerDraft(session: string, { serverAt }: BesideBox): void {
  if (serverAt !== undefined)
    draftStore(session).set((draft) =>
      withSeen({ ...draft, at: Math.max(draft.at, serverAt + shortestStep) }, serverAt),
    );
}
