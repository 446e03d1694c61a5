import { useEffect, useEffectEvent } from 'react';
import { onPageVisibility } from './visibility';

/** Calls back whenever the page becomes visible again, as when the user returns from another app. */
export function useOnReturn(listener: () => void): void {
  const returned = useEffectEvent(listener);
  useEffect(() => onPageVisibility((visible) => visible && returned()), []);
}
