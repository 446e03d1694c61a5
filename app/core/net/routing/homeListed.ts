import * as v from 'valibot';
import { currentServerBase } from '~/core/pairing/serverBase';
import { validItems } from '~/lib/data/schema';
import { readStored, writeStored } from '~/lib/storage';
import { parseStored } from '~/lib/store';

const key = 'mivora.chat.homeListed';
const keptSessions = 2_000;

let written = readStored(key);
const schema = v.object({ base: v.string(), sessions: validItems(v.string()) });
const stored = parseStored(written, schema, { base: '', sessions: [] });
/** Used until this page has fetched its first list. */
const restored = 'restored';

/** The sessions in the current server's own lists, by kind of list. These belong to it, regardless of other records. */
let { base } = stored;
const lists = new Map([[restored, new Set(stored.sessions)]]);

/** Records one of the current server's own lists. */
export function noteHomeListed(list: string, sessions: string[]): void {
  if (base !== currentServerBase()) lists.clear();
  base = currentServerBase();
  lists.delete(restored);
  lists.set(list, new Set(sessions));
  const all = new Set([...lists.values()].flatMap((listed) => [...listed]));
  const text = JSON.stringify({ base, sessions: [...all].slice(-keptSessions) });
  if (text !== written) writeStored(key, text);
  written = text;
}

export const isHomeListed = (session: string) =>
  base === currentServerBase() && [...lists.values()].some((listed) => listed.has(session));

/** The thread has left the current server since its lists were read. */
export const forgetHomeListed = (session: string) => lists.forEach((listed) => void listed.delete(session));
