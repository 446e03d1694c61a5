import * as v from 'valibot';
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

const besideBox = v.object({
  id: v.string(),
  text,
  /** What was begun for them, such as an upload, has this purpose. */
  purpose: text,
  replyTo: maybe(replyTarget),
  /** Whom and what they are for, if they were to begin a new chat. */
  choices: maybe(newChatChoices),
  unsent: maybe(validItems(v.string())),
  /** They are the server's draft, of this time. */
  serverAt: maybe(v.number()),
});
/** Words that stand beside a box, because something else is written there, until the user takes them up or drops them. */
export type BesideBox = v.InferOutput<typeof besideBox>;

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
  /** A message that failed here. The user's other devices are offered it as the draft while the box is empty. */
  offered: maybe(v.string()),
  /** Tells these words from those that had the box before. */
  purpose: maybe(v.string()),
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

const besidePrefix = 'mivora.chat.beside.';
const besideStores = new Map<string, Store<BesideBox[]>>();
const noWords: BesideBox[] = [];

/** What stands beside a box. It has a key of its own, which no tab of an earlier version rewrites. */
export function besideStore(session: string): Store<BesideBox[]> {
  const known = besideStores.get(session);
  if (known) return known;
  const store = storedStore(besidePrefix + session, validItems(besideBox), noWords);
  besideStores.set(session, store);
  return store;
}

/** Whom and what a box is for. Only that of a new chat leaves the choice. */
export const boxChoices = (session: string) =>
  session === newChatDraftKey ? choicesFor(readDraft(session)) : undefined;

/** So little that quick typing doesn't date a draft ahead of what another device writes next. */
export const shortestStep = 0.001;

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

export const hasDraft = (session: string): boolean => readDraft(session).text.trim() !== '';

/** The keys of all drafts on this device, and of what stands beside their boxes. */
export const draftKeys = () => [
  ...new Set([keyPrefix, besidePrefix].flatMap((prefix) => storedKeys(prefix).map((key) => key.slice(prefix.length)))),
];

/** Removes drafts from this device. Open composers are emptied. */
export const removeDrafts = (sessions: string[]) =>
  removeStored(sessions.flatMap((session) => [storageKey(session), besidePrefix + session]));

/** When a conversation's unsent draft was last changed. One that was emptied here hides an older one of the server. */
export function draftTime(session: string, serverAt = 0): number | undefined {
  const { text, at } = readDraft(session);
  if (at && at >= serverAt) return text.trim() ? at : undefined;
  return serverAt || undefined;
}
