import { useEffect, useLayoutEffect, useRef } from 'react';
import { isInView } from '~/shell/dpad/targets';
import { pageSelector } from '~/shell/pageSelectors';
import { focusOn } from './focusOn';
import { isFocusLost, trackFocus } from './trackFocus';

/** How long a list may take to load on the page that the user comes back to. */
const longestMs = 10_000;

interface Address {
  pathname: string;
  search: string;
}

/** A link that was pressed, by what still holds when its page is drawn anew. */
interface Pressed {
  href: string;
  section: string;
}

/** What was pressed: a link, null for anything in the app's menu, undefined for anything else. */
type Way = Pressed | null | undefined;

let pressed: Way;
/** What led away from pages, by the pages' paths. */
const waysOut = new Map<string, Way>();

const isShown = (element: HTMLElement) => element.checkVisibility();
const firstShown = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)].find(isShown);
const title = () => firstShown('h1') ?? firstShown('main');
const toAddress = (href: string) => `[href="${CSS.escape(href)}"]`;

/** The title of the section that a link is in, without the numbers in it. */
const sectionOf = (link: Element) =>
  link
    .closest('section')
    ?.querySelector('h2, h3')
    ?.textContent.replace(/\P{L}+/gu, ' ') ?? '';

const findPressed = ({ href, section }: Pressed) =>
  [...document.querySelectorAll<HTMLElement>(`a${toAddress(href)}`)].find(
    (link) => isShown(link) && sectionOf(link) === section,
  );

function notePress({ target }: Event): void {
  const control = target instanceof Element ? target : undefined;
  const link = control?.closest<HTMLElement>('a[href]:not(.back)');
  pressed = link ? { href: link.getAttribute('href') ?? '', section: sectionOf(link) } : undefined;
  if (control?.closest(pageSelector.appMenu)) pressed = null;
}

/** What led away from the page that opens, when the user was there last; null if the app's menu did, or leads there now. */
function nextWay(from: string, to: string, isNewPage: boolean): Way {
  const led = pressed;
  waysOut.set(from, led);
  pressed = undefined;
  if (led === null) return null;
  return isNewPage ? undefined : waysOut.get(to);
}

const rowInSight = () => [...document.querySelectorAll<HTMLElement>('main a[href]:not(.back)')].find(isInView);

/** Links with further fields in their query. A page may drop what its link has said, such as the state of a heading. */
const toAddressWithMore = (href: string) => `[href^="${CSS.escape(`${href}&`)}"]`;

const linkTo = ({ pathname, search }: Address) => {
  const address = pathname + search;
  return firstShown(
    `main a:is(${toAddress(address)}, ${toAddressWithMore(address)}, ${toAddress(pathname)}):not(.back)`,
  );
};

/**
 * Focuses the link that led away from a page, or else one to the page just left, or the title. Whoever comes back may have
 * to wait for the list that has the link; on a new page, looking for it again after each change would only cost time.
 * Returns a function that ends the wait.
 */
function focusOnArrival(left: Address, way: Pressed | undefined, isNewPage: boolean): (() => void) | undefined {
  const wayOut = way && findPressed(way);
  let place = wayOut ?? linkTo(left) ?? title();
  focusOn(place);
  requestAnimationFrame(() => {
    // A new chat is drawn only once it knows whom it is for.
    if (!place && isFocusLost()) focusOn(title());
    // A list that has changed since may have it out of the user's sight.
    if (wayOut && document.activeElement === wayOut && !isInView(wayOut)) focusOn(rowInSight());
  });
  if (wayOut || isNewPage) return undefined;
  const observer = new MutationObserver(() => {
    if (document.activeElement !== place) return observer.disconnect();
    const late = (way && findPressed(way)) ?? linkTo(left);
    if (!late || late === place) return;
    place = late;
    focusOn(place);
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
    if (!left) {
      // Somebody has gone on before this code was there.
      const isLost = isNewPage && isFocusLost() && navigator.userActivation?.hasBeenActive;
      if (isLost) focusOn(title());
      return;
    }
    const way = nextWay(left.pathname, pathname, isNewPage);
    // Before any user interaction, there is no focus to restore.
    if (!isFocusLost() || !navigator.userActivation?.hasBeenActive) return;
    if (way !== null) return focusOnArrival(left, way, isNewPage);
    focusOn(title());
  }, [pathname]);
  useLayoutEffect(() => {
    shown.current = { pathname, search };
  }, [pathname, search]);
  useEffect(() => {
    trackFocus();
    document.addEventListener('click', notePress, true);
    return () => document.removeEventListener('click', notePress, true);
  }, []);
}
