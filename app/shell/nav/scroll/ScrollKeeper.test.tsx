/*
 * Scrolls down a list of 100 rows of 40px, empties it and lets it come back, to check where the
 * keeper puts the window. The tests begin with leaveAndReturn, which hands over the running keeper
 * and the tops of two rows as measured before leaving. What happens next, be it late rows, user
 * input or a scroll by other code, decides whether the keeper goes on.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { ScrollKeeper } from './ScrollKeeper';

const rows = Array.from({ length: 100 }, (_, at) => `Row ${at}`);
const main = document.createElement('main');

const link = (name: string) => `<a href="/${name}" style="display: block; height: 40px">${name}</a>`;
const keys = (name: string) =>
  `<li style="height: 40px"><button>${name}</button><button aria-label="More"></button></li>`;

function show(names: string[], row = link): void {
  main.innerHTML = names.map(row).join('');
}

const topOf = (name: string) =>
  [...main.children].find(({ textContent }) => textContent === name)?.getBoundingClientRect().top;

beforeEach(() => document.body.append(main));
afterEach(() => main.remove());

/** Scrolls the list down, replaces it with an empty page, and returns. */
async function leaveAndReturn(row = link) {
  const keeper = new ScrollKeeper(document.documentElement);
  show(rows, row);
  scrollTo(0, 2_000);
  // Read before the list is emptied, since the place is taken from the rows in sight.
  const { place } = keeper;
  const left = ['Row 55', 'Row 65'].map(topOf);
  show([]);
  keeper.returnTo(place);
  await expect.poll(() => scrollY).toBe(0);
  return { keeper, left };
}

test.each([
  ['as they were', rows],
  ['below new ones', ['New 1', 'New 2', 'New 3', ...rows]],
  ['below new ones, without links', ['New 1', 'New 2', 'New 3', ...rows], keys],
  ['after one of them has moved to the top', ['Row 60', ...rows.filter((name) => name !== 'Row 60')]],
])('the rows that arrive late come back to their place: %s', async (_, names, row = link) => {
  const { keeper, left } = await leaveAndReturn(row);
  show(names, row);
  // Three new rows add 120px above, so the window must scroll 120px further to give Row 65 the
  // same top.
  await expect.poll(() => topOf('Row 65')).toBe(left[1]);
  // Only rows that lie above the one that has moved are pushed down by it.
  expect(topOf('Row 55')).toBe((left[0] ?? 0) + (names[0] === 'Row 60' ? 40 : 0));
  // Otherwise its frame loop and window listeners would run on into the next test.
  keeper.stop();
});

test('once the user has touched the page, it stays where it is', async () => {
  const { keeper } = await leaveAndReturn();
  window.dispatchEvent(new WheelEvent('wheel'));
  expect(keeper.isKeeping).toBe(false);
  show(rows);
  // A keeper that still followed the page would scroll within this frame.
  await new Promise(requestAnimationFrame);
  expect(scrollY).toBe(0);
});

test('other code, such as a screen reader, can scroll what has come back', async () => {
  const { keeper, left } = await leaveAndReturn();
  show(rows);
  // The keeper must have recorded the new height first: it takes a scroll for someone else's only
  // while the height is unchanged.
  await expect.poll(() => topOf('Row 65')).toBe(left[1]);
  scrollTo(0, 500);
  await expect.poll(() => keeper.isKeeping).toBe(false);
  expect(scrollY).toBe(500);
});
