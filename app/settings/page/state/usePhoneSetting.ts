import { useEffect, useEffectEvent } from 'react';
import { type Setting, useSetting } from './useSetting';

export interface PhoneSetting<T> {
  /** Undefined in a browser, and until the phone has answered. */
  value: T | undefined;
  /** Shows `shown` at once, then the status that `send` answers, which is null when the call failed. */
  change: (shown: T, send: () => Promise<T | null>) => void;
  load: Setting<T>['load'];
}

/** After a failed call, the phone is asked what really holds. If that fails too, the change rolls back. */
async function statusAfter<T>(send: () => Promise<T | null>, read: () => Promise<T | null>): Promise<T> {
  const status = (await send()) ?? (await read());
  if (status === null) throw new Error('The phone did not answer');
  return status;
}

/**
 * The status of one of the phone's plugins. With `onResume` it is read again whenever the app comes back to the
 * foreground, where the user may have granted a permission; `onResume` says what to show then.
 */
export function usePhoneSetting<T>(
  read: () => Promise<T | null>,
  onResume?: (fresh: T, shown: T | undefined) => T,
): PhoneSetting<T> {
  const { value, change, replace, load } = useSetting(read);

  const show = useEffectEvent((fresh: T | null) => {
    if (fresh && onResume) replace(onResume(fresh, value));
  });
  const resumed = useEffectEvent(() => onResume && read().then(show));
  useEffect(() => {
    const listener = () => void resumed();
    document.addEventListener('resume', listener);
    return () => document.removeEventListener('resume', listener);
  }, []);

  return { value, load, change: (shown, send) => change(shown, () => statusAfter(send, read)) };
}
