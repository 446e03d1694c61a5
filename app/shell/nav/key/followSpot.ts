/** Where the menu key stands, in px. */
export interface KeyPlace {
  top: number;
  left: number;
}

const keyHeight = 46;
const spotClass = 'menu-spot';

const isLaidOut = (spot: Element) => spot.getClientRects().length > 0;
const allSpots = () => [...document.getElementsByClassName(spotClass)];

/** The key stands centred on the line of its spot; nowhere new while no spot is laid out. */
function placeOn(given: Element | null | undefined): KeyPlace | undefined {
  const spot = given ?? allSpots().find(isLaidOut);
  const box = spot?.getBoundingClientRect();
  if (!box?.width) return undefined;
  return { top: Math.round(box.top + (box.height - keyHeight) / 2), left: box.left };
}

/**
 * Keeps the menu key over its spot in the page's header, which moves with the window, the header and whatever the page
 * hides. Answers how to stop.
 */
export function followSpot(spot: Element | null | undefined, move: (place: KeyPlace) => void): () => void {
  let frame = 0;
  const measure = () => {
    frame = 0;
    const place = placeOn(spot);
    if (place) move(place);
  };
  const later = () => {
    frame ||= requestAnimationFrame(measure);
  };
  const sizes = new ResizeObserver(later);
  sizes.observe(document.documentElement);
  for (const { parentElement } of spot ? [spot] : allSpots()) if (parentElement) sizes.observe(parentElement);
  const classes = new MutationObserver(later);
  classes.observe(document.documentElement, { attributes: true, attributeFilter: ['class'] });
  window.addEventListener('resize', later);
  measure();
  return () => {
    cancelAnimationFrame(frame);
    sizes.disconnect();
    classes.disconnect();
    window.removeEventListener('resize', later);
  };
}
