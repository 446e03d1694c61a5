import { useEffect, useEffectEvent } from 'react';
import type { PhoneEvent } from '~/core/phone/companion/bridges';

/** Calls back whenever the page is told that something changed in the companion. */
export function usePhoneEvent(event: PhoneEvent, listener: () => void): void {
  const heard = useEffectEvent(listener);
  useEffect(() => {
    const hear = () => heard();
    window.addEventListener(event, hear);
    return () => window.removeEventListener(event, hear);
  }, [event]);
}
