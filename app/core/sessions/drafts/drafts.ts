import * as v from 'valibot';
import { fetchServerDraft, saveServerDraft } from '~/core/api/conversations/drafts';
import { pageId } from '~/core/device/livePages';
import { maybe, text, validItems } from '~/lib/data/fields';
import { readStored, storedKeys } from '~/lib/storage';
import { isUpdate, parseStored, removeStored, type Store, storedStore } from '~/lib/store';
import { holdsPhrase } from '~/lib/text';
import { nowSeconds } from '~/lib/time';
import { choicesFor, newChatChoices, tabChoices } from './newChatChoices';

/** The message that the words in a box reply to, edit, or branch a new chat from. */
export const replyTarget = v.object({
  id: v.string(),
  text,
  /** Who wrote it. */
  name: maybe(v.string()),
  /** The text is a part of the message that the user selected. */
  part: maybe(v.boolean()),
  branch: maybe(v.picklist(['history', 'quote', 'before'])),
  /** The agent of the branched chat, if it is not this thread's. */
  agent: maybe(v.string()),
  edit: maybe(v.boolean()),
});
export type ReplyTarget = v.InferOutput<typeof replyTarget>;

const edit = v.object({ target: replyTarget, text });
/** An own message that is being edited, or branched from with another text. */
export type Edit = v.InferOutput<typeof edit>;

const draft = v.object({
  text,
  /** When it was last changed, in seconds; 0 without a draft. An emptied draft keeps its time. */
  at: v.fallback(v.pipe(v.unknown(), v.transform(Number), v.number()), 0),
  /** The time of the last change that the server has taken, or 0. Only drafts of earlier versions lack it. */
  serverAt: maybe(v.number()),
  /** The times of the latest changes that the server was given, or gave. Any other is another device's. */
  seen: maybe(validItems(v.number())),
  /** What the text replies to or branches from. Only this device knows. */
  replyTo: maybe(replyTarget),
  /** What has the box while the draft waits. */
  edit: maybe(edit),
  /** Edits that were begun, and wait until the user takes them up again. */
  laterEdits: maybe(validItems(edit)),
  /** Phrases of the text that were spoken and not sent. No hands-free message takes them along. */
  unsent: maybe(validItems(v.string())),
  /** Whom and what the words of a new chat are for. */
  choices: maybe(newChatChoices),
  /** The page that wrote those words last. */
  page: maybe(v.string()),
});

/** What the user has typed into a conversation and not sent. */
export type Draft = v.InferOutput<typeof draft>;

/** The session under which the new-chat composer keeps its draft, on this device alone. */
export const newChatDraftKey = '(new chat)';

const keyPrefix = 'mivora.chat.draft.';
const storageKey = (session: string) => keyPrefix + session;
/** A new chat, a document or a note has a key in brackets in place of a session. */
export const staysHere = (session: string) => !session || session.startsWith('(');

interface Push {
  /** The time of the draft. */
  at: number;
  /** Whether the server takes it. */
  taken: Promise<boolean>;
}

/** The drafts that are being sent to their servers, by session. */
const pushes = new Map<string, Push>();

/** The drafts that are being read from their servers. */
const pulls = new Map<string, Promise<unknown>>();

const noteTaken = (session: string, at: number) =>
  draftStore(session).set((draft) => (draft.at === at ? { ...draft, serverAt: at } : draft));

const mostSeen = 20;

const noteSeen = (session: string, at: number) =>
  draftStore(session).set((draft) =>
    draft.seen?.includes(at) ? draft : { ...draft, seen: [...(draft.seen ?? []), at].slice(-mostSeen) },
  );

const noDraft: Draft = { text: '', at: 0 };

const stores = new Map<string, Store<Draft>>();

/** A store that completes each change before it is stored. */
const completing = (store: Store<Draft>, complete: (next: Draft, now: Draft) => Draft): Store<Draft> => ({
  ...store,
  set: (change) =>
    store.set((now) => {
      const next = isUpdate(change) ? change(now) : change;
      return next === now ? now : complete(next, now);
    }),
});

/** Keeps what is known of the server's draft, whatever becomes of the words. */
function withServer(next: Draft, now: Draft): Draft {
  const { serverAt = now.at ? now.serverAt : 0, seen = now.seen } = next;
  return { ...next, serverAt, seen };
}

/** Stores the words of a new chat together with whom and what they are for. An empty box has that only in its tab. */
function withChoices(next: Draft, now: Draft): Draft {
  const choices = next.choices === now.choices ? choicesFor(now) : next.choices;
  if (next.text.trim()) return { ...next, choices, page: pageId() };
  if (choices) tabChoices.set((own) => own && { text: '', choices });
  return { ...next, choices: undefined, page: undefined };
}

function createDraftStore(session: string): Store<Draft> {
  const store = storedStore(storageKey(session), draft, noDraft);
  if (!staysHere(session)) return completing(store, withServer);
  return session === newChatDraftKey ? completing(store, withChoices) : store;
}

/** A conversation's draft as a store, which also follows what other tabs write. */
export function draftStore(session: string): Store<Draft> {
  const store = stores.get(session) ?? createDraftStore(session);
  stores.set(session, store);
  return store;
}

/** Lists read hundreds of drafts, so this makes no store. */
export const readDraft = (session: string): Draft =>
  stores.get(session)?.get() ?? parseStored(readStored(storageKey(session)), draft, noDraft);

/** Whom and what a box is for. Only that of a new chat leaves the choice. */
export const boxChoices = (session: string) =>
  session === newChatDraftKey ? choicesFor(readDraft(session)) : undefined;

/** So little that quick typing doesn't date a draft ahead of what another device writes next. */
const shortestStep = 0.001;

