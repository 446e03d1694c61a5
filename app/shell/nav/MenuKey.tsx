import { type CSSProperties, type RefObject, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useTranslate } from '~/i18n/runtime';
import { oncePerFrame } from '~/lib/dom/layout';
import { Mark } from '~/shell/brand';
import './menuKey.css';

/** The menu key's position, in px. */
interface KeyPlace {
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
function followSpot(spot: Element | null | undefined, move: (place: KeyPlace) => void): () => void {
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

interface MenuKeyProps {
  /** The space that the header reserves for the key. Without it, the key looks for a `.menu-spot`. */
  spot?: RefObject<HTMLElement | null>;
  open: boolean;
  onOpen: () => void;
}

const placed = ({ top, left }: KeyPlace) =>
  ({ '--menu-key-top': `${top}px`, '--menu-key-left': `${left}px` }) as CSSProperties;

/** The key that opens the menu. It floats above the page, so that it stays when the header is hidden. */
export function MenuKey({ spot, open, onOpen }: MenuKeyProps) {
  const t = useTranslate();
  // First in the document, so that the keyboard and screen readers reach it first.
  const [host] = useState(() => document.createElement('div'));
  const [place, setPlace] = useState<KeyPlace>();

  useLayoutEffect(() => {
    document.body.prepend(host);
    return () => host.remove();
  }, [host]);
  useLayoutEffect(
    () =>
      followSpot(spot?.current, (next) =>
        setPlace((now) => (now?.top === next.top && now.left === next.left ? now : next)),
      ),
    [spot],
  );

  return createPortal(
    <button
      type="button"
      className="menu-key"
      data-testid="menu-key"
      title={t('nav.menu')}
      aria-label={t('nav.menu')}
      aria-haspopup="menu"
      aria-expanded={open}
      style={place && placed(place)}
      onClick={onOpen}
    >
      <Mark bare size={44} />
      <svg className="menu-key-caret" viewBox="0 0 10 6" aria-hidden="true" focusable="false">
        <path d="m1 1 4 4 4-4" />
      </svg>
    </button>,
    host,
  );
}
