import { useEffect, useState } from 'react';
import { afterVisible } from '~/lib/dom/visibility';

/** State that resets itself after it was on screen for some time, for "Copied" or a confirmation prompt. */
export function useTimedState<T>(ms: number): [T | undefined, (value?: T) => void] {
  const [held, hold] = useState<{ value: T }>();
  useEffect(() => {
    if (!held) return;
    return afterVisible(ms, () => hold(undefined));
  }, [held, ms]);
  return [held?.value, (value) => hold(value === undefined ? undefined : { value })];
}
