import { useEffect, useState } from 'react';
import { countShowing, putTipAway, useTipsOn } from './tips';

/**
 * Whether a tip shows now, how to close it, and how to put it away for good. It shows at most so many times on a device:
 * each time that `when` becomes true, or that `occasion` changes while it is.
 */
export function useTip(key: string, times: number, when: boolean, occasion?: unknown) {
  const due = useTipsOn() && when;
  const [shown, setShown] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: another occasion is another showing
  useEffect(() => {
    if (!due) return;
    // A moment later, so that a screen that comes and goes at once has shown nothing.
    const timer = setTimeout(() => setShown(countShowing(key, times)));
    return () => {
      clearTimeout(timer);
      setShown(false);
    };
  }, [key, times, due, occasion]);

  const hide = () => setShown(false);
  const never = () => {
    hide();
    putTipAway(key);
  };
  return [due && shown, hide, never] as const;
}
