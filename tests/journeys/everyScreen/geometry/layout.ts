import { pageSelector } from '~/shell/pageSelectors';
import { isWithin, type Rect, shared } from './rects';

const styles = new WeakMap<Element, CSSStyleDeclaration>();

/** A live object, so it is right after a change too. */
export function styleOf(element: Element): CSSStyleDeclaration {
  const style = styles.get(element) ?? getComputedStyle(element);
  styles.set(element, style);
  return style;
}

/** What a notch and round corners cover at the window's sides. */
function readNotches() {
  const probe = document.createElement('div');
  probe.style.cssText = 'position: fixed; left: env(safe-area-inset-left); right: env(safe-area-inset-right)';
  document.body.append(probe);
  const { left, right } = probe.getBoundingClientRect();
  probe.remove();
  return { left, right: document.documentElement.clientWidth - right };
}

const notches = readNotches();

/** The part of the window that can be seen. */
export const windowRect = (): Rect => ({
  left: notches.left,
  top: 0,
  right: document.documentElement.clientWidth - notches.right,
  bottom: innerHeight,
});

/** Neither inert nor folded away. What only a screen reader finds is a pixel wide. */
export function isShown(element: Element): boolean {
  const { width, height } = element.getBoundingClientRect();
  const isRendered = element.checkVisibility({
    opacityProperty: true,
    visibilityProperty: true,
    contentVisibilityAuto: true,
  });
  return isRendered && width > 2 && height > 2 && !element.closest('[inert]');
}

const holdsFixed = ({ transform, translate, scale, filter, backdropFilter, contain }: CSSStyleDeclaration) =>
  [transform, translate, scale, filter, backdropFilter].some((value) => value !== 'none' && value !== '') ||
  /layout|paint|strict|content/.test(contain);

/** The ancestors that an element moves with, and that can cut it: those between it and what it is placed by are not. */
export function holdersOf(element: Element): Element[] {
  const holders: Element[] = [];
  let { position } = styleOf(element);
  for (let parent = element.parentElement; parent && parent !== document.body; parent = parent.parentElement) {
    const style = styleOf(parent);
    if (style.display === 'contents') continue;
    const isPassed = position === 'fixed' || (position === 'absolute' && style.position === 'static');
    if (isPassed && !holdsFixed(style)) continue;
    holders.push(parent);
    ({ position } = style);
  }
  return holders;
}

const isFixed = (element: Element) =>
  styleOf(element).position === 'fixed' || holdersOf(element).some((holder) => styleOf(holder).position === 'fixed');

const letsScroll = (overflow: string) => overflow === 'auto' || overflow === 'scroll';
const scrollsSideways = (element: Element) =>
  letsScroll(styleOf(element).overflowX) && element.scrollWidth > element.clientWidth + 1;
const scrollsDown = (element: Element) =>
  letsScroll(styleOf(element).overflowY) && element.scrollHeight > element.clientHeight + 1;
const scrolls = (element: Element) => scrollsSideways(element) || scrollsDown(element);

const pageScrolls = () => {
  const { scrollHeight, clientHeight } = document.documentElement;
  return scrollHeight > clientHeight + 1 && styleOf(document.documentElement).overflowY !== 'hidden';
};

/** What the user can scroll to move the element, from the inside out. */
export function scrollersOf(element: Element): Element[] {
  const own = holdersOf(element).filter(scrolls);
  return pageScrolls() && !isFixed(element) ? [...own, document.documentElement] : own;
}

/** Two elements with the same one keep their distance. What sticks to a scroller's edge doesn't move with it. */
export function moverOf(element: Element): Element | null {
  let isStuck = false;
  for (const holder of [element, ...holdersOf(element)]) {
    if (holder !== element && scrolls(holder)) {
      if (!isStuck) return holder;
      isStuck = false;
    }
    const { position } = styleOf(holder);
    if (position === 'fixed') return null;
    isStuck ||= position === 'sticky';
  }
  return pageScrolls() && !isStuck ? document.documentElement : null;
}

export interface Cut {
  by: Element | null;
  rect: Rect;
}

