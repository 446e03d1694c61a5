/*
 * Tracks whether at least one free-text box inside a question card is on screen. A mutation
 * observer finds boxes as cards come and go, an intersection observer records the visibility of
 * each, and both report through one shared map.
 */
import { useEffect, useState } from 'react';
import { oncePerFrame } from '~/lib/dom/layout';
import { byClass } from '~/shell/pageSelectors';

const findBoxes = () => byClass('question-card').flatMap((card) => [...card.querySelectorAll('.other textarea')]);

/** Whether a question's box for the user's own words, which has a mic key of its own, is on screen. */
export function useOtherBoxVisible(enabled: boolean): boolean {
  const [visible, setVisible] = useState(false);
  useEffect(() => {
    if (!enabled) return;
    const onScreen = new Map<Element, boolean>();
    const report = () => setVisible([...onScreen.values()].includes(true));
    const boxes = new IntersectionObserver((entries) => {
      // Entries can still arrive for a box that `scan` has dropped. Setting those would put a
      // detached element back into the map.
      for (const { target, isIntersecting } of entries) if (onScreen.has(target)) onScreen.set(target, isIntersecting);
      report();
    });
    const scan = () => {
      for (const box of onScreen.keys()) {
        if (box.isConnected) continue;
        onScreen.delete(box);
        boxes.unobserve(box);
      }
      for (const box of findBoxes().filter((found) => !onScreen.has(found))) {
        // Counts as hidden until the intersection observer delivers its first entry.
        onScreen.set(box, false);
        boxes.observe(box);
      }
      report();
    };
    const watching = new AbortController();
    const changes = new MutationObserver(oncePerFrame(scan, watching.signal));
    changes.observe(document.body, { childList: true, subtree: true });
    scan();
    return () => {
      watching.abort();
      changes.disconnect();
      boxes.disconnect();
    };
  }, [enabled]);
  // `visible` keeps its last value after the effect stops, so `enabled` has to mask it.
  return enabled && visible;
}
