import * as v from 'valibot';
import { isSameServer } from '~/core/net/routing/byServer';
import { serverOf } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/servers/serverBase';
import { validEntries } from '~/lib/data/fields';
import { own } from '~/lib/data/records';
import { storedStore } from '~/lib/store';
import { clip, collapseSpaces } from '~/lib/text';

const keptRefs = 200;
const longestTitle = 80;

/** The sessions that "@[title]" has stood for, by title, the newest last. */
const refs = storedStore('mivora.chat.refs', validEntries(v.string()), {});

const cleanTitle = (title: string) => clip(collapseSpaces(title.replace(/[[\]]/g, '')), longestTitle) || 'Untitled';

/**
 * Returns the token that refers to another conversation in a message, and remembers what it stands for. A second conversation
 * of the same title gets a number, as an unsent message may still refer to the first.
 */
export function refTo(title: string, session: string): string {
  const wanted = cleanTitle(title);
  let name = wanted;
  for (let count = 2; (own(refs.get(), name) ?? session) !== session; count += 1) name = `${wanted} (${count})`;
  const others = Object.entries(refs.get()).filter(([known]) => known !== name);
  refs.set(Object.fromEntries([...others, [name, session]].slice(-keptRefs)));
  return `@[${name}]`;
}

/** Forgets the titles of some conversations. */
export const forgetRefs = (goes: (session: string) => boolean) =>
  refs.set((known) => Object.fromEntries(Object.entries(known).filter(([, session]) => !goes(session))));

const token = /@\[([^[\]\r\n]{1,200})\]/g;

/** Whether a server has a conversation, and so knows what a reference to it means. Null stands for the current one. */
export const isOnServer = (session: string, server: string | null) =>
  isSameServer(serverOf(session), server ?? currentServerBase());

/**
 * The conversations that a text refers to, by title; nothing when it refers to none. With a server, only those that it
 * has.
 */
export function refsInText(text: string, server?: string): Record<string, string> | undefined {
  const known = new Map(Object.entries(refs.get()));
  const titles = [...text.matchAll(token)].map(([, title = '']) => title.trim());
  const found = titles.flatMap((title) => {
    const session = known.get(title);
    return session && (server === undefined || isOnServer(session, server)) ? [[title, session] as const] : [];
  });
  return found.length ? Object.fromEntries(found) : undefined;
}

/** A text in which the conversations of other servers are only named. */
export function withoutForeignRefs(text: string, server: string): string {
  const [all, own] = [refsInText(text), refsInText(text, server)];
  const isForeign = (title: string) => Object.hasOwn(all ?? {}, title) && !Object.hasOwn(own ?? {}, title);
  return text.replace(token, (reference, title: string) => (isForeign(title.trim()) ? title.trim() : reference));
}

const refNote = /(?<!\s)\s*@\[([^[\]\r\n]*)\] is conversation ([\w-]+) \([^)\r\n]{0,1000}\)/g;

/** Splits off the notes that a server appends to a text for each conversation that it refers to, by title. */
export function splitRefNotes(written: string): { text: string; refs?: Record<string, string> } {
  const notes = [...written.matchAll(refNote)].map(([, title = '', session = '']) => [title.trim(), session] as const);
  return notes.length ? { text: written.replace(refNote, ''), refs: Object.fromEntries(notes) } : { text: written };
}
