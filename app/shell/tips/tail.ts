import { type RefObject, useLayoutEffect } from 'react';
import { oncePerFrame } from '~/lib/dom/layout';

export type Axis = 'x' | 'y';

/** The elements that a popover points at. */
export type Anchors = Element | null | undefined | (Element | null | undefined)[];

/** Where something begins and ends along one axis of the window, in px. */
interface Span {
  start: number;
  end: number;
}

const marginPx = 22;

/** Where along a popover its tail points at the middle of its anchors; never close to an end. */
export function tailPosition({ start, end }: Span, border: number, anchors: Span[]): number {
  const low = Math.min(...anchors.map((anchor) => anchor.start));
  const high = Math.max(...anchors.map((anchor) => anchor.end));
  const middle = (low + high) / 2 - (start + border);
  return Math.max(marginPx, Math.min(end - start - marginPx, middle));
}

function spanOf(element: Element, axis: Axis): Span {
  const { left, right, top, bottom } = element.getBoundingClientRect();
  return axis === 'x' ? { start: left, end: right } : { start: top, end: bottom };
}

/** The popover's edge that faces its anchors. */
function edgeOf(popover: Element, anchor: Element, axis: Axis): 'start' | 'end' {
  const across = axis === 'x' ? 'y' : 'x';
  const middle = ({ start, end }: Span) => start + end;
  return middle(spanOf(anchor, across)) < middle(spanOf(popover, across)) ? 'start' : 'end';
}

const isLaidOut = (element: Element) => {
  const { width, height } = element.getBoundingClientRect();
  return width > 0 || height > 0;
};

/** Keeps the tail's CSS variables up to date as things move. Returns an unsubscribe function. */
function pointTail(popover: HTMLElement, anchors: (popover: HTMLElement) => Anchors, axis: Axis): () => void {
  const property = `--tail-${axis}`;
  const clear = () => {
    delete popover.dataset.tail;
    delete popover.dataset.tailEdge;
    popover.style.removeProperty(property);
  };

  const watched = new Set<Element>([popover]);
  const watch = (element: Element) => {
    if (!watched.has(element)) sizes.observe(element);
    watched.add(element);
  };
  const measure = () => {
    const found = [anchors(popover)].flat().filter((anchor) => anchor instanceof Element);
    found.forEach(watch);
    const shown = found.filter(isLaidOut);
    if (!shown[0]) return clear();
    const spans = shown.map((anchor) => spanOf(anchor, axis));
    const border = axis === 'x' ? popover.clientLeft : popover.clientTop;
    popover.style.setProperty(property, `${tailPosition(spanOf(popover, axis), border, spans)}px`);
    popover.dataset.tail = axis;
    popover.dataset.tailEdge = edgeOf(popover, shown[0], axis);
  };

  const stopped = new AbortController();
  const measureSoon = oncePerFrame(measure, stopped.signal);
  const sizes = new ResizeObserver(measureSoon);
  sizes.observe(popover);
  window.addEventListener('resize', measureSoon, { signal: stopped.signal });
  window.addEventListener('scroll', measureSoon, { capture: true, signal: stopped.signal });
  measure();

  return () => {
    stopped.abort();
    sizes.disconnect();
    clear();
  };
}

/** Points a popover's tail at its anchors for as long as both are on the page. The style sheet draws the tail. */
export function useTailAnchor(
  popover: RefObject<HTMLElement | null>,
  anchors: ((popover: HTMLElement) => Anchors) | undefined,
  axis: Axis = 'x',
): void {
  useLayoutEffect(() => {
    if (anchors && popover.current) return pointTail(popover.current, anchors, axis);
  }, [popover, anchors, axis]);
}
