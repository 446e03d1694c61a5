import { expect, test, vi } from 'vitest';
import { render } from '~/lib/testing/render';
import { useReadingOn } from './useReadingOn';

const List = ({ reload }: { reload: () => void }) => (
  <button type="button" onClick={useReadingOn({ loading: false, reload })}>
    Add
  </button>
);

test('a list to which something was added is read every 4 s for half a minute, and once after that', async () => {
  const reload = vi.fn();
  await render(<List reload={reload} />);
  // Jobs that repeat run on a common beat of the clock, and this time is on it.
  vi.useFakeTimers({ now: Math.ceil(Date.now() / 60_000) * 60_000 });
  document.querySelector('button')?.click();
  await vi.advanceTimersByTimeAsync(60_000);
  vi.useRealTimers();
  expect(reload).toHaveBeenCalledTimes(9);
});
