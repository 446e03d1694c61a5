import { fetchServerDraft, saveServerDraft } from '~/core/api/conversations/drafts';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { randomUuid } from '~/lib/data/randomUuid';
import {
  type BesideBox,
  besideStore,
  type Draft,
  draftStore,
  hasDraft,
  readDraft,
  shortestStep,
  staysHere,
  withHeldPhrases,
} from './drafts';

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

/**
 * What becomes of another text that the server has. `asked` is the draft before the server was asked, and `isTouched` says
 * that the user has the box in front of them, as the last read has left it.
 */
export function placeOf(asked: Draft, ours: Draft, theirs: ServerDraft, isTouched: boolean): 'box' | 'beside' | 'over' {
  // It stood in this box: the user has changed or sent it here since.
  if (!theirs.at || theirs.text === offered(ours) || ours.seen?.includes(theirs.at)) return 'over';
  const isShared = asked.at === ours.at && asked.serverAt === asked.at;
  if (!theirs.text.trim()) return isShared && ours.at > 0 ? 'box' : 'over';
  if (!isTouched && (isShared || !(ours.text.trim() || ours.replyTo) || theirs.text.includes(ours.text.trim())))
    return 'box';
  return ours.text.includes(theirs.text.trim()) ? 'over' : 'beside';
}

/** The threads whose box the user has in front of them. Nothing changes there under their hands. */
export const writtenIn = new Set<string>();

const isOfServer = ({ serverAt }: BesideBox) => serverAt !== undefined;

/** Puts the server's draft where it belongs. Returns whether this device may replace it. */
function settle(session: string, asked: Draft, theirs: ServerDraft): boolean {
  const ours = readDraft(session);
  const isLaidAside = besideStore(session)
    .get()
    .some(({ serverAt }) => serverAt === theirs.at);
  const now = placeOf(asked, ours, theirs, writtenIn.has(session));
  const place = now === 'over' && isLaidAside ? 'beside' : now;
  const beside =
    place === 'beside' ? [{ id: randomUuid(), text: theirs.text, purpose: randomUuid(), serverAt: theirs.at }] : [];
  besideStore(session).set((all) => {
    if (isLaidAside && place === 'beside') return all;
    const others = all.filter((one) => !isOfServer(one));
    return beside.length || others.length < all.length ? [...beside, ...others] : all;
  });
  if (place === 'beside') return false;
  if (place === 'over') {
    draftStore(session).set((draft) => {
      if (theirs.text === offered(draft)) {
        // The server's own time tells this draft from the next one.
        const same = theirs.at || draft.at;
        return withSeen({ ...draft, at: same, serverAt: same }, same);
      }
      const at = draft.at && Math.max(draft.at, theirs.at + shortestStep);
      return withSeen({ ...draft, at, serverAt: 0 }, theirs.at);
    });
    return true;
  }
  // An earlier version of the app may have replaced words that nobody has given up.
  const isContinued = isMadeOf(theirs.text, ours.text);
  if (theirs.text.trim() && ours.text.trim() && !isContinued) {
    const { text, replyTo, purpose = '' } = ours;
    besideStore(session).set((all) => [...all, { id: randomUuid(), text, replyTo, purpose }]);
  }
  draftStore(session).set((draft) =>
    withSeen(
      withHeldPhrases({
        ...draft,
        ...theirs,
        serverAt: theirs.at,
        replyTo: isContinued ? draft.replyTo : undefined,
        purpose: isContinued ? draft.purpose : randomUuid(),
        offered: undefined,
      }),
      theirs.at,
    ),
  );
  return true;
}

interface Push {
  at: number;
  taken: Promise<boolean>;
}

/** The drafts that are being sent to their servers, by session. */
const pushes = new Map<string, Push>();

/** Sends the draft, unless the server has it. Resolves to whether it has it now. */
async function push(session: string, keepalive = false): Promise<boolean> {
  const draft = readDraft(session);
  const { at, serverAt } = draft;
  if (!at || at === serverAt) return true;
  const last = pushes.get(session);
  if (at === last?.at) return last.taken;
  draftStore(session).set((now) => withSeen(now, at));
  const taken = saveServerDraft(session, offered(draft), at, { keepalive }).then(
    () => {
      draftStore(session).set((now) => (now.at === at ? { ...now, serverAt: at } : now));
      return true;
    },
    () => false,
  );
  const own = { at, taken };
  pushes.set(session, own);
  void taken.then(() => pushes.get(session) === own && pushes.delete(session));
  return taken;
}

/** A server that takes longer must not keep the user's words from it. */
const pullMs = 10_000;

/** The reads that are under way. Each waits for the one before it. */
const pulls = new Map<string, Promise<unknown>>();

/** The threads whose last read has succeeded, so that the end of the page may still send what was typed. */
const known = new Set<string>();

const isUnsynced = ({ at, serverAt }: Draft) => at > 0 && at !== serverAt;

async function readAndSend(session: string): Promise<boolean> {
  const asked = readDraft(session);
  let theirs: ServerDraft;
  try {
    theirs = await fetchServerDraft(session, AbortSignal.timeout(pullMs));
  } catch (error) {
    // Nobody knows what a text from here would replace.
    known.delete(session);
    if (isUnsynced(asked)) whenWorthRetry(error as Error, () => void syncDraft(session));
    return false;
  }
  known.add(session);
  return settle(session, asked, theirs) && push(session);
}

/** Brings a draft and its server together. Resolves to whether the server has what is written here. */
export async function syncDraft(session: string): Promise<boolean> {
  if (staysHere(session)) return false;
  const pull = Promise.resolve(pulls.get(session)).then(() => readAndSend(session));
  pulls.set(session, pull);
  const isTaken = await pull;
  if (pulls.get(session) === pull) pulls.delete(session);
  return isTaken;
}

/**
 * The page ends, or may end at any moment: there is no time to ask the server again. An empty box waits, as another device
 * may have written something since.
 */
export function pushLast(session: string): void {
  const isFree = known.has(session) && !besideStore(session).get().some(isOfServer);
  if (isFree && !staysHere(session) && hasDraft(session)) void push(session, true);
}

/** The user has given up the server's draft that stands beside the box. */
export function giveUpServerDraft(session: string, { serverAt }: BesideBox): void {
  if (serverAt !== undefined)
    draftStore(session).set((draft) =>
      withSeen({ ...draft, at: Math.max(draft.at, serverAt + shortestStep) }, serverAt),
    );
}
