import { type RefObject, useEffect, useState } from 'react';
import { mergeUnique } from '~/lib/data/lists';
import { useInSight } from '~/lib/dom/useInSight';
import { createStore, useStore } from '~/lib/store';

/** What the lists of the open page show where the user is: the ids of threads and of sign-in requests. */
const listed = createStore<readonly (readonly string[])[]>([]);

/**
 * Call it where a page lists what may wait for the user, also while nothing does. No notice repeats what shows there. `box`
 * has the list in it, if that can be scrolled out of sight.
 */
export function useListed(ids: string[], box?: RefObject<Element | null>): void {
  const all = useInSight(box) ? ids.join('\n') : '';
  useEffect(() => {
    const own = all.split('\n');
    listed.set((lists) => [...lists, own]);
    return () => listed.set((lists) => lists.filter((list) => list !== own));
  }, [all]);
}

/** A page that lists such things may hear of them a little later. */
const graceMs = 6_000;
const none: readonly string[] = [];

/**
 * Those that the open page doesn't show by itself. What it has shown once doesn't count again when the user scrolls on.
 * `idOf` names an item as the lists do, `keyOf` the item itself.
 */
export function useUnlisted<T>(items: T[], idOf: (item: T) => string, keyOf = idOf): T[] {
  const lists = useStore(listed);
  const [late, setLate] = useState(none);
  const [met, setMet] = useState(none);
  const keys = items.map(keyOf).join('\n');
  useEffect(() => {
    const timer = setTimeout(() => setLate(keys.split('\n')), graceMs);
    return () => clearTimeout(timer);
  }, [keys]);
  const ids = new Set(lists.flat());
  const shown = items.filter((item) => ids.has(idOf(item))).map(keyOf);
  const known = lists.length ? mergeUnique(met, shown) : none;
  if (known.length !== met.length) setMet(known);
  return items.filter((item) => !known.includes(keyOf(item)) && (!lists.length || late.includes(keyOf(item))));
}
