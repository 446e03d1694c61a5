import { useEffect, useState } from 'react';

/** State that resets itself some time after it was last set, for "Copied" or a confirmation prompt. */
export function useTimedState<T>(ms: number): [T | undefined, (value?: T) => void] {
  const [held, hold] = useState<{ value: T }>();
  useEffect(() => {
    if (!held) return;
    const timer = setTimeout(() => hold(undefined), ms);
    return () => clearTimeout(timer);
  }, [held, ms]);
  return [held?.value, (value) => hold(value === undefined ? undefined : { value })];
}
