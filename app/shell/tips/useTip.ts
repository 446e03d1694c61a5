import { useEffect, useEffectEvent, useId } from 'react';
import { afterVisible } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import { usePartLater } from '~/shell/start/firstContent';
import { Tip } from './Tip';
import { countShowing, dismissTipForever, hasShowingsLeft, useTipsOn } from './tips';
import { join, leave, nextOf, waiting } from './waitingTips';

/** How long a keyboard that may be on its way takes, in ms. */
const keyboardDelay = () => (isTextFieldFocused() && matchMedia('(pointer: coarse)').matches ? 500 : 0);

/** Hides all tips, for a screen that has no place for them. */
export function useHideTips(hidden: boolean): void {
  const id = useId();
  useEffect(() => {
    if (!hidden) return;
    join(id, true);
    return () => leave(id);
  }, [id, hidden]);
}

interface CountedTip {
  when: boolean;
  /** A new one shows the tip again. */
  occasion?: unknown;
  /** It doesn't give way to newer tips. */
  urgent?: boolean;
  /** It closes by itself after this time on screen. */
  shownMs?: number;
  hasShowingsLeft: () => boolean;
  /** Records a showing. A result of `false` means that it couldn't, and closes the tip. */
  count: () => unknown;
}

/** `useTip` for a tip that keeps a record of its own. Returns whether it shows, and a function that closes it. */
export function useCountedTip({ when, occasion, urgent = false, shownMs, ...record }: CountedTip) {
  const id = useId();
  const due = useTipsOn() && when;
  const isNext = useStore(waiting, (tips) => nextOf(tips) === id);
  const isShown = usePartLater(Tip, isNext) && due && isNext;
  const isLeft = useEffectEvent(record.hasShowingsLeft);
  const count = useEffectEvent(record.count);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new occasion shows the tip again
  useEffect(() => {
    if (!due || !isLeft()) return;
    const timer = setTimeout(() => join(id, urgent), keyboardDelay());
    return () => {
      clearTimeout(timer);
      leave(id);
    };
  }, [id, due, occasion, urgent]);

  useEffect(() => {
    // One that has found no room has gone by now.
    const isThere = isShown && nextOf(waiting.get()) === id;
    if (isThere && count() === false) leave(id);
  }, [id, isShown]);

  useEffect(() => (isShown && shownMs ? afterVisible(shownMs, () => leave(id)) : undefined), [id, isShown, shownMs]);

  const hide = () => {
    // Closing a tip does not bring up the next one: those wait for their next occasion.
    if (nextOf(waiting.get()) === id) waiting.set([]);
    else leave(id);
  };
  return [isShown, hide] as const;
}

/**
 * Returns whether a tip shows, and functions to close it and to dismiss it for good. It shows at most `times` times on
 * a device: whenever `when` becomes true, or `occasion` changes while it is. One tip shows at a time. One for which the
 * page has no room waits for its next occasion, and does not use up a showing.
 */
export function useTip(key: string, times: number, when: boolean, occasion?: unknown, { urgent = false } = {}) {
  const [shown, hide] = useCountedTip({
    when,
    occasion: `${key} ${String(occasion)}`,
    urgent,
    hasShowingsLeft: () => hasShowingsLeft(key, times),
    count: () => countShowing(key, times),
  });
  const never = () => {
    hide();
    dismissTipForever(key);
  };
  return [shown, hide, never] as const;
}
