import { useEffect, useState } from 'react';
import { createStore, useStore } from '~/lib/store';

/** What the lists of the open page show, without their folded groups: the ids of threads and of sign-in requests. */
const listed = createStore<readonly (readonly string[])[]>([]);

/** Call it where a page lists what may wait for the user, also while nothing does. No notice repeats what shows there. */
export function useListed(ids: string[]): void {
  const all = ids.join('\n');
  useEffect(() => {
    const own = all.split('\n');
    listed.set((lists) => [...lists, own]);
    return () => listed.set((lists) => lists.filter((list) => list !== own));
  }, [all]);
}

/** The same for a list that may be folded away. */
export function Listed({ ids }: { ids: string[] }): null {
  useListed(ids);
  return null;
}

/** A page that lists such things may hear of them a little later. */
const graceMs = 6_000;

/** Those that the open page doesn't show by itself. */
export function useUnlisted<T>(items: T[], idOf: (item: T) => string): T[] {
  const lists = useStore(listed);
  const [late, setLate] = useState<readonly string[]>([]);
  const ids = items.map(idOf).join('\n');
  useEffect(() => {
    const timer = setTimeout(() => setLate(ids.split('\n')), graceMs);
    return () => clearTimeout(timer);
  }, [ids]);
  const shown = new Set(lists.flat());
  return items.filter((item) => !shown.has(idOf(item)) && (!lists.length || late.includes(idOf(item))));
}
