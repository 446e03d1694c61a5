import { useState } from 'react';
import { mergeUnique } from '~/lib/data/lists';
import { afterVisible, failureMs } from '~/lib/dom/visibility';

/**
 * Shows each entry of a list where it first appeared, so that none slides under the finger. New ones go to the end. Those
 * of `ended` show also when the list has them no more.
 */
export function usePlaces<T>(listed: readonly T[], keyOf: (entry: T) => string, ended: readonly T[] = []) {
  const [places, setPlaces] = useState<readonly string[]>([]);
  const [kept, setKept] = useState<readonly { entry: T }[]>([]);
  const all = [...kept.map(({ entry }) => entry), ...ended, ...listed];
  const entries = new Map(all.map((entry) => [keyOf(entry), entry]));
  const order = mergeUnique(places, entries.keys()).filter((key) => entries.has(key));
  if (order.join('\n') !== places.join('\n')) setPlaces(order);

  return {
    shown: order.map((key) => entries.get(key) as T),
    /**
     * Runs the user's answer to an entry, which stays until what came of it could be read, whatever the list says. Not if
     * `isTold` by one of `ended`.
     */
    async keepDuring<R>(entry: T, answer: () => Promise<R>, isTold = (_result: R) => false): Promise<R> {
      const place = { entry };
      const drop = () => setKept((all) => all.filter((other) => other !== place));
      setKept((all) => [...all, place]);
      let told = false;
      try {
        const result = await answer();
        told = isTold(result);
        return result;
      } finally {
        if (told) drop();
        else afterVisible(failureMs, drop);
      }
    },
  };
}
