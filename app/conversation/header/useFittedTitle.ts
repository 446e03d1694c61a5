import { type RefObject, useLayoutEffect, useState } from 'react';
import { observeWidth } from '~/lib/dom/layout';
import { shortenTitle } from './shortenTitle';

export const overflows = (box: Element) => box.scrollHeight > box.clientHeight + 1;

/** Tries texts in the text node itself, and leaves the chosen one there. */
function fitTitle(box: Element, text: Text, title: string): string {
  const fits = (candidate: string) => {
    text.data = candidate;
    return !overflows(box);
  };
  text.data = getComputedStyle(box).overflowY === 'visible' ? title : shortenTitle(title, fits);
  return text.data;
}

/** The title as it fits a box that clips it. It is fitted again when `layout` or the available width changes. */
export function useFittedTitle(
  box: RefObject<HTMLElement | null>,
  textElement: RefObject<HTMLElement | null>,
  title: string,
  layout: unknown,
): string {
  const [fitted, setFitted] = useState(title);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `layout` signals that the box's styles have changed
  useLayoutEffect(() => {
    const refit = () => {
      const text = textElement.current?.firstChild;
      setFitted(box.current && text instanceof Text ? fitTitle(box.current, text, title) : title);
    };
    refit();
    // The title's own font may arrive after the first paint.
    document.fonts.addEventListener('loadingdone', refit);
    const stop = box.current?.parentElement && observeWidth(box.current.parentElement, refit);
    return () => {
      document.fonts.removeEventListener('loadingdone', refit);
      stop?.();
    };
  }, [box, textElement, title, layout]);
  return fitted;
}
