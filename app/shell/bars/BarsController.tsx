import { useEffect, useLayoutEffect, useRef } from 'react';
import { useLocation } from 'react-router';
import { changeBars, readBars, useBarsHidden } from './bars';
import { HiddenCorners, ShownCorner } from './corners/Corners';
import { followCorners, markRail } from './corners/followCorners';
import { foldOnScroll, followScrollInput } from './foldOnScroll';
import { endPeek, followPeeks } from './peek';
import { followPulls } from './pulls';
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
function useBarsRules(path: string): void {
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

/** Only pages where the user talks to an agent have a full-screen key. */
const offersFullScreen = (path: string) => path === '/new' || (path.startsWith('/t/') && !path.includes('/agents/'));

/** Hides and shows the bars on every page, and renders the corner keys. */
export function BarsController() {
  const { pathname } = useLocation();
  const hidden = useBarsHidden();
  const offered = offersFullScreen(pathname);
  const showsKeys = hidden || offered;
  useBarsRules(pathname);
  useEffect(markRail, []);
  useEffect(() => (showsKeys ? followCorners() : undefined), [showsKeys]);
  if (hidden) return <HiddenCorners />;
  return offered && <ShownCorner />;
}
