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
  /** The time of the last change that the server has. */
  serverAt: maybe(v.number()),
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
  /** Whether the server has it. */
  taken: Promise<boolean>;
}

/** The last draft that each server was given, or gave, by session. */
const pushes = new Map<string, Push>();

function noteTaken(session: string, at: number): void {
  pushes.set(session, { at, taken: Promise.resolve(true) });
  draftStore(session).set((draft) => (draft.at === at ? { ...draft, serverAt: at } : draft));
}

const noDraft: Draft = { text: '', at: 0 };

const stores = new Map<string, Store<Draft>>();

/** Stores the words of a new chat together with whom and what they are for. An empty box has that only in its tab. */
const withChoices = (store: Store<Draft>): Store<Draft> => ({
  ...store,
  set: (change) =>
    store.set((now) => {
      const next = isUpdate(change) ? change(now) : change;
      if (next === now) return now;
      const choices = next.choices === now.choices ? choicesFor(now) : next.choices;
      if (next.text.trim()) return { ...next, choices, page: pageId() };
      if (choices) tabChoices.set((own) => own && { text: '', choices });
      return { ...next, choices: undefined, page: undefined };
    }),
});

function createDraftStore(session: string): Store<Draft> {
  const store = storedStore(storageKey(session), draft, noDraft);
  return session === newChatDraftKey ? withChoices(store) : store;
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
  const { text, at } = readDraft(session);
  const last = pushes.get(session);
  if (!at) return true;
  if (at === last?.at) return last.taken;
  const push = saveServerDraft(session, text, at, { keepalive });
  const taken = push.then(
    () => {
      if (pushes.get(session)?.at === at) noteTaken(session, at);
      return true;
    },
    () => {
      if (pushes.get(session)?.at === at) pushes.delete(session);
      return false;
    },
  );
  pushes.set(session, { at, taken });
  return taken;
}

/** Returns the server's draft if it differs and is newer; an older one is overwritten. */
export async function pullDraft(session: string, signal?: AbortSignal): Promise<Draft | null> {
  if (staysHere(session)) return null;
  const theirs = await fetchServerDraft(session, signal).catch(() => null);
  if (!theirs) return null;
  // Read after the request: the user may have typed meanwhile.
  const ours = readDraft(session);
  if (theirs.text === ours.text) {
    if (ours.at) noteTaken(session, ours.at);
    return null;
  }
  // Another device may have emptied it, but not of words that the server never had.
  const isKept = ours.text.trim() !== '' && ours.serverAt !== ours.at && !theirs.text.trim();
  if (theirs.at > ours.at && !isKept) return theirs;
  if (isKept) keepDraftOver(session, theirs);
  if (ours.at) {
    pushes.delete(session);
    void pushDraft(session);
  }
  return null;
}

/** Replaces the local draft with the server's. */
export function adoptDraft(session: string, { text, at }: Draft): void {
  draftStore(session).set(({ edit, laterEdits, unsent }) => withHeldPhrases({ text, at, edit, laterEdits, unsent }));
  noteTaken(session, at);
}

/** Makes the local draft newer than the server's: it was typed while that was being read. */
export const keepDraftOver = (session: string, { at }: Draft) =>
  draftStore(session).set((ours) => ({ ...ours, at: Math.max(ours.at, at + shortestStep) }));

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
