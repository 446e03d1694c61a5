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
  /** What had failed is tried again, or has worked. */
  retried(begun: Begun): void;
}

let failures: LateFailures = { tell() {}, retried() {} };

export const setLateFailures = (next: LateFailures) => {
  failures = next;
};

/** Tells the user of something that has failed after its page had gone. */
export const tellFailure = (failure: Error, begun: Begun) => failures.tell(failure, begun);

/** Takes how a change went. */
export interface ChangeReport {
  worked(): void;
  failed(why: Error): void;
}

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

/** `show` gets what tells of a failure elsewhere. */
function reportOf(begun: Begun, show: (tell: () => void) => void): ChangeReport {
  failures.retried(begun);
  return {
    worked: () => failures.retried(begun),
    failed(why) {
      if (why.name !== 'AbortError') show(() => failures.tell(why, begun));
    },
  };
}

/** `useLateFailure` for what no component owns. `isShown` says whether a failure can still be read on the page. */
export const beginChange = (isShown: () => boolean, tried?: string): ChangeReport =>
  reportOf(beginning(tried), (tell) => isShown() || tell());

/** Nobody has read a line that goes sooner. The page may have been waiting for the next one to load. */
const shortestReadMs = 1_200;

interface ShownOutcome {
  at: number;
  tell: () => void;
}

/** Tells elsewhere what the user had no time to read. */
function tellUnread(shown: Map<string, ShownOutcome>): void {
  for (const { at, tell } of shown.values()) if (steadyNow() - at < shortestReadMs) tell();
  shown.clear();
}

/** Knows what a component shows of how things went, and so what the user had no time to read there. */
export function useOutcomes() {
  const isShown = useRef(false);
  const shown = useRef(new Map<string, ShownOutcome>());
  useEffect(() => {
    const last = shown.current;
    isShown.current = true;
    return () => {
      isShown.current = false;
      tellUnread(last);
    };
  }, []);
  return {
    isShown: () => isShown.current,
    /** The component shows an outcome. If it can't any more, or not for long enough, `tell` says it elsewhere. */
    show(key: string, tell: () => void) {
      if (isShown.current) shown.current.set(key, { at: steadyNow(), tell });
      else tell();
    },
    /** The user has dealt with it. */
    forget: (key: string) => void shown.current.delete(key),
    /** Something else takes the place of all outcomes. */
    replace: () => tellUnread(shown.current),
  };
}

/**
 * Returns a function to call when the user begins something. Tell what that returns how it went: if the component can no
 * longer show a failure, the user is told wherever they are by then. The line names what was pressed, and `tried` if that
 * says too little. It goes when the same is tried again.
 */
export const useLateFailure = () => reportsTo(useOutcomes());

/** `useLateFailure` for a component that knows its outcomes itself. */
export const reportsTo =
  (outcomes: ReturnType<typeof useOutcomes>) =>
  (tried?: string, name?: string): ChangeReport => {
    const begun = beginning(tried, name);
    const key = `${tried || begun.pressed}\n${name}`;
    outcomes.forget(key);
    return reportOf(begun, (tell) => outcomes.show(key, tell));
  };
