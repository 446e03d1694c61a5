import { type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import type { Box } from '~/lib/dom/layout';
import { useFocusInside } from '~/shell/focus/useFocusInside';
import { useScrimClose } from './useScrimClose';

/** What the placing reads of the page; all in px. */
interface PopoverSpace {
  anchor: Box;
  /** Whether the menu may stand over its anchor: not over a stand-in for a hidden one. */
  mayFlip: boolean;
  align: 'left' | 'right';
  menu: { width: number; height: number };
  viewport: { width: number; height: number };
  /** What a notch and the system's bars cover at each of its sides. */
  insets: Box;
}

/** Distances from the viewport's edges, as the style sheet's properties of the same names. */
type PopoverPlace = Partial<Record<'top' | 'bottom' | 'left' | 'right', number>> & { 'max-height': number };

const gap = 4;
const edge = 8;
const leastHeight = 160;

/**
 * Where a pop-up menu stands: under its anchor, or over it when it would run under the bottom bar and there is more
 * room above; pushed sideways until it is on the screen. One that fits nowhere keeps a usable height and scrolls; it may
 * then cover its anchor.
 */
export function placePopover({ anchor, mayFlip, align, menu, viewport, insets }: PopoverSpace): PopoverPlace {
  const highest = insets.top + edge;
  const lowest = viewport.height - insets.bottom - edge;
  const below = lowest - anchor.bottom - gap;
  const above = anchor.top - gap - highest;

  const wanted = align === 'left' ? anchor.left : anchor.right - menu.width;
  const left = Math.max(insets.left + edge, Math.min(wanted, viewport.width - insets.right - edge - menu.width));
  const side = align === 'left' ? { left } : { right: viewport.width - menu.width - left };

  const overflows = Math.min(menu.height, Math.max(leastHeight, below)) > below;
  const flips = mayFlip && overflows && above > below;
  const mostHeight = Math.min(lowest - highest, Math.max(leastHeight, flips ? above : below));
  const height = Math.min(menu.height, mostHeight);
  return flips
    ? { ...side, bottom: viewport.height - Math.max(anchor.top - gap, highest + height), 'max-height': mostHeight }
    : { ...side, top: Math.min(anchor.bottom + gap, lowest - height), 'max-height': mostHeight };
}

/** The value of a CSS length variable in px, whatever it is made of; 0 when it is not set. */
function cssLengthPx(name: string): number {
  const probe = document.createElement('div');
  probe.style.cssText = `position: fixed; visibility: hidden; height: var(${name}, 0px)`;
  document.body.append(probe);
  const { height } = probe.getBoundingClientRect();
  probe.remove();
  return height;
}

interface PopoverMenuProps {
  /** The element that the menu hangs from. */
  anchor: RefObject<HTMLElement | null>;
  align?: 'left' | 'right';
  label: string;
  className?: string;
  testId?: string;
  onClose: () => void;
  children: ReactNode;
}

const shows = (element: Element | null): element is Element => Boolean(element?.getClientRects().length);

function hang(menu: HTMLElement, anchor: HTMLElement | null, align: 'left' | 'right') {
  // In full screen the page's own menu key is hidden; the corner key that stands in for it holds the menu.
  const shown = shows(anchor);
  const holder = shown ? anchor : (document.querySelector('[data-testid="bars-menu"]') ?? anchor);
  if (!holder) return;
  const place = placePopover({
    anchor: holder.getBoundingClientRect(),
    mayFlip: shown,
    align,
    menu: { width: menu.offsetWidth, height: menu.scrollHeight },
    viewport: { width: window.innerWidth, height: window.innerHeight },
    insets: {
      top: cssLengthPx('--inset-top'),
      right: cssLengthPx('--inset-right'),
      bottom: cssLengthPx('--inset-bottom'),
      left: cssLengthPx('--inset-left'),
    },
  });
  for (const [side, px] of Object.entries(place)) menu.style.setProperty(side, `${px}px`);
}

/** A menu beside the key that opened it. It is open for as long as it is mounted. */
export function PopoverMenu(props: PopoverMenuProps) {
  const { anchor, align = 'right', label, className = '', testId, onClose, children } = props;
  const menu = useRef<HTMLDivElement>(null);
  const scrim = useScrimClose(onClose);

  useLayoutEffect(() => {
    if (menu.current) hang(menu.current, anchor.current, align);
  }, [anchor, align]);
  useFocusInside(menu);

  if (typeof document === 'undefined') return null;
  const named = { role: 'menu', 'aria-label': label, 'data-testid': testId, 'data-dpad-layer': '' };
  return createPortal(
    <div className="popover-scrim" data-testid="popover-scrim" {...scrim}>
      <div ref={menu} className={`menu popover ${className}`.trim()} tabIndex={-1} {...named}>
        {children}
      </div>
    </div>,
    document.body,
  );
}
