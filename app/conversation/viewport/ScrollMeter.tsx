import { type RefObject, useEffect, useRef } from 'react';
import { oncePerFrame } from '~/lib/dom/layout';
import { useStore } from '~/lib/store';
import type { ScrollEdges } from './ScrollEdges';

const leastTrackPx = 48;
const leastThumbPx = 24;
/** Kept free at the top while earlier messages can still be loaded. */
const moreAbovePx = 14;

/** Positions the thumb. The meter spans the space between the header and the footer. */
function draw(meter: HTMLElement, view: HTMLElement, more: boolean): void {
  const padding = Number.parseFloat(getComputedStyle(view).paddingTop);
  const track = view.clientHeight - padding - (meter.parentElement?.offsetHeight ?? 0);
  const most = view.scrollHeight - view.clientHeight;
  meter.hidden = most < 2 || track < leastTrackPx;
  if (meter.hidden) return;
  const above = more ? moreAbovePx : 0;
  const thumb = Math.max(leastThumbPx, Math.round(((track - above) * view.clientHeight) / view.scrollHeight));
  const part = Math.min(1, Math.max(0, view.scrollTop / most));
  meter.dataset.at = String(Math.round(part * 100));
  meter.style.height = `${track}px`;
  const { style } = meter.firstElementChild as HTMLElement;
  style.height = `${thumb}px`;
  style.translate = `0 ${Math.round(above + part * (track - above - thumb))}px`;
}

interface ScrollMeterProps {
  viewport: RefObject<HTMLElement | null>;
  edges: ScrollEdges;
  /** Earlier messages can still be loaded. */
  more: boolean;
}

/** Shows the scroll position on touch screens, where the view has no scroll bar. */
export function ScrollMeter({ viewport, edges, more }: ScrollMeterProps) {
  const meter = useRef<HTMLDivElement>(null);
  const moving = useStore(edges.edges, (now) => now.moving);
  useEffect(() => {
    const view = viewport.current;
    const element = meter.current;
    if (!view || !element?.parentElement) return;
    const listeners = new AbortController();
    const redraw = oncePerFrame(() => draw(element, view, more), listeners.signal);
    redraw();
    const sizes = new ResizeObserver(redraw);
    // The messages are the first of its children, the footer the last.
    for (const part of [view, ...view.children]) sizes.observe(part);
    view.addEventListener('scroll', redraw, { passive: true, signal: listeners.signal });
    return () => {
      listeners.abort();
      sizes.disconnect();
    };
  }, [viewport, more]);
  return (
    <div
      ref={meter}
      className={`scroll-meter${moving ? ' moving' : ''}${more ? ' more' : ''}`}
      aria-hidden="true"
      data-testid="scroll-meter"
    >
      <div className="scroll-meter-thumb" />
    </div>
  );
}
