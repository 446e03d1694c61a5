import { oncePerFrame } from '~/lib/dom/layout';

/** The menu key's position, in px. */
export interface KeyPlace {
  top: number;
  left: number;
}

const keyHeightPx = 46;
const spotClass = 'menu-spot';

const isLaidOut = (spot: Element) => spot.getClientRects().length > 0;
const allSpots = () => [...document.getElementsByClassName(spotClass)];

/** Centres the key vertically on its spot; undefined while no spot is laid out. */
function placeOn(given: Element | null | undefined): KeyPlace | undefined {
  const spot = given ?? allSpots().find(isLaidOut);
  const box = spot?.getBoundingClientRect();
  if (!box?.width) return undefined;
  return { top: Math.round(box.top + (box.height - keyHeightPx) / 2), left: box.left };
}

/**
 * Keeps the menu key over its spot in the page's header, which moves with the window, the header and whatever the page
 * hides. Returns an unsubscribe function.
 */
export function followSpot(spot: Element | null | undefined, move: (place: KeyPlace) => void): () => void {
  const stopped = new AbortController();
  const measure = () => {
    const place = placeOn(spot);
    if (place) move(place);
  };
  const measureSoon = oncePerFrame(measure, stopped.signal);
  const sizes = new ResizeObserver(measureSoon);
  sizes.observe(document.documentElement);
  for (const { parentElement } of spot ? [spot] : allSpots()) if (parentElement) sizes.observe(parentElement);
  const classes = new MutationObserver(measureSoon);
  classes.observe(document.documentElement, { attributeFilter: ['class'] });
  window.addEventListener('resize', measureSoon, { signal: stopped.signal });
  measure();
  return () => {
    stopped.abort();
    sizes.disconnect();
    classes.disconnect();
  };
}
