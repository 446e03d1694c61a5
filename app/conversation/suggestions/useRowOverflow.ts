import { type RefObject, useEffect, useState } from 'react';

const slack = 2;
const none = { left: false, right: false };

/** Whether a row that scrolls sideways has more content beyond each edge. */
export function useRowOverflow(row: RefObject<HTMLElement | null>, enabled = true): typeof none {
  const [overflow, setOverflow] = useState(none);
  useEffect(() => {
    const element = row.current;
    if (!element || !enabled) return;
    const measure = () => {
      const left = element.scrollLeft > slack;
      const right = element.scrollLeft + element.clientWidth < element.scrollWidth - slack;
      setOverflow((now) => (now.left === left && now.right === right ? now : { left, right }));
    };
    const sizes = new ResizeObserver(measure);
    // This calls back at once, also for what is observed already. Text in a new size or font changes only the items.
    const observeSizes = () => {
      for (const part of [element, ...element.children]) sizes.observe(part);
    };
    measure();
    observeSizes();
    const content = new MutationObserver(observeSizes);
    content.observe(element, { childList: true, characterData: true, subtree: true });
    element.addEventListener('scroll', measure, { passive: true });
    return () => {
      sizes.disconnect();
      content.disconnect();
      element.removeEventListener('scroll', measure);
    };
  }, [row, enabled]);
  return enabled ? overflow : none;
}
