import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import * as v from 'valibot';
import { sameJson } from '~/lib/data/records';
import { classNames } from '~/lib/dom/classNames';
import { oncePerFrame, onViewportResize } from '~/lib/dom/layout';
import { createStore, storedStore, textCodec } from '~/lib/store';
import { swipeSpeed } from '~/shell/gestures/press';
import type { OnVertical } from '~/shell/gestures/useSwipeAway';
import { pageClass, pageSelector } from '~/shell/pageSelectors';
import { makePageRoom } from './pageRoom';
import './notices.css';

const edges = ['top', 'bottom'] as const;
type Edge = (typeof edges)[number];

/** The screen edge at which the notices show. */
export const noticesEdge = storedStore<Edge>('mivora.noticesEdge', v.picklist(edges), 'top', textCodec);
/** How far the user has dragged the notices up or down, in px. */
export const noticesDrag = createStore(0);

const farEnoughPx = 120;

/** Lets the notices follow a drag. One that is far or fast enough takes them to the other edge. */
export const moveNoticesEdge: OnVertical = (dy, ended, speed = 0) => {
  noticesDrag.set(ended ? 0 : dy);
  if (!ended) return;
  const atTop = noticesEdge.get() === 'top';
  const away = atTop ? dy : -dy;
  if (away >= farEnoughPx || (away > 0 && speed >= swipeSpeed)) noticesEdge.set(atTop ? 'bottom' : 'top');
};

const gapPx = 8;
const mostBetweenBarsPx = 16;
/** It floats under the header. A notice must not hide its code, nor vanish from over its Approve key mid-tap. */
const banner = pageSelector.signinBanner;
/** Somebody writes there, as in a search above a list. */
const focusedField = ':is(input, textarea):focus';
const bars: Record<Edge, string> = {
  top: `${pageSelector.topBars}, ${pageSelector.serverStrip}, ${focusedField}, ${banner}`,
  bottom: pageSelector.bottomBars,
};

/** The distance from an edge of the window that clears the page's bars there, in px; undefined without bars. */
function placeBeside(elements: Element[], edge: Edge): number | undefined {
  const shown = elements
    .map((element) => ({ box: element.getBoundingClientRect(), floats: element.matches(banner) }))
    .filter(({ box }) => box.height > 0);
  if (edge === 'bottom') {
    const highest = Math.min(...shown.map(({ box }) => box.top));
    return shown.length > 0 ? Math.max(0, Math.round(window.innerHeight - highest + gapPx)) : undefined;
  }
  // Only bars stacked from the top of the screen count, and what floats.
  const lowest = shown.reduce(
    (end, { box, floats }) => (floats || box.top < end + mostBetweenBarsPx ? Math.max(end, box.bottom) : end),
    0,
  );
  return lowest ? Math.round(lowest + gapPx) : undefined;
}

interface Place {
  /** From the window's edge, in px. */
  distance?: number;
  /** The key in the window's top corner is at the same height. */
  besideKey: boolean;
}

function isBesideKey(top: number, height: number): boolean {
  const key = document.querySelector(`.${pageClass.topCorner}`)?.getBoundingClientRect();
  return key !== undefined && key.height > 0 && key.top < top + height && key.bottom > top;
}

/** Reports the place now and whenever the bars move, except during a drag. Returns an unsubscribe function. */
function followPlace(frame: Element, edge: Edge, onChange: (place: Place) => void): () => void {
  const stopped = new AbortController();
  const watched = new WeakSet<Element>();

  const watch = (element: Element) => {
    if (watched.has(element)) return;
    watched.add(element);
    sizes.observe(element);
  };
  const measure = () => {
    if (noticesDrag.get() !== 0) return;
    // First, since it moves what would be in the way.
    const { height } = frame.getBoundingClientRect();
    makePageRoom(edge, frame, height);
    const elements = [...document.querySelectorAll(bars[edge])].filter((element) => !frame.contains(element));
    elements.forEach(watch);
    const pages = frame.parentElement?.querySelectorAll(':scope > .page') ?? [];
    for (const page of pages) children.observe(page, { childList: true });
    const distance = placeBeside(elements, edge);
    onChange({ distance, besideKey: edge === 'top' && isBesideKey(distance ?? 0, height) });
  };
  const measureSoon = oncePerFrame(measure, stopped.signal);
  const sizes = new ResizeObserver(measureSoon);
  sizes.observe(frame);
  // Bars come and go beside a page and right in it, while each streamed word changes something further down.
  const children = new MutationObserver(measureSoon);
  if (frame.parentElement) children.observe(frame.parentElement, { childList: true });
  window.addEventListener('scroll', measureSoon, { capture: true, passive: true, signal: stopped.signal });
  const unsubscribe = [onViewportResize(measureSoon), noticesDrag.subscribe(measureSoon)];
  measure();

  return () => {
    stopped.abort();
    sizes.disconnect();
    children.disconnect();
    for (const stop of unsubscribe) stop();
    makePageRoom(edge, frame, 0);
  };
}

interface NoticeFrameProps {
  shown: boolean;
  edge: Edge;
  /** How far the user has dragged it up or down, in px. */
  drag?: number;
  className?: string;
  children: ReactNode;
}

/** Positions something over the page, clear of its bars, and moves the page's content out from under it. */
export function NoticeFrame({ shown, edge, drag, className, children }: NoticeFrameProps) {
  const frame = useRef<HTMLDivElement>(null);
  const [{ distance, besideKey }, setPlace] = useState<Place>({ besideKey: false });
  useLayoutEffect(() => {
    const stand = (next: Place) => setPlace((now) => (sameJson(now, next) ? now : next));
    if (shown && frame.current) return followPlace(frame.current, edge, stand);
  }, [edge, shown]);

  const dragged = drag ? { translate: `0 ${drag}px`, transition: 'none' } : {};
  return (
    <div
      ref={frame}
      className={classNames('notices', className, edge === 'bottom' && 'at-bottom', besideKey && 'beside-key')}
      data-edge={edge}
      data-never-inert
      role="status"
      aria-live="polite"
      style={{ [edge]: distance, ...dragged }}
    >
      {children}
    </div>
  );
}