/** The time of the next change: later than all that were seen, because the clocks of the user's devices differ. */
export const nextChangeAt = ({ at }: Draft) => Math.max(nowSeconds(), at && at + shortestStep);

const mostUnsent = 20;

/** The phrases that a text holds, if any. A comma or a line break would be in every text. */
export function unsentIn(text: string, phrases: string[] = []): string[] | undefined {
  const held = [...new Set(phrases)].filter((phrase) => /[\p{L}\p{N}]/u.test(phrase) && holdsPhrase(text, phrase));
  return held.length ? held.slice(-mostUnsent) : undefined;
}

/** A draft without the unsent phrases that it no longer holds. */
export const withHeldPhrases = (draft: Draft): Draft => ({
  ...draft,
  unsent: draft.unsent && unsentIn(`${draft.text}\n${draft.edit?.text ?? ''}`, draft.unsent),
});

/** Changes the draft's text. A message that is being edited keeps the box. */
export const writeDraft = (session: string, text: string, at?: number) =>
  draftStore(session).set((before) =>
    withHeldPhrases({ ...before, text: text.trim() ? text : '', at: at ?? nextChangeAt(before) }),
  );

/** Notes which phrases of a box were spoken and not sent. */
export const noteUnsent = (session: string, phrases: string[]) =>
  draftStore(session).set((draft) => withHeldPhrases({ ...draft, unsent: [...(draft.unsent ?? []), ...phrases] }));

export const hasDraft = (session: string): boolean => readDraft(session).text.trim() !== '';

/** The keys of all drafts on this device. */
export const draftKeys = () => storedKeys(keyPrefix).map((key) => key.slice(keyPrefix.length));

/** Removes drafts from this device. Open composers are emptied. */
export const removeDrafts = (sessions: string[]) => removeStored(sessions.map(storageKey));

/**
 * Sends the draft to the server, unless it has it. Resolves to whether it has it now; if not, the next push or pull
 * sends it.
 */
export async function pushDraft(session: string, keepalive = false): Promise<boolean> {
  if (staysHere(session)) return false;
  // It could replace words that nobody here has seen yet.
  const pull = pulls.get(session);
  if (pull) await pull;
  const { text, at, serverAt } = readDraft(session);
  if (!at || at === serverAt) return true;
  const last = pushes.get(session);
  if (at === last?.at) return last.taken;
  noteSeen(session, at);
  const taken = saveServerDraft(session, text, at, { keepalive }).then(
    () => {
      noteTaken(session, at);
      return true;
    },
    () => false,
  );
  const push = { at, taken };
  pushes.set(session, push);
  void taken.then(() => pushes.get(session) === push && pushes.delete(session));
  return taken;
}

type ServerDraft = Pick<Draft, 'text' | 'at'>;

/**
 * Whose words stay if the server has others. `asked` is the draft before the server was asked. A device gives up only
 * words that the server has had, and replaces only words that it has seen. The clocks of two devices tell neither.
 */
export function whoseWords(asked: Draft, ours: Draft, theirs: ServerDraft): 'ours' | 'theirs' | 'both' {
  const isTyped = asked.at !== ours.at;
  if (!theirs.at || ours.seen?.includes(theirs.at)) return 'ours';
  if (ours.serverAt === undefined) return theirs.at > ours.at && !isTyped ? 'theirs' : 'ours';
  if (!isTyped && asked.serverAt === asked.at) return 'theirs';
  if (ours.text.includes(theirs.text.trim())) return 'ours';
  return theirs.text.includes(ours.text.trim()) ? 'theirs' : 'both';
}

type Join = (...texts: string[]) => string;

/** A server that takes longer must not keep the user's words from it. */
const pullMs = 10_000;

async function readAndSettle(session: string, join: Join): Promise<void> {
  const asked = readDraft(session);
  const theirs = await fetchServerDraft(session, AbortSignal.timeout(pullMs)).catch(() => null);
  if (!theirs) return;
  const ours = readDraft(session);
  const whose = whoseWords(asked, ours, theirs);
  if (theirs.at) noteSeen(session, theirs.at);
  if (theirs.text === ours.text) noteTaken(session, ours.at);
  else if (whose === 'theirs') {
    draftStore(session).set(({ edit, laterEdits, unsent }) => withHeldPhrases({ ...theirs, edit, laterEdits, unsent }));
    noteTaken(session, theirs.at);
  } else if (ours.at) {
    const text = whose === 'both' ? join(theirs.text, ours.text) : ours.text;
    const at = Math.max(ours.at, theirs.at + shortestStep);
    draftStore(session).set((draft) => ({ ...draft, text, at, serverAt: 0 }));
    void pushDraft(session);
  }
}

/** Brings a draft and the one that its server has together. `join` makes one text of two. */
export async function syncDraft(session: string, join: Join): Promise<void> {
  if (staysHere(session)) return;
  const pull = Promise.resolve(pulls.get(session)).then(() => readAndSettle(session, join));
  pulls.set(session, pull);
  await pull;
  if (pulls.get(session) === pull) pulls.delete(session);
}

/** Empties the draft of a text that was sent, unless the user has typed another one meanwhile. */
export function clearDraftAfterSend(session: string, sent: string): void {
  const text = readDraft(session).text.trim();
  if (!text || text !== sent.trim()) return;
  writeDraft(session, '');
  void pushDraft(session);
}

/** When a conversation's unsent draft was last changed. One that was emptied here hides an older one of the server. */
export function draftTime(session: string, serverAt = 0): number | undefined {
  const { text, at } = readDraft(session);
  if (at && at >= serverAt) return text.trim() ? at : undefined;
  return serverAt || undefined;
}
