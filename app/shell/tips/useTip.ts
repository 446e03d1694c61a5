import { useEffect, useId, useState } from 'react';
import { createStore, useStore } from '~/lib/store';
import { countShowing, dismissTipForever, hasShowingsLeft, useTipsOn } from './tips';

/** The tips that want to show. Only the last one does: it is about what the user has just done. */
const waiting = createStore<readonly string[]>([]);

const join = (id: string) => waiting.set((ids) => [...ids, id]);
const leave = (id: string) => waiting.set((ids) => ids.filter((other) => other !== id));

/** For a tip that keeps a record of its own: hides the other tips while it shows. */
export function useHideOtherTips(shown: boolean): void {
  const id = useId();
  useEffect(() => {
    if (!shown) return;
    join(id);
    return () => leave(id);
  }, [id, shown]);
}

/**
 * Returns whether a tip shows, and functions to close it and to dismiss it for good. It shows at most `times` times on
 * a device: whenever `when` becomes true, or `occasion` changes while it is. One tip shows at a time, and one that
 * waits behind another does not use up a showing.
 */
export function useTip(key: string, times: number, when: boolean, occasion?: unknown) {
  const id = useId();
  const due = useTipsOn() && when;
  const isNext = useStore(waiting, (ids) => ids.at(-1) === id);
  const [counted, setCounted] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new occasion shows the tip again
  useEffect(() => {
    if (!due || !hasShowingsLeft(key, times)) return;
    join(id);
    return () => {
      leave(id);
      setCounted(false);
    };
  }, [id, key, times, due, occasion]);

  useEffect(() => {
    if (!isNext || counted) return;
    // Deferred, so that a screen that unmounts at once does not use up a showing.
    const timer = setTimeout(() => (countShowing(key, times) ? setCounted(true) : leave(id)));
    return () => clearTimeout(timer);
  }, [id, key, times, isNext, counted]);

  // Closing a tip does not bring up the next one: those wait for their next occasion.
  const hide = () => (waiting.get().at(-1) === id ? waiting.set([]) : leave(id));
  const never = () => {
    hide();
    dismissTipForever(key);
  };
  return [due && isNext && counted, hide, never] as const;
}
