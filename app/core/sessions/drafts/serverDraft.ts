import { fetchServerDraft, saveServerDraft } from '~/core/api/conversations/drafts';
import { alone } from '~/core/device/livePages';
import { addFiles, joinSharedFiles, pendingFilesIn, withoutPendingFiles } from '~/core/model/sharedFiles';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { randomUuid } from '~/lib/data/randomUuid';
import { holdsPhrase } from '~/lib/text';
import { nowSeconds } from '~/lib/time';
import { type Draft, draftStore, readDraft, staysHere, takenStore, waitingStore } from './drafts';

/**
 * A server keeps one draft for each thread, which all devices of the user share. It is known by its text, as clocks differ.
 * A device replaces it only with what was made of it. Once something else was typed, the server's waits beside the box, and
 * what was typed stays on the device.
 */
export type ServerDraft = Pick<Draft, 'text' | 'at'>;

/** What the user's other devices are offered. They can't finish an upload of this one. */
function offered({ text, offered: failed = '' }: Draft): string {
  const shared = withoutPendingFiles(text);
  return shared.trim() ? shared : withoutPendingFiles(failed);
}

const isLast = (taken: string[], draft: Draft) => taken[0]?.trim() === offered(draft).trim();
/** Whether the draft is as the server has taken or given it. */
export const isShared = (session: string) => isLast(takenStore(session).get(), readDraft(session));

/** The server has this text now, or one of those that left after it. */
export const noteTaken = (session: string, text: string): void =>
  takenStore(session).set((taken) => {
    const at = taken.lastIndexOf(text);
    return at < 0 ? [text] : taken.slice(at);
  });

/** Where the draft that a server has goes on this device. */
export type Place = 'replaced' | 'in the box' | 'beside';

interface Here {
  ours: Draft;
  /** What the server may have from this device. */
  taken: string[];
  /** The box is open, and is the user's by now. */
  isTouched: boolean;
  /** The server's draft waits beside the box already. */
  isAside: boolean;
}

