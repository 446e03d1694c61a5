import { onSendOutcome } from '~/core/sessions/sends/sends';

/** By then, every request of a page that has gone was answered or given up. */
const longestSendMs = 120_000;
/** Ends what the last page of a thread still follows, by the key of its draft. */
const stillFollowed = new Map<string, () => void>();

/**
 * Follows what becomes of a thread's messages, also of the last ones after its page has gone: whoever doesn't look may be
 * talking to the next agent by then. The thread's next page takes over.
 */
export function followSends(draftKey: string, listener: Parameters<typeof onSendOutcome>[1]): () => void {
  stillFollowed.get(draftKey)?.();
  const unsubscribe = onSendOutcome(draftKey, listener);
  return () => {
    const timer = setTimeout(() => stop(), longestSendMs);
    const stop = () => {
      clearTimeout(timer);
      unsubscribe();
      stillFollowed.delete(draftKey);
    };
    stillFollowed.set(draftKey, stop);
  };
}
