/*
 * Blocks router navigation that leaves the bubble's thread and hands the blocked location to
 * openOutsideBubble, whose module is imported only then.
 */
import { useEffect } from 'react';
import { useBlocker } from 'react-router';
import { bubbleOwns, rememberBubble } from './bubble';

/** Keeps a bubble on its thread: any other navigation opens outside the bubble. */
export function BubbleGuard() {
  const blocker = useBlocker(({ nextLocation }) => !bubbleOwns(nextLocation.pathname, nextLocation.search));

  useEffect(rememberBubble, []);
  useEffect(() => {
    document.documentElement.classList.add('in-bubble');
    return () => document.documentElement.classList.remove('in-bubble');
  }, []);

  useEffect(() => {
    if (blocker.state !== 'blocked') return;
    const { location, reset } = blocker;
    // Returns the blocker to its idle state, so the page stays where it is and the next tap can be
    // blocked too.
    reset();
    void import('./outside').then(({ openOutsideBubble }) => openOutsideBubble(location));
  }, [blocker]);
  return null;
}
