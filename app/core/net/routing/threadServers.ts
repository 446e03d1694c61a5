import * as v from 'valibot';
import { isBridgedSession } from '~/core/model/ids';
import { isKnownServer, serversInUse } from '~/core/servers/pairings';
import { currentServerBase, withoutSlash } from '~/core/servers/serverBase';
import { text } from '~/lib/data/fields';
import { readStored, writeStored } from '~/lib/storage';
import { createEvent, parseStored } from '~/lib/store';

const key = 'mivora.chat.threadServers';
/** So many that no server pushes out the threads of another. */
const keptThreads = 10_000;

/** One schema for all entries, since each start checks them. A broken one becomes empty, and is left out. */
const stored = parseStored(readStored(key), v.record(v.string(), text), {});
/** The server that holds each thread, by session, newest entries last. */
const servers = new Map(Object.entries(stored).filter(([, base]) => base));

/** Emits once for each burst of changes. */
const changes = createEvent();
let isWriting = false;

/** A list records many threads at once, which make one write. It is done before the list shows. */
function writeSoon(): void {
  if (!isWriting) queueMicrotask(write);
  isWriting = true;
}

function write(): void {
  isWriting = false;
  const paired = new Set([...new Set(servers.values())].filter((base) => isKnownServer(base)));
  const kept = [...servers].filter(([, base]) => paired.has(base)).slice(-keptThreads);
  writeStored(key, kept.length ? JSON.stringify(Object.fromEntries(kept)) : '');
  changes.emit();
}

/** The current server, as the threads that it holds name it. */
export const homeServer = () => serversInUse().find(({ current }) => current)?.base;

function record(session: string, base: string): void {
  servers.delete(session);
  servers.set(session, base);
  writeSoon();
}

/**
 * Returns a lookup for many threads: the server in use, also the current one, that is known to hold each. Nobody holds
 * the phone's own chats, of which every server may have a copy.
 */
export function threadHolders(): (session: string) => string | undefined {
  const inUse = new Set(serversInUse().map(({ base }) => base));
  return (session) => {
    const base = servers.get(session);
    return base !== undefined && inUse.has(base) && !isBridgedSession(session) ? base : undefined;
  };
}

/**
 * Records where a thread was found. One that a paired server is known to hold stays there: no other server can take
 * it over by naming it.
 */
export function rememberThreadServer(session: string, base: string): void {
  const holder = servers.get(session);
  if (!holder || (holder !== withoutSlash(base) && !isKnownServer(holder))) record(session, withoutSlash(base));
}

/** Whether a server says that it has no such thread. In the place of one that is gone, a proxy answers with a web page. */
export const lacksThread = ({ status, headers }: Response) =>
  status === 404 && !headers.get('Content-Type')?.includes('text/html');

/** Calls the listener when the thread moves to another server. Returns an unsubscribe function. */
export function onThreadServerChange(session: string, onMove: () => void): () => void {
  let last = serverOf(session);
  return changes.on(() => {
    const before = last;
    last = serverOf(session);
    if (last !== before) onMove();
  });
}

/** Records that a thread has moved to a server. */
export function setThreadServer(session: string, base: string): void {
  if (servers.get(session) !== withoutSlash(base)) record(session, withoutSlash(base));
}

/**
 * The other server that holds a thread, null for the current one. It may no longer be paired: then requests to it fail,
 * and the user's words don't go to a server that they are not for.
 */
export function threadServer(session: string): string | null {
  const base = servers.get(session);
  const home = homeServer();
  return base && home && base !== home && !isBridgedSession(session) ? base : null;
}

/** The address of the server that holds a thread. */
export const serverOf = (session: string): string => threadServer(session) ?? currentServerBase();

/** Records that a thread lives on the server of another one, which no list may have said yet. */
export function rememberSameServer(session: string, other: string): void {
  const base = servers.get(other);
  if (session && base) rememberThreadServer(session, base);
}

/** Updates the threads of a server that has moved. */
export function moveThreadServers(oldBase: string, newBase: string): void {
  for (const [session, base] of servers) {
    if (base !== oldBase) continue;
    servers.set(session, newBase);
    writeSoon();
  }
}
