import * as v from 'valibot';
import { isBridgedSession } from '~/core/model/ids';
import { stripLive } from '~/core/model/messages';
import { readMessages, type ServerMessage } from '~/core/model/messageTypes';
import { serverStatus } from '~/core/net/routing/serverStatus';
import { homeServer, rememberThreadServer, threadServer } from '~/core/net/routing/threadServers';
import { highestFirst, mergeUnique } from '~/lib/data/lists';
import { parseStored } from '~/lib/store';
import { onceAfter } from '~/lib/time';
import { deleteCacheEntry, readCacheEntry, readCacheKeys, writeCacheEntry } from './db';

const mostMessages = 60;
const mostThreads = 40;
const indexDelayMs = 1_000;
const indexKey = 'threads:index';
const keyPrefix = 'thread:';
const recordKey = (session: string) => keyPrefix + session;

const threadRecord = v.object({
  session: v.string(),
  /** The messages as JSON, compared to skip redundant writes. */
  json: v.string(),
  older: v.boolean(),
  savedAt: v.number(),
});
type ThreadCacheRecord = v.InferOutput<typeof threadRecord>;

const threadIndex = v.record(v.string(), v.object({ used: v.number(), checked: v.number() }));
type ThreadIndex = v.InferOutput<typeof threadIndex>;

/** A thread as this device last saw it. */
export interface CachedThread extends Omit<ThreadCacheRecord, 'json'> {
  messages: ServerMessage[];
}

const records = new Map<string, ThreadCacheRecord>();
let index: ThreadIndex = {};
let indexRead: Promise<void> | undefined;

function loadIndex(): Promise<void> {
  indexRead ??= readCacheEntry(indexKey).then((stored) => {
    if (v.is(threadIndex, stored)) index = { ...stored, ...index };
  });
  return indexRead;
}

function note(session: string, times: Partial<ThreadIndex[string]>): void {
  index = { ...index, [session]: { used: 0, checked: 0, ...index[session], ...times } };
  writeIndexSoon();
}

const writeIndexSoon = onceAfter(indexDelayMs, async () => {
  await loadIndex();
  await writeCacheEntry(indexKey, index);
});

function forget(session: string): Promise<unknown> {
  records.delete(session);
  const { [session]: _, ...rest } = index;
  index = rest;
  writeIndexSoon();
  return deleteCacheEntry(recordKey(session));
}

async function trim(): Promise<void> {
  await loadIndex();
  const byUse = highestFirst(Object.keys(index), (session) => index[session]?.used ?? 0);
  await Promise.all(byUse.slice(mostThreads).map(forget));
}

function threadOf(record: ThreadCacheRecord | undefined): CachedThread | undefined {
  if (!record) return undefined;
  const { json, ...thread } = record;
  const messages = parseStored(json, v.nullable(v.array(v.unknown())), null);
  return messages ? { ...thread, messages: readMessages(messages).map(stripLive) } : undefined;
}

async function readRecord(session: string): Promise<ThreadCacheRecord | undefined> {
  if (!records.has(session)) {
    const stored = await readCacheEntry(recordKey(session));
    // A copy that was written while the database was read is the newer one.
    if (v.is(threadRecord, stored) && !records.has(session)) records.set(session, stored);
  }
  return records.get(session);
}

/** Keeps the newest messages of a thread. */
export async function cacheThread(session: string, messages: ServerMessage[], older: boolean): Promise<void> {
  const now = Date.now();
  // Signing out deletes the threads of one server, also those that no list has shown.
  const server = threadServer(session) ?? homeServer();
  if (server && serverStatus(server) === 'unpaired') return;
  if (server && !isBridgedSession(session)) rememberThreadServer(session, server);
  note(session, { used: now, checked: now });
  const json = JSON.stringify(messages.slice(-mostMessages).map(stripLive));
  if (records.get(session)?.json === json) return;
  const record = { session, json, older: older || messages.length > mostMessages, savedAt: now };
  records.set(session, record);
  await writeCacheEntry(recordKey(session), record);
  await trim();
}

/** The in-memory copy, read synchronously. */
export const cachedThreadNow = (session: string) => threadOf(records.get(session));

/** The copy in memory or in the database. */
export async function loadCachedThread(session: string): Promise<CachedThread | undefined> {
  const thread = threadOf(await readRecord(session));
  if (thread) note(session, { used: Date.now() });
  return thread;
}

/** Forgets the copy of a thread. */
export async function dropCachedThread(session: string): Promise<void> {
  records.delete(session);
  // Load the saved index first, or it would restore the entry later.
  await loadIndex();
  await forget(session);
}

/** The threads that have a copy. */
export async function cachedThreads(): Promise<string[]> {
  const stored = (await readCacheKeys()).filter((key) => key.startsWith(keyPrefix));
  return mergeUnique(
    [...records.keys()],
    stored.map((key) => key.slice(keyPrefix.length)),
  );
}

/** When the last cached message was written, in seconds; 0 without one. */
export const lastCachedAt = async (session: string) => threadOf(await readRecord(session))?.messages.at(-1)?.at ?? 0;

/** When the thread was last compared with its server, in ms; 0 when never. */
export async function lastCheckedAt(session: string): Promise<number> {
  await loadIndex();
  return index[session]?.checked ?? 0;
}

/** Clears the in-memory copies; the database is cleared with the other caches. */
export function forgetCachedThreads(): void {
  records.clear();
  index = {};
}
