import { useSyncExternalStore } from 'react';
import { nowSeconds } from './time';

/** The time in seconds, for what a screen says of ages: it moves on in steps. */
export function useNow(step: number): number {
  const follow = (tick: () => void) => {
    const timer = setInterval(tick, step * 1_000);
    return () => clearInterval(timer);
  };
  const read = () => Math.floor(nowSeconds() / step) * step;
  return useSyncExternalStore(follow, read, read);
}
