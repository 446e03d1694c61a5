import { isOtherServerInUse } from '~/core/pairing/pairings';
import { filledText } from '~/lib/data/fields';
import { validEntries } from '~/lib/data/schema';
import { readStored, writeStored } from '~/lib/storage';
import { parseStored } from '~/lib/store';
import { onceAfter } from '~/lib/time';
import { forgetHomeListed, isHomeListed } from './homeListed';

const key = 'mivora.chat.threadServers';
const keptThreads = 2_000;
const writeDelayMs = 300;

/** The other server that holds each thread, by session, newest entries last. */
const servers = new Map(Object.entries(parseStored(readStored(key), validEntries(filledText), {})));

/** A merged list records many threads at once, so writes are batched. */
const writeSoon = onceAfter(writeDelayMs, () => {
  for (const session of [...servers.keys()].slice(0, -keptThreads)) servers.delete(session);
  writeStored(key, servers.size ? JSON.stringify(Object.fromEntries(servers)) : '');
});

/** Records where a thread lives; null is the current server. */
export function rememberThreadServer(session: string, base: string | null): void {
  if ((servers.get(session) ?? null) === base) return;
  servers.delete(session);
  if (base) servers.set(session, base);
  writeSoon();
}

type MoveListener = (session: string) => void;
const listeners = new Set<MoveListener>();

/** Calls the listener when a thread moves to another server. */
export function onThreadServerChange(listener: MoveListener): () => void {
  listeners.add(listener);
  return () => void listeners.delete(listener);
}

/** Records that a thread moved to another server, and notifies listeners. */
export function setThreadServer(session: string, base: string | null): void {
  rememberThreadServer(session, base);
  if (base) forgetHomeListed(session);
  for (const listener of [...listeners]) listener(session);
}

/** The other paired server that holds a thread, null for the current one. */
export function threadServer(session: string): string | null {
  const base = servers.get(session);
  return base && isOtherServerInUse(base) && !isHomeListed(session) ? base : null;
}

/** Records that a thread lives on the server of another one, which no list may have said yet. */
export function rememberSameServer(session: string, other: string): void {
  const base = threadServer(other);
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
