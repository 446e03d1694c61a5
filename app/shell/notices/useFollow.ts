import { useEffect, useRef } from 'react';
import { useNavigate } from 'react-router';
import { type LateNews, tellLate } from '~/core/notices/lateNews';

interface Way {
  path: string;
  state?: unknown;
  replace?: boolean;
  /** What a notice says, if the user has gone on with something else: "The branch is ready". */
  offer: string;
}

/** Something that the user has begun, and whose outcome has to find them. */
export interface Followed {
  /** Whether the page or sheet that began it still shows. */
  isOpen(): boolean;
  /** Whether the user has not gone on with anything else. */
  isAwaited(): boolean;
  /** Says how it went in a notice, once nothing else can. */
  tellIfLeft(news: Omit<LateNews, 'id' | 'failed'> & { failed?: boolean }): void;
  /** Takes the user there if they still wait for it. Whoever has left or typed since is offered the way. */
  goTo(way: Way): void;
}

/**
 * Returns a function to call when the user begins something that takes a while. Whatever follows from it belongs to this
 * component, for as long as that shows.
 */
export function useFollow(): () => Followed {
  const navigate = useNavigate();
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  return () => {
    let hasTyped = false;
    const typing = new AbortController();
    const noteTyping = () => {
      hasTyped = true;
      typing.abort();
    };
    document.addEventListener('input', noteTyping, { capture: true, signal: typing.signal });
    const isOpen = () => isShown.current;
    const isAwaited = () => isOpen() && !hasTyped;
    return {
      isOpen,
      isAwaited,
      tellIfLeft: (news) => isOpen() || tellLate(news),
      goTo({ path, state, replace, offer }) {
        if (isAwaited()) void navigate(path, { state, replace });
        else tellLate({ text: offer, path, state });
      },
    };
  };
}
