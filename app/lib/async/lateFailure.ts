import { useEffect, useRef } from 'react';
import { steadyNow } from '~/lib/time';

/** Where the user began something, and what that was if the page's title says too little. */
export interface Begun {
  path: string;
  /** The page's heading, or its title as the browser shows it. */
  title: string;
  tried?: string;
}

interface LateFailures {
  /** Tells the user of a failure whose page, sheet or card has gone. */
  tell(failure: Error, begun: Begun): void;
  /** The same is tried again. */
  retried(tried: string): void;
}

let failures: LateFailures = { tell() {}, retried() {} };

export const setLateFailures = (next: LateFailures) => {
  failures = next;
};

/** `useLateFailure` for what no component owns. `isShown` says whether a failure can still be read on the page. */
export function beginChange(isShown: () => boolean, tried?: string): (failure: Error) => void {
  const path = location.pathname + location.search;
  if (tried) failures.retried(tried);
  const begun = {
    path,
    title: document.querySelector('h1')?.textContent || document.title,
    tried,
  };
  return (failure) => {
    if (!isShown() && failure.name !== 'AbortError') failures.tell(failure, begun);
  };
}

/** Nobody has read a line that goes sooner. The page may have been waiting for the next one to load. */
const shortestReadMs = 1_200;

/**
 * Returns a function to call when the user begins something. Pass a failure to what that returns: if the component can no
 * longer show it, the user is told wherever they are by then.
 */
export function useLateFailure(): (tried?: string) => (failure: Error) => void {
  const isShown = useRef(false);
  const last = useRef<{ at: number; tell: () => void }>(undefined);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
      if (last.current && steadyNow() - last.current.at < shortestReadMs) last.current.tell();
    };
  }, []);
  return (tried) => {
    const tellLate = beginChange(() => isShown.current, tried);
    last.current = undefined;
    return (failure) => {
      if (isShown.current) last.current = { at: steadyNow(), tell: () => tellLate(failure) };
      tellLate(failure);
    };
  };
}
