import { useEffect, useEffectEvent } from 'react';
import { onPageVisibility } from '~/lib/dom/visibility';

/** Runs `work` now, each time the page becomes visible, and when `subject` changes. */
export function useWhenVisible(work: () => void, subject = ''): void {
  const workNow = useEffectEvent(work);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again when `subject` changes
  useEffect(() => {
    workNow();
    return onPageVisibility((visible) => visible && workNow());
  }, [subject]);
}
