/** One page of a catalogue, or the pages loaded so far as one. The first is 1; a server may leave the number out. */
export interface Paged {
  page: number;
  more: boolean;
}

export const lastPageOf = ({ page }: Paged) => page || 1;

/** Appends the entries that don't show yet. Catalogues shift between requests, so a page may repeat the one before. */
export function withNew<T>(shown: T[], next: T[], keyOf: (entry: T) => unknown): T[] {
  const known = new Set(shown.map(keyOf));
  return [...shown, ...next.filter((entry) => !known.has(keyOf(entry)))];
}

export const byId = ({ id }: { id?: unknown }) => id;

/** Adds page `number`, unless the list was loaded afresh meanwhile: the pages between would be missing for good. */
export function withPage<Page extends Paged>(
  shown: Page,
  next: Page,
  number: number,
  append: (shown: Page, next: Page) => Page,
): Page {
  if (number !== lastPageOf(shown) + 1) return shown;
  return { ...append(shown, next), page: number, more: next.more };
}
