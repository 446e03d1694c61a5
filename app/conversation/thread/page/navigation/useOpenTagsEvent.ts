import { useEffect, useEffectEvent } from 'react';

/** Calls `open` when the tags key in the full-screen corner is pressed. */
export function useOpenTagsEvent(enabled: boolean, open: () => void): void {
  const onEvent = useEffectEvent(open);
  useEffect(() => {
    if (!enabled) return;
    const listener = () => onEvent();
    window.addEventListener('mivora:open-tags', listener);
    return () => window.removeEventListener('mivora:open-tags', listener);
  }, [enabled]);
}
