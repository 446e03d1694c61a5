import { useEffect } from 'react';
import { createStore, useStore } from '~/lib/store';

/** The threads that the open page lists. */
const listed = createStore<readonly string[]>([]);

/** Call it where a page lists threads. Only what people write there raises a notice, too. */
export function useListed(sessions: readonly string[]): void {
  useEffect(() => {
    listed.set(sessions);
    return () => listed.set([]);
  }, [sessions]);
}

export const useListedThreads = () => useStore(listed);
