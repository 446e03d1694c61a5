import { useEffect, useRef, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { Jump } from '~/conversation/viewport/useConversationScroll';
import type { LiveThread } from '~/core/thread/LiveThread';

const readTime = (text: string | null): number | null => {
  const time = Number(text);
  return Number.isFinite(time) && time > 0 ? time : null;
};

/** Leads to the message that the address names, and to any that the user asks for. Only the newest wish counts. */
export function useJumpFromUrl(thread: LiveThread) {
  const [query] = useSearchParams();
  const [jumpTo, setJumpTo] = useState<Jump | null>(null);
  const asked = useRef(0);

  const go = async (id: string, time: number | null = null) => {
    asked.current += 1;
    const n = asked.current;
    const found = await thread.history.loadAround(id, time);
    if (found && n === asked.current) setJumpTo({ id: found, n });
  };

  const at = query.get('at');
  const time = readTime(query.get('t'));
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another message in the address is another wish
  useEffect(() => {
    if (!at) return;
    void go(at, time);
    return () => {
      asked.current += 1;
    };
  }, [at]);
  return { jumpTo, go };
}
