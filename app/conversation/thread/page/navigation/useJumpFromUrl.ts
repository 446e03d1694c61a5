import { useEffect, useRef, useState } from 'react';
import { useLocation, useNavigationType, useSearchParams } from 'react-router';
import type { Jump } from '~/conversation/viewport/jumpToMessage';
import { savedReaderPlace } from '~/conversation/viewport/readerPlace';
import { errorText } from '~/core/net/apiError';
import type { LiveThread } from '~/core/thread/LiveThread';

const readTime = (text: string | null): number | null => {
  const time = Number(text);
  return Number.isFinite(time) && time > 0 ? time : null;
};

/**
 * Jumps to the message named in the URL, to the place where the user was before they went somewhere else, and to any passed to `go`. Only the newest request is applied. `onFail` gets the
 * reason when a message can't be loaded.
 */
export function useJumpFromUrl(thread: LiveThread, onFail: (why: string) => void, ownsUrl = true) {
  const [query] = useSearchParams();
  const [jumpTo, setJumpTo] = useState<Jump | null>(null);
  const asked = useRef(0);

  const go = async (id: string, time: number | null = null, terms: string[] = [], offset?: number) => {
    asked.current += 1;
    const n = asked.current;
    setJumpTo({ id: '', n });
    try {
      const found = await thread.history.loadAround(id, time);
      if (n === asked.current) setJumpTo(found ? { id: found, terms, offset, n } : null);
    } catch (error) {
      if (n !== asked.current) return;
      setJumpTo(null);
      // Whoever only comes back has asked for nothing that could fail.
      if (offset === undefined) onFail(errorText(error));
    }
  };

  const { key } = useLocation();
  const isBack = useNavigationType() === 'POP';
  const left = useRef(ownsUrl && isBack ? savedReaderPlace(key) : undefined);
  const at = ownsUrl ? query.get('at') : null;
  const time = readTime(query.get('t'));
  const terms = query.get('hl')?.split(' ').filter(Boolean);
  // biome-ignore lint/correctness/useExhaustiveDependencies: jump again only when the message id in the URL changes
  useEffect(() => {
    const place = left.current;
    left.current = undefined;
    if (place) void go(place.id, null, [], place.offset);
    else if (at) void go(at, time, terms);
    else return;
    return () => {
      asked.current += 1;
    };
  }, [at]);
  return { jumpTo, go };
}
