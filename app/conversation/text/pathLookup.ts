import { useEffect } from 'react';
import { type PathEntry, resolvePaths } from '~/core/api/files/files';
import { statusOf } from '~/core/model/apiError';
import { requestServer } from '~/core/net/routing/route';
import { toError } from '~/lib/async/toError';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { createStore, useStore } from '~/lib/store';
import { steadyNow } from '~/lib/time';

const gatherMs = 30;
const wordsPerRequest = 64;
const mostEntries = 2_000;
const missKeptMs = 120_000;

interface Answer {
  /** Null for a word that is no file. */
  r: PathEntry | null;
  at: number;
}

/** Lookup results by session and word, oldest first. */
export const pathLookupCache = createStore<ReadonlyMap<string, Answer>>(new Map());
const waiting = new Map<string, Set<string>>();
/** The servers that don't have the lookup endpoint. */
const withoutLookup = createStore<ReadonlySet<string>>(new Set());
let scheduled = false;

const keyOf = (session: string, word: string) => `${session}\n${word}`;
const serverOf = (session: string) => requestServer('/session/paths', { session });
const canLookUp = (session: string) => session !== '' && !withoutLookup.get().has(serverOf(session));

async function ask(session: string, words: string[]): Promise<void> {
  const server = serverOf(session);
  let found: Record<string, PathEntry> = {};
  try {
    found = await resolvePaths(session, words);
  } catch (error) {
    if (statusOf(error) === 404) withoutLookup.set((servers) => new Set(servers).add(server));
    else whenWorthRetry(toError(error), () => void ask(session, words));
  }
  const results = words.map((word) => [keyOf(session, word), { r: found[word] ?? null, at: steadyNow() }] as const);
  pathLookupCache.set((known) => new Map([...known, ...results].slice(-mostEntries)));
}

function isKnown(session: string, word: string): boolean {
  const known = pathLookupCache.get().get(keyOf(session, word));
  return known !== undefined && (known.r !== null || steadyNow() - known.at < missKeptMs);
}

/** Sends the queued lookups sequentially. Words queued meanwhile go in the next batch. */
async function flushPathLookups(): Promise<void> {
  const taken = [...waiting];
  waiting.clear();
  for (const [session, queued] of taken) {
    const words = [...queued].filter((word) => !isKnown(session, word));
    while (words.length && canLookUp(session)) await ask(session, words.splice(0, wordsPerRequest));
  }
  scheduled = false;
  if (waiting.size) schedule();
}

function schedule(): void {
  if (!scheduled) setTimeout(flushPathLookups, gatherMs);
  scheduled = true;
}

/** Queues a word for the next batch of lookups, unless its result is cached. */
export function queuePathLookup(session: string, word: string): void {
  if (isKnown(session, word) || !canLookUp(session)) return;
  const words = waiting.get(session) ?? new Set();
  waiting.set(session, words.add(word));
  schedule();
}

/** The file that a word refers to: null if none, undefined while unknown. */
export function usePathLookup(session: string, word: string): PathEntry | null | undefined {
  useEffect(() => queuePathLookup(session, word), [session, word]);
  return useStore(pathLookupCache, (known) => known.get(keyOf(session, word))?.r);
}

/** Whether the server of a conversation can be asked at all. */
export const useCanLookUp = (session: string) => useStore(withoutLookup, () => canLookUp(session));
