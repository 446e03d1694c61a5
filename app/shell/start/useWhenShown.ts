import { useEffect, useEffectEvent } from 'react';
import { onPageVisibility } from '~/lib/dom/visibility';

/** Does something at once and each time the page is shown again; anew when `subject` changes. */
export function useWhenShown(work: () => void, subject = ''): void {
  const workNow = useEffectEvent(work);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new subject is what starts it anew
  useEffect(() => {
    workNow();
    return onPageVisibility((visible) => visible && workNow());
  }, [subject]);
}