const endless = { left: Number.NEGATIVE_INFINITY, right: Number.POSITIVE_INFINITY };
const bottomless = { top: Number.NEGATIVE_INFINITY, bottom: Number.POSITIVE_INFINITY };

/** The boxes that cut off what sticks out of them. Where the user can scroll, nothing is cut. */
export function cutsOf(element: Element): Cut[] {
  const cuts: Cut[] = [];
  let canMoveSideways = false;
  let canMoveDown = pageScrolls() && !isFixed(element);
  for (const holder of [element, ...holdersOf(element)]) {
    canMoveSideways ||= scrollsSideways(holder);
    canMoveDown ||= scrollsDown(holder);
    const { overflowX, overflowY } = styleOf(holder);
    if (overflowX === 'visible' && overflowY === 'visible') continue;
    const { left, top, right, bottom } = holder.getBoundingClientRect();
    const sides = overflowX === 'visible' || canMoveSideways ? endless : { left, right };
    const ends = overflowY === 'visible' || canMoveDown ? bottomless : { top, bottom };
    cuts.push({ by: holder, rect: { ...sides, ...ends } });
  }
  const page = windowRect();
  cuts.push({
    by: null,
    rect: {
      ...(canMoveSideways ? endless : page),
      ...(canMoveDown ? bottomless : { top: page.top, bottom: page.bottom }),
    } as Rect,
  });
  return cuts;
}

/** What can be seen of a part of an element, as everything is scrolled. */
export const seenPart = (element: Element, rect: Rect): Rect =>
  [element, ...holdersOf(element)]
    .filter((holder) => styleOf(holder).overflowX !== 'visible')
    .reduce((part, holder) => shared(part, holder.getBoundingClientRect()), shared(rect, windowRect()));

/** The conversation has a `scrollTo` of its own, which does nothing while the view follows the voice. */
const nativeScroll: (this: Element, to: ScrollToOptions) => void = Element.prototype.scrollTo;

export const scrollElement = (element: Element, to: { left?: number; top?: number }) =>
  nativeScroll.call(element, { ...to, behavior: 'instant' });

/** Scrolls an element's middle to this share of the height of whatever scrolls it. */
export function scrollTo(element: Element, share: number): void {
  for (const scroller of scrollersOf(element)) {
    const view = scroller === document.documentElement ? windowRect() : scroller.getBoundingClientRect();
    const { left, top, width, height } = element.getBoundingClientRect();
    scrollElement(scroller, {
      left: scroller.scrollLeft + left + width / 2 - (view.left + view.right) / 2,
      top: scroller.scrollTop + top + height / 2 - (view.top + (view.bottom - view.top) * share),
    });
  }
}

/** Scrolling that is taken back at once is not noticed by the app. */
export function withoutMoving<T>(scrolled: Element[], run: () => T): T {
  const places = scrolled.map((element) => ({ element, left: element.scrollLeft, top: element.scrollTop }));
  try {
    return run();
  } finally {
    for (const { element, left, top } of places) scrollElement(element, { left, top });
  }
}

const shorten = (text: string) => (text.length > 40 ? `${text.slice(0, 39)}…` : text);

/** What the user would call an element, or else its tag and class. */
export function nameOf(element: Element): string {
  // biome-ignore lint/performance/useDomNodeTextContent: `textContent` joins the words of two lines
  const text = (element as HTMLElement).innerText;
  const name =
    element.getAttribute('aria-label') ||
    text ||
    element.getAttribute('placeholder') ||
    element.getAttribute('title') ||
    '';
  const words = shorten(name.trim().replace(/\s+/g, ' '));
  return words ? `“${words}”` : `<${element.localName} class="${element.getAttribute('class') ?? ''}">`;
}

/** The last opened sheet or menu that covers the window, because what lies behind it is out of reach on purpose; or else the page. */
export const openLayer = (): Element =>
  [...document.querySelectorAll(pageSelector.overlays)].findLast(
    (layer) => isShown(layer) && isWithin(windowRect(), layer.getBoundingClientRect()),
  ) ?? document.body;

/** A line about what just happened, which goes by itself. */
export const isToast = (element: Element): boolean => element.closest('.ui-toast.floating') !== null;
