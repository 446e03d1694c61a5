import { useEffect, useEffectEvent, useState } from 'react';
import type { ComposerText } from '~/composer/composerText';

/** A message waits no longer than this for its last words. */
const longestWaitMs = 10_000;

export interface SendKeyState {
  /** The message waits for its last words. */
  waits: boolean;
  press: () => void;
}

/**
 * Sends a message for somebody who presses a key. Their last words may still be on their way into the box, and belong to it.
 * Whoever leaves meanwhile has sent what is there.
 */
export function useSendKey({ live }: ComposerText, send: () => void): SendKeyState {
  const [waits, setWaits] = useState(false);
  const sendNow = useEffectEvent(send);
  useEffect(() => {
    if (!waits) return;
    // It sends once, whether the words have come, the wait is over or the user leaves.
    const over = new AbortController();
    const { signal } = over;
    signal.addEventListener('abort', () => sendNow());
    const end = () => {
      over.abort();
      setWaits(false);
    };
    const timer = setTimeout(end, longestWaitMs);
    // Between two phrases, no words are on their way for an instant.
    const unsubscribe = live.subscribe(() => queueMicrotask(() => live.get() || end()));
    window.addEventListener('pagehide', end, { signal });
    return () => {
      clearTimeout(timer);
      unsubscribe();
      over.abort();
    };
  }, [waits, live]);
  return { waits, press: () => (live.get() ? setWaits(true) : send()) };
}
