import { useEffect } from 'react';
import { type PathEntry, resolvePaths } from '~/core/api/conversations/paths';
import { statusOf } from '~/core/net/apiError';
import { requestServer } from '~/core/net/routing/route';
import { currentServerBase } from '~/core/pairing/serverBase';
import { createStore, useStore } from '~/lib/store';

const gatherMs = 30;
const wordsPerRequest = 64;
const mostEntries = 2_000;
const missKeptMs = 120_000;

interface Answer {
  /** Null for a word that is no file. */
  r: PathEntry | null;
  at: number;
}

/** What the servers said of the words that were asked, the oldest first. */
export const pathLookupCache = new Map<string, Answer>();
const waiting = new Map<string, Set<string>>();
/** The servers that have no such lookup. */
const withoutLookup = new Set<string>();
const answers = createStore(0);
let scheduled = false;

const keyOf = (session: string, word: string) => `${session}\n${word}`;
const serverOf = (session: string) => requestServer('/session/paths', { session }) ?? currentServerBase();
const canLookUp = (session: string) => session !== '' && !withoutLookup.has(serverOf(session));

async function ask(session: string, words: string[]): Promise<void> {
  const server = serverOf(session);
  let found: Record<string, PathEntry> = {};
  try {
    found = await resolvePaths(session, words);
  } catch (error) {
    if (statusOf(error) === 404) withoutLookup.add(server);
  }
  for (const word of words) pathLookupCache.set(keyOf(session, word), { r: found[word] ?? null, at: Date.now() });
}

function isKnown(session: string, word: string): boolean {
  const known = pathLookupCache.get(keyOf(session, word));
  return known !== undefined && (known.r !== null || Date.now() - known.at < missKeptMs);
}

/** Sends what waits, one request after another. Words that come meanwhile wait for the next time. */
async function flushPathLookups(): Promise<void> {
  const taken = [...waiting];
  waiting.clear();
  for (const [session, queued] of taken) {
    const words = [...queued].filter((word) => !isKnown(session, word));
    while (words.length && canLookUp(session)) await ask(session, words.splice(0, wordsPerRequest));
  }
  for (const key of [...pathLookupCache.keys()].slice(0, -mostEntries)) pathLookupCache.delete(key);
  answers.set((count) => count + 1);
  scheduled = false;
  if (waiting.size) schedule();
}

function schedule(): void {
  if (!scheduled) setTimeout(flushPathLookups, gatherMs);
  scheduled = true;
}

/** Asks what a word is, together with the other words of the same moment; nothing when that is known. */
export function queuePathLookup(session: string, word: string): void {
  if (isKnown(session, word) || !canLookUp(session)) return;
  const words = waiting.get(session) ?? new Set();
  waiting.set(session, words.add(word));
  schedule();
}

/** The file that a word names: null when it names none, nothing as long as nobody has said. */
export function usePathLookup(session: string, word: string): PathEntry | null | undefined {
  useEffect(() => queuePathLookup(session, word), [session, word]);
  return useStore(answers, () => pathLookupCache.get(keyOf(session, word))?.r);
}

/** Whether the server of a conversation can be asked at all. */
export const useCanLookUp = (session: string) => useStore(answers, () => canLookUp(session));
