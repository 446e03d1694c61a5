import * as v from 'valibot';
import { validItems } from '~/lib/data/fields';
import { readStored, writeStored } from '~/lib/storage';
import { parseStored } from '~/lib/store';

const searchesKey = 'mivora.chat.recentSearches';
const findsKey = 'mivora.chat.recentFinds';
const draftKey = 'mivora.chat.searchDraft';
const maxEntries = 8;

const queries = validItems(
  v.pipe(
    v.string(),
    v.check((query) => query.trim() !== ''),
  ),
);

const read = (key: string) => parseStored(readStored(key), queries, []).slice(0, maxEntries);

function add(key: string, query: string, previous = ''): string[] {
  const entry = query.trim();
  if (!entry) return read(key);
  const now = entry.toLowerCase();
  const before = previous.trim().toLowerCase();
  const isSameWord = now.startsWith(before) || before.startsWith(now);
  const replaced = isSameWord ? [now, before] : [now];
  const next = [entry, ...read(key).filter((old) => !replaced.includes(old.toLowerCase()))].slice(0, maxEntries);
  writeStored(key, JSON.stringify(next));
  return next;
}

/** The search page's last queries, newest first. */
export const readRecentSearches = () => read(searchesKey);
export const addRecentSearch = (query: string) => add(searchesKey, query);
export const clearRecentSearches = () => writeStored(searchesKey, '');

/** The last queries that found something inside a thread, newest first. */
export const readRecentFinds = () => read(findsKey);
/** `previous` is dropped when one of the two begins with the other, so that typing a word leaves one entry. */
export const addRecentFind = (query: string, previous?: string) => add(findsKey, query, previous);
export const clearRecentFinds = () => writeStored(findsKey, '');

/** The search page's query as it was last typed. */
export const readSearchDraft = () => readStored(draftKey);
export const saveSearchDraft = (text: string) => writeStored(draftKey, text.trim() ? text : '');
