/*
 * Checks how a fetched page joins the pages already shown: it is added only when its number
 * follows the last one.
 */
import { expect, test } from 'vitest';
import { withNew, withPage } from './pages';

const page = (number: number, items: string[], more = true) => ({ page: number, items, more });
type Page = ReturnType<typeof page>;
const append = (shown: Page, next: Page) => ({ ...next, items: withNew(shown.items, next.items, String) });

test('pages are counted even when the server leaves their number out, and repeated entries show once', () => {
  // Page 0 counts as 1, so 2 comes next; "b" is in both pages.
  expect(withPage(page(0, ['a', 'b']), page(0, ['b', 'c'], false), 2, append)).toEqual(page(2, ['a', 'b', 'c'], false));
});

test('a later page is dropped when the list has started again at its first', () => {
  const reloaded = page(1, ['a']);
  // After page 1 only page 2 fits, so the very same object comes back.
  expect(withPage(reloaded, page(3, ['e']), 3, append)).toBe(reloaded);
});
