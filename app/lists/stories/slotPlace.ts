import { moveTray, type TrayGeometry } from '~/core/native/sites/storiesTray';
import { oncePerFrame, onViewportResize, viewportHeight } from '~/lib/dom/layout';
import { isPageVisible } from '~/lib/dom/visibility';
import { pageSelector } from '~/shell/pageSelectors';

const usualHeight = 120;
/** Catches the moves that no event announces. */
const recheckMs = 700;

/** How high a slot is, in px, for a row of stories of some height. */
export const trayHeight = (rowHeight = 0) =>
  rowHeight > 0 ? Math.round(Math.min(260, Math.max(60, rowHeight + 16))) : usualHeight;

/** Where a slot is now. The tray lies above the whole page, so it must not show while something covers the slot. */
export function slotGeometry(slot: Element): TrayGeometry {
  const { x, y, width, height, top, bottom } = slot.getBoundingClientRect();
  const clipTop = Math.max(0, document.querySelector(pageSelector.header)?.getBoundingClientRect().bottom ?? 0);
  const clipBottom = viewportHeight();
  const isInView = width > 0 && bottom > clipTop && top < clipBottom;
  const visible = isInView && isPageVisible() && !document.querySelector(pageSelector.overlays);
  return { x, y, width, height, clipTop, clipBottom, visible, vw: innerWidth };
}

/** Keeps the tray over its slot until `signal` aborts. Returns a function that asks for one more move. */
export function followSlot(slot: Element, signal: AbortSignal): () => void {
  const move = oncePerFrame(() => moveTray(slotGeometry(slot)), signal);
  const sizes = new ResizeObserver(move);
  sizes.observe(slot);
  const changes = new MutationObserver(move);
  const attributeFilter = ['aria-modal', 'role', 'class', 'hidden'];
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter });
  addEventListener('scroll', move, { capture: true, passive: true, signal });
  // A hidden page gets no frames, so this move cannot wait for one.
  document.addEventListener('visibilitychange', () => moveTray(slotGeometry(slot)), { signal });
  const stopResizes = onViewportResize(move);
  const timer = setInterval(move, recheckMs);

  signal.addEventListener('abort', () => {
    sizes.disconnect();
    changes.disconnect();
    stopResizes();
    clearInterval(timer);
  });
  return move;
}
