import { useEffect, useRef } from 'react';
import { steadyNow } from '~/lib/time';
import { pressedControl } from './pressedControl';

/** Where the user began something, and what that was. */
export interface Begun {
  path: string;
  /** The heading of the page, or of its part or sheet with the pressed control. */
  title: string;
  /** What was tried, as its caller names it. */
  tried?: string;
  /** What stands on the control that began it. */
  pressed?: string;
  /** Tells several changes of the same thing apart, such as "save" and "delete". */
  name?: string;
}

interface LateFailures {
  /** Tells the user of a failure whose page, sheet or card has gone. */
  tell(failure: Error, begun: Begun): void;
  /** The same is tried again, or has worked. */
  retried(begun: Begun): void;
}

let failures: LateFailures = { tell() {}, retried() {} };

export const setLateFailures = (next: LateFailures) => {
  failures = next;
};

/** Takes how a change went: why it failed, or nothing if it has worked. */
type Report = (failure?: Error) => void;

/** An empty `tried` is for failures that say by themselves what they are about. */
function beginning(tried?: string, name?: string): Begun {
  const { name: pressed, part } = tried === '' ? { name: '', part: '' } : pressedControl();
  return {
    path: location.pathname + location.search,
    title: part || document.querySelector('h1')?.textContent || document.title,
    tried,
    pressed,
    name,
  };
}

function reportOf(begun: Begun, isShown: () => boolean): Report {
  failures.retried(begun);
  return (failure) => {
    if (!failure) failures.retried(begun);
    else if (!isShown() && failure.name !== 'AbortError') failures.tell(failure, begun);
  };
}

/** `useLateFailure` for what no component owns. `isShown` says whether a failure can still be read on the page. */
export const beginChange = (isShown: () => boolean, tried?: string): Report => reportOf(beginning(tried), isShown);

/** Nobody has read a line that goes sooner. The page may have been waiting for the next one to load. */
export const shortestReadMs = 1_200;

/**
 * Returns a function to call when the user begins something. Pass a failure to what that returns: if the component can no
 * longer show it, the user is told wherever they are by then. The line names what was pressed, and `tried` if that says
 * too little. It goes when the same is tried again.
 */
export function useLateFailure(): (tried?: string, name?: string) => Report {
  const isShown = useRef(false);
  /** The failures that the page has shown, by what was tried. */
  const shown = useRef(new Map<string, { at: number; tell: () => void }>());
  useEffect(() => {
    const last = shown.current;
    isShown.current = true;
    return () => {
      isShown.current = false;
      for (const { at, tell } of last.values()) if (steadyNow() - at < shortestReadMs) tell();
    };
  }, []);
  return (tried, name) => {
    const begun = beginning(tried, name);
    const report = reportOf(begun, () => isShown.current);
    const key = `${tried || begun.pressed}\n${name}`;
    shown.current.delete(key);
    return (failure) => {
      if (failure && isShown.current) shown.current.set(key, { at: steadyNow(), tell: () => report(failure) });
      report(failure);
    };
  };
}
