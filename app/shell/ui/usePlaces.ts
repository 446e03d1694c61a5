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
  const all = [...ended, ...kept.map(({ entry }) => entry), ...listed];
  const entries = new Map(all.map((entry) => [keyOf(entry), entry]));
  const order = mergeUnique(places, entries.keys()).filter((key) => entries.has(key));
  if (order.join('\n') !== places.join('\n')) setPlaces(order);

  return {
    shown: order.map((key) => entries.get(key) as T),
    /**
     * Runs the user's answer to an entry, which stays until what came of it could be read, whatever the list says. If that
     * is something to close, it stays until `release`.
     */
    async keepDuring<R>(entry: T, answer: () => Promise<R>, closes = (_result: R) => false): Promise<R> {
      const place = { entry };
      setKept((all) => [...all, place]);
      let stays = false;
      try {
        const result = await answer();
        stays = closes(result);
        return result;
      } finally {
        if (!stays) afterVisible(failureMs, () => setKept((all) => all.filter((other) => other !== place)));
      }
    },
    release: (entry: T) => setKept((all) => all.filter((other) => keyOf(other.entry) !== keyOf(entry))),
  };
}
