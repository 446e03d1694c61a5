import { useEffect, useState } from 'react';
import { afterVisible } from '~/lib/dom/visibility';

/** State that resets itself after it was on screen for some time, for "Copied" or a confirmation prompt. */
export function useTimedState<T>(ms: number | ((value: T) => number)): [T | undefined, (value?: T) => void] {
  const [held, hold] = useState<{ value: T; ms: number }>();
  useEffect(() => held && afterVisible(held.ms, () => hold(undefined)), [held]);
  const set = (value?: T) =>
    hold(value === undefined ? undefined : { value, ms: typeof ms === 'number' ? ms : ms(value) });
  return [held?.value, set];
}
