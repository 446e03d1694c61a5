import { useEffect, useState } from 'react';
import { countShowing, dismissTipForever, useTipsOn } from './tips';

/**
 * Returns whether a tip shows, and functions to close it and to dismiss it for good. It shows at most `times` times on
 * a device: whenever `when` becomes true, or `occasion` changes while it is.
 */
export function useTip(key: string, times: number, when: boolean, occasion?: unknown) {
  const due = useTipsOn() && when;
  const [shown, setShown] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new occasion shows the tip again
  useEffect(() => {
    if (!due) return;
    // Deferred, so that a screen that unmounts at once does not use up a showing.
    const timer = setTimeout(() => setShown(countShowing(key, times)));
    return () => {
      clearTimeout(timer);
      setShown(false);
    };
  }, [key, times, due, occasion]);

  const hide = () => setShown(false);
  const never = () => {
    hide();
    dismissTipForever(key);
  };
  return [due && shown, hide, never] as const;
}
