/*
 * Checks in a real browser that rows stay at the same screen position through a layout change, for
 * the page's own scrolling and for an inner scroller, which `keepInPlace` handles on separate
 * paths.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '~/shell/ui/render';
import { keepInPlace } from './keepInPlace';

const find = (testId: string) => page.getByTestId(testId).element() as HTMLElement;
const rowsTop = () => Math.round(find('rows').getBoundingClientRect().top);

test.each(['none', 'auto'] as const)('a page keeps its place when its header goes, with anchoring %s', async (mode) => {
  await render(
    <div style={{ overflowAnchor: mode }}>
      <header data-testid="header" style={{ height: 56 }} />
      <div data-testid="rows" style={{ height: 5_000 }} />
    </div>,
  );
  scrollTo(0, 300);
  const before = rowsTop();
  // Without anchoring, losing the 56px header lifts the rows, so the page must scroll back from
  // 300 to 244.
  keepInPlace(document.documentElement, () => find('header').toggleAttribute('hidden'));
  expect(rowsTop()).toBe(before);
});

test('a scroller keeps its place when it makes room for the corner keys', async () => {
  await render(
    <div data-testid="scroller" style={{ height: 300, overflow: 'auto' }}>
      <div data-testid="rows" style={{ height: 5_000 }} />
    </div>,
  );
  const scroller = find('scroller');
  scroller.scrollTop = 300;
  const before = rowsTop();
  // The padding pushes the rows down 108px, so `scrollTop` must go from 300 to 408.
  keepInPlace(scroller, () => scroller.style.setProperty('padding-top', '108px'));
  expect(rowsTop()).toBe(before);
});
