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
/** Stands in until the first list of this page has come. */
const restored = 'restored';

/** What the current server's own lists show, by kind of list: those threads are its own, whatever else was recorded. */
let { base } = stored;
const lists = new Map([[restored, new Set(stored.sessions)]]);

/** Takes over one of the current server's own lists. */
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
