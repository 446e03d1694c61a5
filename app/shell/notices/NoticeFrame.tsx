import { type ReactNode, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import * as v from 'valibot';
import { classNames } from '~/lib/dom/classNames';
import { oncePerFrame, onViewportResize, viewportHeight } from '~/lib/dom/layout';
import { createStore, storedStore, textCodec, useStore } from '~/lib/store';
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
const noticesDrag = createStore(0);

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
/** The main stack, which a frame that gives way stays clear of. */
const stacked = '.notices:not(.gives-way)';
/** Somebody writes there, as in a search above a list. */
const focusedField = ':is(input, textarea):focus';
const bars: Record<Edge, string> = {
  top: `${pageSelector.topBars}, ${pageSelector.serverStrip}, ${focusedField}, ${banner}`,
  bottom: pageSelector.bottomBars,
};

/** The distance from an edge of the window that clears the page's bars there, in px; undefined without bars. */
function placeBeside(elements: Element[], edge: Edge): number | undefined {
  const shown = elements
    .map((element) => ({ box: element.getBoundingClientRect(), floats: element.matches(`${banner}, ${stacked}`) }))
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

const pxPerRem = () => Number.parseFloat(getComputedStyle(document.documentElement).fontSize);

interface Place {
  /** From the window's edge, in px. */
  distance?: number;
  /** The height between the page's bars, in rem. */
  free: number;
  /** The key in the window's top corner is at the same height. */
  besideKey: boolean;
}

function isBesideKey(top: number, height: number): boolean {
  const key = document.querySelector(`.${pageClass.topCorner}`)?.getBoundingClientRect();
  return key !== undefined && key.height > 0 && key.top < top + height && key.bottom > top;
}

/** Reports the place now and whenever the bars move, except during a drag. Returns an unsubscribe function. */
function followPlace(frame: Element, edge: Edge, onChange: (place: Place) => void, givesWay = false): () => void {
  const stopped = new AbortController();
  const watched = new WeakSet<Element>();

  const watch = (element: Element) => {
    if (watched.has(element)) return;
    watched.add(element);
    sizes.observe(element);
  };
  const placeAt = (side: Edge) => {
    const elements = [...document.querySelectorAll(givesWay ? `${bars[side]}, ${stacked}` : bars[side])];
    elements.forEach(watch);
    return placeBeside(elements, side);
  };
  const measure = () => {
    if (noticesDrag.get() !== 0) return;
    // First, since it moves what would be in the way.
    const { height } = frame.getBoundingClientRect();
    if (!givesWay) makePageRoom(edge, height, frame);
    const places = { top: placeAt('top'), bottom: placeAt('bottom') };
    const pages = frame.parentElement?.querySelectorAll(':scope > .page') ?? [];
    for (const page of pages) children.observe(page, { childList: true });
    const free = (viewportHeight() - (places.top ?? 0) - (places.bottom ?? 0)) / pxPerRem();
    const besideKey = edge === 'top' && isBesideKey(places.top ?? 0, height);
    onChange({ distance: places[edge], free, besideKey });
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
    if (!givesWay) makePageRoom(edge, 0);
  };
}

interface NoticeFrameProps {
  shown: boolean;
  /** It also stays clear of the notices in the main stack. */
  givesWay?: boolean;
  /** Gets the height that is free between the page's bars, in rem. */
  onRoom?: (free: number) => void;
  children: ReactNode;
}

/** Positions the notices over the page, clear of its bars, at the edge that the user has chosen. */
export function NoticeFrame({ shown, givesWay, onRoom, children }: NoticeFrameProps) {
  const edge = useStore(noticesEdge);
  const drag = useStore(noticesDrag);
  const frame = useRef<HTMLDivElement>(null);
  const [place, setPlace] = useState<number>();
  const [besideKey, setBesideKey] = useState(false);
  const stand = useEffectEvent((next: Place) => {
    setPlace(next.distance);
    setBesideKey(next.besideKey);
    onRoom?.(Math.floor(next.free));
  });
  useLayoutEffect(() => {
    if (shown && frame.current) return followPlace(frame.current, edge, (next) => stand(next), givesWay);
  }, [edge, shown, givesWay]);

  const dragged = drag ? { translate: `0 ${drag}px`, transition: 'none' } : {};
  return (
    <div
      ref={frame}
      className={classNames(
        'notices',
        edge === 'bottom' && 'at-bottom',
        besideKey && 'beside-key',
        givesWay && 'gives-way',
      )}
      data-edge={edge}
      data-never-inert
      role="status"
      aria-live="polite"
      style={{ [edge]: place, ...dragged }}
    >
      {children}
    </div>
  );
}
