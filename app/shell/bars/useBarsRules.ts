import { useEffect, useLayoutEffect, useRef } from 'react';
import { changeBars, readBars } from './bars';
import { foldOnScroll, followScrollInput } from './fold/foldOnScroll';
import { endPeek, followPeeks } from './peek/peek';
import { followPulls } from './pulls/pulls';
import { Scrollers } from './scrollers';
import { showOnTap } from './showOnTap';

function startRules(): () => void {
  const stopped = new AbortController();
  const { signal } = stopped;
  const scrollers = new Scrollers();
  followScrollInput(signal);
  followPeeks(signal);
  foldOnScroll(scrollers, signal);
  followPulls(scrollers, signal);
  showOnTap(signal);
  return () => stopped.abort();
}

/** Hides and shows the bars on scrolling, pulling and tapping. Navigating shows them again. */
export function useBarsRules(path: string): void {
  useEffect(startRules, []);
  const shown = useRef(path);
  // Before the new page's own effects, which may hide the bars again. The first page may have done so already.
  useLayoutEffect(() => {
    if (shown.current === path) return;
    shown.current = path;
    endPeek();
    const { hiddenByScroll, questionUp } = readBars();
    if (hiddenByScroll || questionUp) changeBars({ hiddenByScroll: false, questionUp: false });
  }, [path]);
}
