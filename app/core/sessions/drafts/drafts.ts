import * as v from 'valibot';
import { pageId } from '~/core/device/livePages';
import { choicesFor, newChatChoices, tabChoices } from '~/core/model/newChatChoices';
import { maybe, text, validItems } from '~/lib/data/fields';
import { readStored, storedKeys } from '~/lib/storage';
import { isUpdate, parseStored, removeStored, type Store, storedStore } from '~/lib/store';
import { holdsPhrase } from '~/lib/text';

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
  /** What the words are to do: rewrite a paragraph of a document, or become a note rather than a to-do. */
  action: maybe(v.picklist(['rewrite', 'note'])),
  /** The user hasn't chosen it: it was on offer as they began to write. It goes with the words. */
  implied: maybe(v.boolean()),
});
export type ReplyTarget = v.InferOutput<typeof replyTarget>;

/** The id of the words with which a message is edited or branched from. */
export const editId = ({ id, edit, branch }: ReplyTarget) => `${edit ? 'edit' : branch} ${id}`;

const words = {
  /** Names them to what was begun for them, such as an upload. */
  id: text,
  /** It has a line for each file. */
  text,
  replyTo: maybe(replyTarget),
  /** Whom and what they are for, if they are to begin a new chat. */
  choices: maybe(newChatChoices),
  /** Phrases of the text that were spoken and not sent. No hands-free message takes them along. */
  unsent: maybe(validItems(v.string())),
};

const waitingWords = v.object({
  ...words,
  /** They are in the box, and the draft waits. */
  hasBox: maybe(v.boolean()),
  /** They are the draft that the server has. */
  isServers: maybe(v.boolean()),
  /** They were a shared draft of this time, in seconds. Another device may have sent it. */
  at: maybe(v.number()),
});
/** Words beside a box: an edit that was begun, words for somebody else, a message that failed. */
export type WaitingWords = v.InferOutput<typeof waitingWords>;

const draft = v.object({
  ...words,
  /** When it was last changed, in seconds; 0 without a draft. An emptied draft keeps its time. */
  at: v.fallback(v.pipe(v.unknown(), v.transform(Number), v.number()), 0),
  /** A message that failed here. The user's other devices are offered it as the draft while the box is empty. */
  offered: maybe(v.string()),
  /** Another device has written it, and nobody has changed it here. */
  writtenElsewhere: maybe(v.boolean()),
  /** The page that wrote the words of a new chat last. */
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

const noDraft: Draft = { id: '', text: '', at: 0 };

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

/** Stores the words of a new chat together with whom and what they are for. An empty box has that only in its tab. */
function withChoices(next: Draft, now: Draft): Draft {
  const choices = next.choices === now.choices ? choicesFor(now) : next.choices;
  if (next.text.trim()) return { ...next, choices, page: pageId() };
  if (choices) tabChoices.set((own) => own && { text: '', choices });
  return { ...next, choices: undefined, page: undefined };
}

function createDraftStore(session: string): Store<Draft> {
  const store = storedStore(storageKey(session), draft, noDraft);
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

const takenPrefix = 'mivora.chat.taken.';
const takenStores = new Map<string, Store<string[]>>();

/**
 * What a server last gave or took as the draft, and what is on its way there. It has one of these, unless another device
 * has written. It is stored apart from the draft: whoever notes it must not write older words over what another window
 * types.
 */
export function takenStore(session: string): Store<string[]> {
  const store = takenStores.get(session) ?? storedStore(takenPrefix + session, validItems(v.string()), ['']);
  takenStores.set(session, store);
  return store;
}

const besidePrefix = 'mivora.chat.beside.';
const waitingStores = new Map<string, Store<WaitingWords[]>>();
const noWords: WaitingWords[] = [];

/** What stands beside a box. */
export function waitingStore(session: string): Store<WaitingWords[]> {
  const store = waitingStores.get(session) ?? storedStore(besidePrefix + session, validItems(waitingWords), noWords);
  waitingStores.set(session, store);
  return store;
}

/** Whom and what a box is for. Only that of a new chat leaves the choice. */
export const boxChoices = (session: string) =>
  session === newChatDraftKey ? choicesFor(readDraft(session)) : undefined;

const mostUnsent = 20;

/** The phrases that a text holds, if any. A comma or a line break would be in every text. */
export function unsentIn(text: string, phrases: string[] = []): string[] | undefined {
  const held = [...new Set(phrases)].filter((phrase) => /[\p{L}\p{N}]/u.test(phrase) && holdsPhrase(text, phrase));
  return held.length ? held.slice(-mostUnsent) : undefined;
}

/** Words without the unsent phrases that they no longer hold. */
export const withHeldPhrases = <W extends WaitingWords | Draft>(held: W): W => ({
  ...held,
  unsent: held.unsent && unsentIn(held.text, held.unsent),
});

export const hasDraft = (session: string): boolean => readDraft(session).text.trim() !== '';

const prefixes = [keyPrefix, besidePrefix, takenPrefix];

/** The keys of all drafts on this device, and of what stands beside their boxes. */
export const draftKeys = () => [
  ...new Set(prefixes.flatMap((prefix) => storedKeys(prefix).map((key) => key.slice(prefix.length)))),
];

/** Those whose words hold a text. It looks only at what is stored: to open each draft would keep all of them in memory. */
export function draftKeysWith(text: string): string[] {
  const stored = JSON.stringify(text).slice(1, -1);
  return draftKeys().filter((key) =>
    [keyPrefix, besidePrefix].some((prefix) => readStored(prefix + key).includes(stored)),
  );
}

/** Removes drafts from this device. Open composers are emptied. */
export const removeDrafts = (sessions: string[]) =>
  removeStored(sessions.flatMap((session) => prefixes.map((prefix) => prefix + session)));

/** When a conversation's unsent draft was last changed. One that was emptied here hides an older one of the server. */
export function draftTime(session: string, serverAt = 0): number | undefined {
  const { text, at } = readDraft(session);
  if (at && at >= serverAt) return text.trim() ? at : undefined;
  return serverAt || undefined;
}
