import { useEffect, useEffectEvent } from 'react';
import { onPageVisibility } from '~/lib/dom/visibility';
import { askUntilAnswered } from './worthRetry';

/**
 * Reads something again whenever the page shows again, for as long as it takes: a phone that wakes up has no network yet. A
 * failure is told nowhere, since what is on screen stays.
 */
export function useReadOnReturn(read: (signal: AbortSignal) => Promise<unknown>, enabled = true): void {
  const readNow = useEffectEvent(read);
  useEffect(() => {
    if (!enabled) return;
    let stop = () => {};
    const unsubscribe = onPageVisibility((visible) => {
      stop();
      if (visible)
        stop = askUntilAnswered(
          async (signal) => readNow(signal),
          () => {},
        );
    });
    return () => {
      unsubscribe();
      stop();
    };
  }, [enabled]);
}
