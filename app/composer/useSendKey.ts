import { useEffect, useEffectEvent, useState } from 'react';
import type { ComposerText } from './composerText';

/** A message waits no longer than this for its last words. */
const longestWaitMs = 10_000;

export interface SendKeyState {
  /** The message waits for its last words. */
  waits: boolean;
  press: () => void;
}

/**
 * Sends a message for somebody who presses a key. Their last words may still be on their way into the box, and belong to it.
 * Whoever leaves meanwhile has sent what is there. Whoever types on hasn't finished it: it stays until the next press.
 */
export function useSendKey(text: ComposerText, send: () => void): SendKeyState {
  const [waits, setWaits] = useState(false);
  const sendNow = useEffectEvent(send);
  useEffect(() => {
    if (!waits) return;
    const { live } = text;
    // It sends once, whether the words have come, the wait is over or the user leaves.
    const over = new AbortController();
    const { signal } = over;
    let hasTyped = false;
    signal.addEventListener('abort', () => hasTyped || sendNow());
    const end = () => {
      over.abort();
      setWaits(false);
    };
    const timer = setTimeout(end, longestWaitMs);
    const unsubscribe = live.subscribe(() => {
      const words = live.get();
      // Only typing moves them to a new text before the box has it (`typeInto`).
      hasTyped ||= words !== null && words.of !== text.get();
      if (hasTyped) setWaits(false);
      // Between two phrases, no words are on their way for an instant.
      queueMicrotask(() => live.get() || end());
    });
    window.addEventListener('pagehide', end, { signal });
    return () => {
      clearTimeout(timer);
      unsubscribe();
      over.abort();
    };
  }, [waits, text]);
  return { waits, press: () => (text.live.get() ? setWaits(true) : send()) };
}
