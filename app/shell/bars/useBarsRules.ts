import { useEffect, useLayoutEffect, useRef } from 'react';
import { setImmersive } from '~/core/native/screen';
import { onPageVisibility } from '~/lib/dom/visibility';
import { applyBars, changeBars, readBars } from './bars';
import { foldOnScroll, followScrollInput } from './foldOnScroll';
import { endPeek, followPeeks } from './peek/peek';
import { followPulls } from './pulls';
import { Scrollers } from './scrollers';
import { showOnTap } from './showOnTap';

function holdImmersive(): void {
  if (readBars().pinned) setImmersive(true);
}

function startRules(): () => void {
  const stopped = new AbortController();
  const { signal } = stopped;
  const scrollers = new Scrollers();
  applyBars();
  holdImmersive();
  // The phone gives the page its own bars back whenever the app leaves the screen.
  signal.addEventListener(
    'abort',
    onPageVisibility((visible) => visible && holdImmersive()),
  );
  followScrollInput(signal);
  followPeeks(signal);
  foldOnScroll(scrollers, signal);
  followPulls(scrollers, signal);
  showOnTap(signal);
  return () => stopped.abort();
}

/** Lets the user's scrolling, pulling and tapping move the bars. Another page starts with them shown. */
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
