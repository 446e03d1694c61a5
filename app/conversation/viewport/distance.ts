import { laidOutBox } from './keptPlaces';

/** A vertical range on the screen, in px. */
export interface Span {
  top: number;
  bottom: number;
}

/** The distance in px from the view's position to the bottom. */
export const fromBottom = (view: Element) => view.scrollHeight - view.scrollTop - view.clientHeight;

/** Checks the children only: a selector would search all the rows, which takes milliseconds in a long conversation. */
export const footerOf = (view: HTMLElement) =>
  [...view.children].find((child): child is HTMLElement => child.classList.contains('footer'));

/** The part of the screen in which messages can be seen: from the view's top to its footer. */
export function visibleBand(view: HTMLElement): Span {
  const { top, bottom } = view.getBoundingClientRect();
  return { top, bottom: Math.min(bottom, footerOf(view)?.getBoundingClientRect().top ?? bottom) };
}

/** Calls back whenever the height of the content or of the view itself changes, before it is painted. */
export function onResize(view: HTMLElement, changed: () => void): () => void {
  const observer = new ResizeObserver(changed);
  for (const element of [view, ...view.children]) observer.observe(element);
  return () => observer.disconnect();
}

const insetPx = 8;

/** The scroll position that puts a row at the top of the view. */
export const topOf = (view: HTMLElement, row: HTMLElement): number =>
  Math.max(0, Math.round(laidOutBox(row).top - view.getBoundingClientRect().top + view.scrollTop - insetPx));
