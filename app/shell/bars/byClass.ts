/**
 * The elements of the page with one of some classes. A long conversation holds tens of thousands of elements: a query by
 * a longer selector takes milliseconds there, and this next to nothing.
 */
export const byClass = (...names: string[]): HTMLElement[] =>
  names
    .flatMap((name) => [...document.getElementsByClassName(name)])
    .filter((element) => element instanceof HTMLElement);

/** The same, only of what belongs to the page's own content. */
export const inPage = (...names: string[]): HTMLElement[] =>
  byClass(...names).filter((element) => element.closest('.page') !== null);
