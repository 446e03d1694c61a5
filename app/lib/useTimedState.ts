import { useEffect, useState } from 'react';

/** A state that goes by itself, so long after it was last set: "Copied", a key that asks whether you are sure. */
export function useTimedState<T>(ms: number): [T | undefined, (value?: T) => void] {
  const [held, hold] = useState<{ value: T }>();
  useEffect(() => {
    if (!held) return;
    const timer = setTimeout(() => hold(undefined), ms);
    return () => clearTimeout(timer);
  }, [held, ms]);
  return [held?.value, (value) => hold(value === undefined ? undefined : { value })];
}
