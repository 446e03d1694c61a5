import { type RefObject, useEffect, useId, useState } from 'react';
import { useInSight } from '~/lib/dom/useInSight';
import { createStore, useStore } from '~/lib/store';

/** The ids of threads and of sign-in requests in one list of the open page. */
interface Listed {
  id: string;
  all: readonly string[];
  /** Those where the user is. */
  near: readonly string[];
}

const listed = createStore<readonly Listed[]>([]);

interface ListedOptions {
  /** It has the list in it, if that can be scrolled out of sight. */
  box?: RefObject<Element | null>;
  /** Those of a long list that are near the view. */
  near?: string[];
}

/**
 * Call it where a page lists what may wait for the user, also while nothing does. No notice repeats what shows there.
 */
export function useListed(ids: string[], { box, near = ids }: ListedOptions = {}): void {
  const all = ids.join('\n');
  const shown = useInSight(box) ? near.join('\n') : '';
  const id = useId();
  useEffect(() => {
    const own = { id, all: all.split('\n'), near: shown.split('\n') };
    listed.set((lists) => [...lists.filter((list) => list.id !== id), own]);
  }, [id, all, shown]);
  useEffect(() => () => listed.set((lists) => lists.filter((list) => list.id !== id)), [id]);
}

/** A page that lists such things may hear of them a little later. */
const graceMs = 6_000;
const none: readonly string[] = [];

/**
 * Those that the open page doesn't show by itself. What a list has shown once doesn't count again when the user scrolls on,
 * but does when it is no longer in that list.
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
  const all = new Set(lists.flatMap((list) => list.all));
  const near = new Set(lists.flatMap((list) => list.near));
  const isKnown = (item: T) => all.has(idOf(item)) && (near.has(idOf(item)) || met.includes(keyOf(item)));
  const known = items.filter(isKnown).map(keyOf);
  if (known.join('\n') !== met.join('\n')) setMet(known);
  return items.filter((item) => !known.includes(keyOf(item)) && (!lists.length || late.includes(keyOf(item))));
}
