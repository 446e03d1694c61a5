import { useEffect, useLayoutEffect, useRef } from 'react';
import { focusOn, isFocusLost, trackFocus } from './trackFocus';

/** What to focus on a new page: the link to the page just left, or else the title. */
function initialFocusTarget(left: string): HTMLElement | undefined {
  const places = [`main a[href="${CSS.escape(left)}"]:not(.back)`, 'h1', 'main'].map((place) =>
    document.querySelectorAll<HTMLElement>(place),
  );
  return places.flatMap((found) => [...found]).find((element) => element.checkVisibility());
}

/** Keeps the focus in a sensible place when the page changes or the focused element disappears. */
export function useKeptFocus(path: string): void {
  const shown = useRef(path);
  useLayoutEffect(() => {
    const left = shown.current;
    shown.current = path;
    // Before any user interaction, there is no focus to restore.
    if (left !== path && isFocusLost() && navigator.userActivation?.hasBeenActive) focusOn(initialFocusTarget(left));
  }, [path]);
  useEffect(trackFocus, []);
}
