/*
 * Checks that `useNow` reads the clock again on a return to the page.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { useNow } from './clock';
import { leaveAndReturn } from './testing/leaveAndReturn';
import { render } from './testing/render';

const Age = () => <p>{useNow(60)} s</p>;

afterEach(() => vi.useRealTimers());

test('an age is right as soon as the page shows again', async () => {
  // Only `Date` is faked: the 60 s interval runs in real time, too slow to bring the 9 s itself.
  vi.useFakeTimers({ toFake: ['Date'], now: 0 });
  await render(<Age />);
  leaveAndReturn(() => vi.setSystemTime(9_000));
  await expect.element(page.getByText('9 s')).toBeVisible();
});
