/*
 * Drives `useLongPress` in a real browser, once with Enter on focused buttons and once with
 * hand-made pointer events. Holding the first button mounts a second one that takes the focus, so
 * a single held key passes from one control to the other. Two shared mocks record short presses
 * and holds by button name, and are cleared before each test.
 */
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { trackFocus } from '~/shell/focus/trackFocus';
import { render } from '~/shell/ui/render';
import { useLongPress } from './useLongPress';

const press = vi.fn();
const hold = vi.fn();

beforeEach(() => {
  trackFocus();
  press.mockClear();
  hold.mockClear();
});

/** Holding it opens a key that can be held, too. */
function Keys({ ms }: { ms?: number }) {
  const [open, setOpen] = useState(false);
  const openSecond = () => {
    hold('first');
    setOpen(true);
  };
  const first = useLongPress(openSecond, { ms });
  const second = useLongPress(() => hold('second'), { ms });
  return (
    <>
      <button type="button" onClick={() => press('first')} {...first}>
        First
      </button>
      {open && (
        // biome-ignore lint/a11y/noAutofocus: as a menu does
        <button type="button" autoFocus onClick={() => press('second')} {...second}>
          Second
        </button>
      )}
    </>
  );
}

test('on a key with a long press, Enter presses when it comes up, and does what a finger’s long press does when held', async () => {
  // However slow the browser is, this is a short press.
  const draw = await render(<Keys ms={60_000} />);
  page.getByText('First').element().focus();
  await userEvent.keyboard('{Enter>}');
  expect(press).not.toHaveBeenCalled();
  await userEvent.keyboard('{/Enter}');
  expect(press.mock.calls).toEqual([['first']]);

  await draw(<Keys ms={20} />);
  // It repeats for long enough to reach the second key, too.
  await userEvent.keyboard('{Enter>200/}');
  await expect.element(page.getByText('Second')).toHaveFocus();
  // The later repeats and the keyup land on the second button. A repeat starts no wait, and a
  // keyup counts only on the control where the wait began, so the one press is still the earlier
  // one.
  expect(press).toHaveBeenCalledOnce();
  expect(hold.mock.calls).toEqual([['first']]);
});

test('a press that is released in time is no hold, however late a busy page hears of it', async () => {
  await render(<Keys ms={50} />);
  const key = page.getByText('First').element();
  const send = (type: string) => key.dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true }));
  send('pointerdown');
  setTimeout(() => send('pointerup'), 60);
  const busyUntil = performance.now() + 100;
  // Blocks the thread until 100 ms, when both timers are overdue. The 50 ms hold timer runs first
  // but only queues another timer; the 60 ms one then delivers the release, which clears it.
  while (performance.now() < busyUntil);
  await new Promise((done) => setTimeout(done, 100));
  expect(hold).not.toHaveBeenCalled();
});
