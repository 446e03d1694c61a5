import { useLayoutEffect } from 'react';
import { useLocation } from 'react-router';
import { pressedControl } from '~/shell/gestures/press';

const mark = 'data-opening';

/** The browser has a page's address at once. The router shows the page only when it is ready. */
const openedKey = (): unknown => history.state?.key;

/**
 * Marks the link or key that was pressed to open a page, until that shows: on a slow phone, this takes seconds. Pressing it
 * again meanwhile does nothing.
 */
export function useOpeningMark(): void {
  const { key: shown } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the mark ends when another page shows
  useLayoutEffect(() => {
    let opened: unknown;
    let marked: Element | null = null;
    const ended = new AbortController();
    const { signal } = ended;
    const markOnly = (control: Element | null) => {
      marked?.removeAttribute(mark);
      marked = control;
      marked?.setAttribute(mark, '');
    };
    const ignoreAgain = (event: MouseEvent) => {
      opened = openedKey();
      if (!pressedControl(event)?.hasAttribute(mark)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
    };
    const onClick = (event: MouseEvent) => openedKey() === opened || markOnly(pressedControl(event));
    window.addEventListener('click', ignoreAgain, { capture: true, signal });
    window.addEventListener('click', onClick, { signal });
    // The user has gone back before the page showed.
    window.addEventListener('popstate', () => markOnly(null), { signal });
    return () => {
      ended.abort();
      markOnly(null);
    };
  }, [shown]);
}
