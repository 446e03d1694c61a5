import { useEffect, useLayoutEffect, useRef } from 'react';
import { focusOn, isFocusLost, trackFocus } from './trackFocus';

/** How long a list may take to load on the page that the user comes back to. */
const longestMs = 10_000;

interface Address {
  pathname: string;
  search: string;
}

function firstShown(selector: string): HTMLElement | undefined {
  return [...document.querySelectorAll<HTMLElement>(selector)].find((element) => element.checkVisibility());
}

function linkTo({ pathname, search }: Address): HTMLElement | undefined {
  const hrefs = [pathname + search, pathname].map((href) => `[href="${CSS.escape(href)}"]`);
  return firstShown(`main a:is(${hrefs}):not(.back)`);
}

/**
 * Focuses the link to the page just left, or else the title. Whoever comes back may have to wait for the list that has the
 * link; on a new page, looking for it again after each change would only cost time. Returns a function that ends the wait.
 */
function focusOnArrival(left: Address, isNewPage: boolean): (() => void) | undefined {
  const link = linkTo(left);
  const place = link ?? firstShown('h1') ?? firstShown('main');
  focusOn(place);
  if (link || isNewPage) return undefined;
  const observer = new MutationObserver(() => {
    const isWaiting = document.activeElement === place;
    const late = isWaiting ? linkTo(left) : undefined;
    if (late) focusOn(late);
    if (late || !isWaiting) observer.disconnect();
  });
  observer.observe(document.body, { childList: true, subtree: true });
  const timer = setTimeout(() => observer.disconnect(), longestMs);
  return () => {
    clearTimeout(timer);
    observer.disconnect();
  };
}

/** Keeps the focus in a sensible place when the page changes or the focused element disappears. */
export function useKeptFocus({ pathname, search }: Address, isNewPage: boolean): void {
  const shown = useRef<Address>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs again for another page
  useLayoutEffect(() => {
    const left = shown.current;
    // Before any user interaction, there is no focus to restore.
    return left && isFocusLost() && navigator.userActivation?.hasBeenActive
      ? focusOnArrival(left, isNewPage)
      : undefined;
  }, [pathname]);
  useLayoutEffect(() => {
    shown.current = { pathname, search };
  }, [pathname, search]);
  useEffect(trackFocus, []);
}
