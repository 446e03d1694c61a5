/*
 * Checks that an open date sheet moves its day names on when the user returns after midnight,
 * while the date in the field stays the same.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { leaveAndReturn } from '~/lib/testing/leaveAndReturn';
import { render } from '~/shell/ui/render';
import { DateSheet } from './DateSheet';

afterEach(() => vi.useRealTimers());

test('the morning after, “Tomorrow” is the day after that, and what was chosen stays', async () => {
  // Only Date is faked, so real timers still drive the retries of the assertions. Month 0 is
  // January.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2030, 0, 5, 22) });
  const ignore = () => {};
  await render(
    <DateSheet kind="deadline" present={undefined} busy={false} outcome={null} onSave={ignore} onClose={ignore} />,
  );
  const date = page.getByLabelText('Date', { exact: true });
  leaveAndReturn(() => vi.setSystemTime(new Date(2030, 0, 6, 7)));
  // 6 January was tomorrow when the sheet opened, and is today now.
  await expect.element(page.getByRole('button', { name: 'Today' })).toHaveAttribute('aria-pressed', 'true');
  await expect.element(date).toHaveValue('2030-01-06');
  await page.getByRole('button', { name: 'Tomorrow' }).click();
  await expect.element(date).toHaveValue('2030-01-07');
});
