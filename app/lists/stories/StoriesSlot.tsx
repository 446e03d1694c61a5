import { useEffect, useEffectEvent, useRef, useState } from 'react';
import {
  hideTray,
  moveTray,
  onTrayRow,
  onTrayState,
  showTray,
  type TrayGeometry,
  type TraySource,
} from '~/core/native/sites/storiesTray';
import { translate, useTranslate } from '~/i18n/runtime';
import { oncePerFrame, onViewportResize, viewportHeight } from '~/lib/dom/layout';
import { isPageVisible } from '~/lib/dom/visibility';
import { pageSelector } from '~/shell/pageSelectors';
import { reportTint, reportTrayState, takeTintRequest } from './trayReports';

const usualHeight = 120;
/** Catches the moves that no event announces. */
const recheckMs = 700;

/** How high a slot is, in px, for a row of stories of some height. */
const trayHeight = (rowHeight = 0) =>
  rowHeight > 0 ? Math.round(Math.min(260, Math.max(60, rowHeight + 16))) : usualHeight;

/** Where a slot is now. The tray lies above the whole page, so it must not show while something covers the slot. */
function slotGeometry(slot: Element): TrayGeometry {
  const { x, y, width, height, top, bottom } = slot.getBoundingClientRect();
  const clipTop = Math.max(0, document.querySelector(pageSelector.header)?.getBoundingClientRect().bottom ?? 0);
  const clipBottom = viewportHeight();
  const isInView = width > 0 && bottom > clipTop && top < clipBottom;
  const visible = isInView && isPageVisible() && !document.querySelector(pageSelector.overlays);
  return { x, y, width, height, clipTop, clipBottom, visible, vw: innerWidth };
}

/** Keeps the tray over its slot until `signal` aborts. Returns a function that asks for one more move. */
function followSlot(slot: Element, signal: AbortSignal): () => void {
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

/** Lets the slot take the row's height before its place is reported. */
const tintDelayMs = 1_500;

interface TrayListeners {
  onState: (state: string) => void;
  onRowHeight: (height: number) => void;
}

/** Shows a site's tray over a slot. Returns a function that removes it. */
function runTray(source: TraySource, slot: Element, { onState, onRowHeight }: TrayListeners): () => void {
  const { site } = source;
  const stopped = new AbortController();
  const move = followSlot(slot, stopped.signal);
  let failed = false;
  let tintTimer: ReturnType<typeof setTimeout> | undefined;

  const stopStates = onTrayState((event) => {
    if (event.site !== site) return;
    if (event.state === 'ready') {
      if (event.rowHeight) onRowHeight(event.rowHeight);
      move();
      if (takeTintRequest()) tintTimer = setTimeout(() => reportTint(site, slotGeometry(slot)), tintDelayMs);
    } else {
      failed = true;
      reportTrayState(event);
    }
    onState(event.state);
  });
  const stopRows = onTrayRow((row) => row.site === site && row.height > 0 && onRowHeight(row.height));
  showTray(source, slotGeometry(slot), translate('chats.storiesDone')).catch(
    () => stopped.signal.aborted || onState('error'),
  );

  return () => {
    stopped.abort();
    stopStates();
    stopRows();
    clearTimeout(tintTimer);
    // A page that failed stays loaded, so that "Show what loaded" can reveal it.
    if (!failed) hideTray();
  };
}

interface StoriesSlotProps extends TraySource {
  label: string;
  hidden: boolean;
  state: string;
  onState: (state: string) => void;
}

/** The empty place in the list over which the shell draws a site's row of stories. */
export function StoriesSlot({ site, url, selectors, label, hidden, state, onState }: StoriesSlotProps) {
  const t = useTranslate();
  const slot = useRef<HTMLElement>(null);
  const [rowHeight, setRowHeight] = useState<number>();

  const run = useEffectEvent((element: Element) =>
    runTray({ site, url, selectors }, element, { onState, onRowHeight: setRowHeight }),
  );
  useEffect(() => (slot.current ? run(slot.current) : undefined), []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: hiding the slot is what changes its geometry
  useEffect(() => {
    if (slot.current) moveTray(slotGeometry(slot.current));
  }, [hidden]);

  return (
    <section
      ref={slot}
      className="stories-slot"
      style={{ height: trayHeight(state === 'ready' ? rowHeight : undefined) }}
      hidden={hidden}
      aria-label={label}
      data-testid="stories-tray-slot"
      data-site={site}
      data-state={state}
    >
      {state === 'loading' && t('chats.storiesLoading', { site: label })}
    </section>
  );
}
