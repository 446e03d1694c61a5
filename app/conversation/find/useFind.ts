import { useRef, useState } from 'react';
import { useAdvancedMode } from '~/core/device/switches';
import { addRecentFind } from '~/core/search/recentSearches';
import { useLoad } from '~/lib/async/useLoad';
import { type FindHit, findDebounceMs, findInThread } from './findInThread';

export type OnFindHit = (hit: FindHit, terms: string[]) => void;

/** Searches a thread as the query changes, goes to the newest hit, and steps through the others. */
export function useFind(session: string, query: string, onGo: OnFindHit) {
  const tools = useAdvancedMode();
  const [index, setIndex] = useState(-1);
  const recorded = useRef('');

  const search = async (signal: AbortSignal) => {
    const found = await findInThread(session, query, tools, signal);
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
