/*
 * Checks that a part appears once its code arrives, and immediately when mounted again.
 */
import { expect, test } from 'vitest';
import { render } from '~/lib/testing/render';
import { lazyPart } from './lazyPart';

test('a part that has been loaded renders at once, another one when its code is here', async () => {
  const LazyPart = lazyPart(async () => () => <p>Here</p>);
  const redraw = await render(<LazyPart />);
  await expect.poll(() => document.body.textContent).toContain('Here');
  await LazyPart.load();
  await redraw(null);
  const drawn = redraw(<LazyPart />);
  // `drawn` is awaited only after the check, so one microtask must suffice.
  await Promise.resolve();
  expect(document.body.textContent).toContain('Here');
  await drawn;
});
