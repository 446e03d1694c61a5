import { useLayoutEffect, useRef } from 'react';

const tapGuardMs = 800;

/**
 * Returns a function that runs an action, unless `face` has only just changed or appeared: that tap was aimed at what
 * stood there before.
 */
export function useTapGuard(face?: string | boolean): (action: () => unknown) => void {
  const changedAt = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: notes when `face` changes
  useLayoutEffect(() => {
    changedAt.current = Date.now();
  }, [face]);
  return (action) => {
    if (Date.now() - changedAt.current >= tapGuardMs) action();
  };
}
