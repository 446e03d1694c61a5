/** What the placing reads of the page; all in px. */
interface PopoverSpace {
  anchor: { top: number; bottom: number; left: number; right: number };
  /** Whether the menu may stand over its anchor: not over a stand-in for a hidden one. */
  mayFlip: boolean;
  align: 'left' | 'right';
  menu: { width: number; height: number };
  viewport: { width: number; height: number };
  /** The heights of the system bars that lie over the page. */
  bars: { top: number; bottom: number };
}

/** Distances from the viewport's edges, as the style sheet's properties of the same names. */
type PopoverPlace = Partial<Record<'top' | 'bottom' | 'left' | 'right', number>> & { 'max-height': number };

const gap = 4;
const edge = 8;
const leastHeight = 160;

/**
 * Where a pop-up menu stands: under its anchor, or over it when it would run under the bottom bar and there is more
 * room above; pushed sideways until it is on the screen. One that fits nowhere keeps a usable height and scrolls.
 */
export function placePopover({ anchor, mayFlip, align, menu, viewport, bars }: PopoverSpace): PopoverPlace {
  const limit = viewport.height - bars.bottom - edge;
  const top = anchor.bottom + gap;
  const below = limit - top;
  const above = anchor.top - bars.top - edge - gap;

  const wanted = align === 'left' ? anchor.left : viewport.width - anchor.right;
  const side = { [align]: Math.max(edge, Math.min(wanted, viewport.width - menu.width - edge)) };

  const overflows = Math.min(menu.height, Math.max(leastHeight, below)) > below;
  return mayFlip && overflows && above > below
    ? { ...side, bottom: viewport.height - anchor.top + gap, 'max-height': Math.max(leastHeight, above) }
    : { ...side, top, 'max-height': Math.max(leastHeight, below) };
}
