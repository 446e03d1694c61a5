import * as v from 'valibot';
import { fetchServerDraft, saveServerDraft } from '~/core/api/conversations/drafts';
import { readStored, storedKeys, writeStored } from '~/lib/storage';
import { parseStored, removeStored } from '~/lib/store';
import { joinParagraphs } from '~/lib/text';
import { nowSeconds } from '~/lib/time';

const draft = v.object({
  text: v.fallback(v.string(), ''),
  /** When it was last changed, in seconds; 0 without a draft. An emptied draft keeps its time. */
  at: v.fallback(v.pipe(v.unknown(), v.transform(Number), v.number()), 0),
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
const noteTaken = (session: string, at: number) => pushes.set(session, { at, taken: Promise.resolve(true) });

const noDraft: Draft = { text: '', at: 0 };

export const readDraft = (session: string): Draft => parseStored(readStored(storageKey(session)), draft, noDraft);

export const writeDraft = (session: string, text: string, at = nowSeconds()): void =>
  writeStored(storageKey(session), JSON.stringify({ text: text.trim() ? text : '', at }));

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
    () => true,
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
  if (theirs.at > ours.at) return theirs;
  if (ours.at) {
    pushes.delete(session);
    void pushDraft(session);
  }
  return null;
}

/** Replaces the local draft with the server's. */
export function adoptDraft(session: string, { text, at }: Draft): void {
  writeDraft(session, text, at);
  noteTaken(session, at);
}

/** Empties the draft of a text that was sent, unless the user has typed another one meanwhile. */
export function clearDraftAfterSend(session: string, sent: string): void {
  const text = readDraft(session).text.trim();
  if (text && text !== sent.trim()) return;
  writeDraft(session, '');
  void pushDraft(session);
}

/** Adds words to the end of a stored draft, after a blank line, and pushes it. */
export function appendToDraft(session: string, words: string): void {
  writeDraft(session, joinParagraphs(readDraft(session).text, words));
  void pushDraft(session);
}

/** Calls the listener when another tab changes a draft. Returns an unsubscribe function. */
export function followDraft(session: string, changed: (before: Draft, now: Draft) => void): () => void {
  const parse = (text: string | null) => parseStored(text ?? '', draft, noDraft);
  const follow = ({ key, oldValue, newValue }: StorageEvent) => {
    if (key === storageKey(session)) changed(parse(oldValue), parse(newValue));
  };
  window.addEventListener('storage', follow);
  return () => window.removeEventListener('storage', follow);
}

/** When a conversation's unsent draft was last changed. One that was emptied here hides an older one of the server. */
export function draftTime(session: string, serverAt = 0): number | undefined {
  const { text, at } = readDraft(session);
  if (at && at >= serverAt) return text.trim() ? at : undefined;
  return serverAt || undefined;
}
