import { useEffect, useId, useState } from 'react';
import { createStore, useStore } from '~/lib/store';
import { countShowing, dismissTipForever, hasShowingsLeft, useTipsOn } from './tips';

interface WaitingTip {
  id: string;
  urgent: boolean;
}

const waiting = createStore<readonly WaitingTip[]>([]);

/** The one tip that shows. The newest is chosen, since it is about what the user has just done. */
const nextOf = (tips: readonly WaitingTip[]) => (tips.findLast(({ urgent }) => urgent) ?? tips.at(-1))?.id;

const join = (id: string, urgent = false) => waiting.set((tips) => [...tips, { id, urgent }]);
const leave = (id: string) => waiting.set((tips) => tips.filter((tip) => tip.id !== id));

/** For a tip that keeps a record of its own: hides the other tips while it shows; an `urgent` one also newer ones. */
export function useHideOtherTips(shown: boolean, { urgent = false } = {}): void {
  const id = useId();
  useEffect(() => {
    if (!shown) return;
    join(id, urgent);
    return () => leave(id);
  }, [id, shown, urgent]);
}

/**
 * Returns whether a tip shows, and functions to close it and to dismiss it for good. It shows at most `times` times on
 * a device: whenever `when` becomes true, or `occasion` changes while it is. One tip shows at a time, and one that
 * waits behind another does not use up a showing. An `urgent` one does not give way to newer ones.
 */
export function useTip(key: string, times: number, when: boolean, occasion?: unknown, { urgent = false } = {}) {
  const id = useId();
  const due = useTipsOn() && when;
  const isNext = useStore(waiting, (tips) => nextOf(tips) === id);
  const [counted, setCounted] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new occasion shows the tip again
  useEffect(() => {
    if (!due || !hasShowingsLeft(key, times)) return;
    join(id, urgent);
    return () => {
      leave(id);
      setCounted(false);
    };
  }, [id, key, times, due, occasion, urgent]);

  useEffect(() => {
    if (!isNext || counted) return;
    // Deferred, so that a screen that unmounts at once does not use up a showing.
    const timer = setTimeout(() => (countShowing(key, times) ? setCounted(true) : leave(id)));
    return () => clearTimeout(timer);
  }, [id, key, times, isNext, counted]);

  // Closing a tip does not bring up the next one: those wait for their next occasion.
  const hide = () => (nextOf(waiting.get()) === id ? waiting.set([]) : leave(id));
  const never = () => {
    hide();
    dismissTipForever(key);
  };
  return [due && isNext && counted, hide, never] as const;
}
