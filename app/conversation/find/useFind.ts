import { useRef, useState } from 'react';
import { useAdvancedMode } from '~/core/device/switches';
import { isPhoneSession } from '~/core/model/ids';
import { messageText } from '~/core/model/messages';
import type { ServerMessage } from '~/core/model/messageTypes';
import { addRecentFind } from '~/core/search/recentSearches';
import { fetchSearch } from '~/core/search/search';
import type { MessageHit } from '~/core/search/searchAnswer';
import { useLoad } from '~/lib/async/useLoad';
import { searchFold, searchWords } from '~/lib/text';

const findDebounceMs = 300;
export const findMaxHits = 500;
const findPageSize = 100;
const maxSuggestions = 5;

type FindHit = Pick<MessageHit, 'message' | 'at'>;

interface FindResult {
  /** Oldest first. */
  hits: FindHit[];
  /** The words that the server matched. */
  terms: string[];
  /** The server has more than were fetched. */
  more: boolean;
}

/** Fetches a thread's matching messages page by page, up to `findMaxHits`. */
async function findInThread(session: string, query: string, tools: boolean, signal: AbortSignal) {
  const options = { session, sort: 'oldest', limit: findPageSize, memory: false, tools } as const;
  let page = await fetchSearch(query, options, signal);
  const { terms } = page;
  const found = [...page.messages];
  // Counting pages rather than hits also ends the loop when a server's pages hold nothing of this thread.
  for (let pages = 1; page.next !== undefined && pages * findPageSize < findMaxHits; pages += 1) {
    page = await fetchSearch(query, { ...options, next: page.next }, signal);
    found.push(...page.messages);
  }
  const own = found.filter((hit) => hit.session === session);
  const hits = own.filter(({ message }, index) => own.findIndex((hit) => hit.message === message) === index);
  return { hits, terms, more: page.next !== undefined } satisfies FindResult;
}

/** Searches a chat that no server has, of which only what is loaded can be searched. */
function findLoaded(messages: ServerMessage[], query: string): FindResult {
  const terms = searchWords(query);
  const holdsAll = (message: ServerMessage) => {
    const text = searchFold(messageText(message));
    return terms.every((term) => text.includes(term));
  };
  return { hits: messages.filter(holdsAll).map(({ id, at }) => ({ message: id, at })), terms, more: false };
}

/** The earlier queries that complete the one being typed. */
export function suggestQueries(earlier: string[], query: string): string[] {
  const typed = query.trim().toLowerCase();
  const lower = earlier.map((entry) => entry.toLowerCase());
  const fits = (entry: string, index: number) =>
    lower.indexOf(entry) === index && entry !== typed && entry.includes(typed);
  return earlier.filter((entry, index) => fits(entry.toLowerCase(), index)).slice(0, maxSuggestions);
}

export type OnFindHit = (hit: FindHit, terms: string[]) => void;

/** Searches a thread as the query changes, goes to the newest hit, and steps through the others. */
export function useFind(session: string, loaded: () => ServerMessage[], query: string, onGo: OnFindHit) {
  const tools = useAdvancedMode();
  const [index, setIndex] = useState(-1);
  const recorded = useRef('');

  const search = async (signal: AbortSignal) => {
    const found = isPhoneSession(session)
      ? findLoaded(loaded(), query)
      : await findInThread(session, query, tools, signal);
    const newest = found.hits.at(-1);
    if (newest && !signal.aborted) {
      setIndex(found.hits.length - 1);
      onGo(newest, found.terms);
      addRecentFind(query, recorded.current);
      recorded.current = query;
    }
    return found;
  };
  const {
    data: result,
    error,
    loading,
    reload,
  } = useLoad(query ? [session, query, tools] : null, search, { debounceMs: findDebounceMs });

  const step = (by: 1 | -1) => {
    if (!result?.hits.length) return;
    const next = (index + by + result.hits.length) % result.hits.length;
    const hit = result.hits[next];
    addRecentFind(query);
    setIndex(next);
    if (hit) onGo(hit, result.terms);
  };
  return { result, failed: error !== undefined, retry: reload, loading, index, step };
}
