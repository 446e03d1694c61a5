export type UpOrDown = 'ArrowUp' | 'ArrowDown';

/** Whether an element lies over what scrolls, as a header, a player or a floating key does. */
export const isBar = (element: Element): boolean => /fixed|sticky/.test(getComputedStyle(element).position);

export const isScroller = (element: Element): boolean =>
  element.scrollHeight > element.clientHeight + 1 &&
  (element === document.documentElement || /auto|scroll/.test(getComputedStyle(element).overflowY));

export function canScroll(element: Element, key: UpOrDown): boolean {
  const { scrollTop, scrollHeight, clientHeight } = element;
  return isScroller(element) && (key === 'ArrowUp' ? scrollTop : scrollHeight - clientHeight - scrollTop) > 1;
}

/** The innermost of an element and its ancestors, up to `outermost`, for which a condition holds. */
export function closest(element: Element | null, outermost: Element, holds: (one: Element) => boolean): Element {
  let at = element;
  while (at && at !== outermost && !holds(at)) at = at.parentElement;
  return at ?? outermost;
}