/** Decides whose words stand in the box. */
export function placeOf(theirs: ServerDraft, { ours, taken, isTouched, isAside }: Here): Place {
  const [mine, other] = [offered(ours), theirs.text.trim()];
  if (taken.some((one) => one.trim() === other)) return isAside ? 'beside' : 'replaced';
  const isUnchanged = mine.trim() ? isLast(taken, ours) || other.includes(mine.trim()) : !ours.replyTo;
  // Another device has sent it.
  if (!other) return isUnchanged ? 'in the box' : 'replaced';
  if (isUnchanged && !isTouched) return 'in the box';
  return holdsPhrase(mine, other) ? 'replaced' : 'beside';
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

const holds = new Set<{ session: string }>();

/** Lets the words of other devices wait beside a box, as while the user speaks to it. Returns a function that ends that. */
export function holdBox(session: string): () => void {
  const hold = { session };
  holds.add(hold);
  return () => void holds.delete(hold);
}

/** The words beside a box that are its server's draft. */
const serversWords = (session: string) =>
  waitingStore(session)
    .get()
    .filter(({ isServers }) => isServers);

/** Puts the server's draft where it belongs. */
function settle(session: string, theirs: ServerDraft): void {
  const [ours, waiting] = [readDraft(session), waitingStore(session)];
  const aside = serversWords(session);
  const isAside = aside.some(({ text }) => text.trim() === theirs.text.trim());
  const isTouched = openBoxes.get(session) || [...holds].some((hold) => hold.session === session);
  const place = placeOf(theirs, { ours, taken: takenStore(session).get(), isTouched, isAside });
  if (place === 'beside' && isAside) return;
  const isLost = !theirs.text && !theirs.at;
  if (aside.length) waiting.set((all) => all.flatMap(({ isServers, ...words }) => (isServers && !isLost ? [] : words)));
  if (place === 'beside') {
    waiting.set((all) => [...all, { id: randomUuid(), text: theirs.text, at: theirs.at, isServers: true }]);
    return;
  }
  if (place === 'in the box') {
    const words = withoutPendingFiles(ours.text).trim();
    const pending = pendingFilesIn(ours.text);
    // What is on its way, such as a file or a spoken sentence, joins no other words than those it was meant for.
    const joins = !theirs.text || (words !== '' && theirs.text.includes(words));
    const rest = isLost ? ours.text : joins ? '' : joinSharedFiles('', pending);
    const id = rest || !(words || joins) ? randomUuid() : ours.id;
    const kept = { id: ours.id, text: rest, at: ours.at, replyTo: ours.replyTo, unsent: ours.unsent };
    if (id !== ours.id) waiting.set((all) => [...all.filter(({ text }) => text.trim()), kept]);
    const at = theirs.at || nowSeconds();
    draftStore(session).set((draft) => ({
      ...draft,
      id,
      text: rest ? theirs.text : addFiles(theirs.text, pending),
      at,
      replyTo: theirs.text ? draft.replyTo : undefined,
      offered: undefined,
      unsent: undefined,
      writtenElsewhere: theirs.text !== '' || undefined,
    }));
  }
  noteTaken(session, theirs.text);
}

/** The drafts that are being sent to their servers, by session. */
const pushes = new Map<string, { text: string; sent: Promise<boolean> }>();
/** The threads whose draft could be read when the server was last asked. Nobody knows what a push to others would replace. */
const known = new Set<string>();

/** No page of the browser reads or writes the draft meanwhile, but for what a page sends at its end. */
const aloneWithDraft = <T>(session: string, work: () => Promise<T>) => alone(`draft ${session}`, work);

/** Sends the draft, unless the server has it, or has what waits beside the box. Resolves to whether it has it now. */
async function push(session: string, keepalive = false): Promise<boolean> {
  if (serversWords(session).length) return false;
  const draft = readDraft(session);
  const text = offered(draft);
  const taken = takenStore(session).get();
  if (taken.length === 1 && taken[0] === text) return true;
  const last = pushes.get(session);
  if (last?.text === text) return last.sent;
  takenStore(session).set((now) => [...now, text]);
  const note = async () => {
    // A newer text may have taken its place since.
    if (takenStore(session).get().includes(text)) noteTaken(session, text);
  };
  const sent = saveServerDraft(session, text, draft.at || nowSeconds(), { keepalive }).then(
    () => {
      // A read that is under way may still bring an older text.
      void (keepalive ? aloneWithDraft(session, note) : note());
      return true;
    },
    (error) => {
      whenWorthRetry(error, () => void syncDraft(session));
      return false;
    },
  );
  const own = { text, sent };
  pushes.set(session, own);
  void sent.then(() => pushes.get(session) === own && pushes.delete(session));
  return sent;
}

/** A server that takes longer must not keep the user's words from it. */
const pullMs = 10_000;

/** Tells a draft, by its text and time, that another device has sent. */
export type SentTest = (text: string, at: number) => boolean;

async function readAndSend(session: string, isSent?: SentTest): Promise<boolean> {
  let read: ServerDraft;
  try {
    read = await fetchServerDraft(session, AbortSignal.timeout(pullMs));
  } catch (error) {
    known.delete(session);
    if (!isShared(session) || openBoxes.has(session)) whenWorthRetry(error as Error, () => void syncDraft(session));
    return false;
  }
  // A device empties the server's draft only after it has sent it.
  const isOver = read.text !== '' && isSent?.(read.text, read.at);
  settle(session, isOver ? { text: '', at: nowSeconds() } : read);
  if (isOver) noteTaken(session, read.text);
  known.add(session);
  if (openBoxes.has(session)) openBoxes.set(session, true);
  const pushed = push(session);
  // The device that has sent that draft empties it a moment later, and may meet the one from here in its place.
  if (isOver) takenStore(session).set((taken) => [...taken, '']);
  return pushed;
}

/** Brings a draft and its server together. Resolves to whether the server has what is written here. */
export const syncDraft = async (session: string, isSent?: SentTest): Promise<boolean> =>
  !staysHere(session) && aloneWithDraft(session, () => readAndSend(session, isSent));

/** The page ends, or may end at any moment: there is no time to ask the server again. */
export function pushLast(session: string): void {
  if (known.has(session)) void push(session, true);
}
