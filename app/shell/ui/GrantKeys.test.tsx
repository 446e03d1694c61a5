/*
 * Checks that keys inside `GrantKeys` take a press only after standing 800 ms in one place for one
 * request. A new `of`, or a move that the user didn't scroll, starts the wait again. The tests
 * step a faked clock to either side of that limit and count the calls of `granted`, which all of
 * them share.
 */
import { type ReactNode, useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { moments } from '~/shell/bars/moments';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { GrantKeys } from './GrantKeys';
import { Key } from './Key';
import { render } from './render';

const granted = vi.fn();
beforeEach(() => {
  granted.mockClear();
  moments.scrollInput = Number.NEGATIVE_INFINITY;
  // This clock moves only by `pass`, so 790 ms is exact however long a press takes. Timeouts stay
  // real, which `hold` needs.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] });
});
afterEach(() => void vi.useRealTimers());

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const key = () => page.getByRole('button', { name: 'Allow' }).element() as HTMLButtonElement;

function AllowKey() {
  return (
    <Key {...useLongPress(() => granted('held'), { ms: 50 })} onClick={() => granted('pressed')}>
      Allow
    </Key>
  );
}

/**
 * `above` keeps its slot even when null, so filling it moves the same `GrantKeys` down and doesn't
 * mount a new one.
 */
const keysFor = (of: string, above: ReactNode = null) => (
  <>
    {above}
    <GrantKeys of={of}>
      <AllowKey />
    </GrantKeys>
  </>
);

const pointer = (type: string) => key().dispatchEvent(new PointerEvent(type, { bubbles: true, isPrimary: true }));
const type = (keys: string) => {
  key().focus();
  return userEvent.keyboard(keys);
};
const presses = {
  // By force, since it would wait until the keys are ready.
  click: () => userEvent.click(key(), { force: true }),
  Enter: () => type('{Enter}'),
  Space: () => type(' '),
  'screen reader': async () => key().click(),
  // Holds for 100 ms, past the long press of 50 ms. Dispatched pointer events cause no click, so
  // only "held" can come of it.
  async hold() {
    pointer('pointerdown');
    await new Promise((done) => setTimeout(done, 100));
    pointer('pointerup');
  },
};

test.each(Object.entries(presses))('%s: ignored until the keys have stood there for 800 ms', async (how, press) => {
  const rerender = await render(keysFor('one'));
  await pass(790);
  await press();
  expect(granted).not.toHaveBeenCalled();
  // 790 + 10 = 800 ms, so the ignored press has not started the wait again.
  await pass(10);
  await press();
  expect(granted).toHaveBeenCalledExactlyOnceWith(how === 'hold' ? 'held' : 'pressed');

  await rerender(keysFor('another request'));
  await press();
  await pass(800);
  await rerender(keysFor('another request', <p style={{ height: 60 }}>New</p>));
  await press();
  expect(granted).toHaveBeenCalledOnce();
});

test('a press that began too early doesn’t count when it ends, and the next one does', async () => {
  await render(keysFor('one'));
  pointer('pointerdown');
  await pass(800);
  pointer('pointerup');
  // The click that a browser would send after the pointer goes up. It comes at 800 ms, but its
  // press began at 0.
  key().click();
  expect(granted).not.toHaveBeenCalled();
  await presses.click();
  expect(granted).toHaveBeenCalledOnce();
});

test('scrolling counts as moving, unless the user scrolls', async () => {
  await render(
    <div data-testid="scroller" style={{ height: 300, overflow: 'auto' }}>
      {keysFor('one', <div style={{ height: 100 }} />)}
      <div style={{ height: 2_000 }} />
    </div>,
  );
  const scroller = page.getByTestId('scroller').element();
  await pass(800);
  scroller.scrollTop = 50;
  await presses.Enter();
  expect(granted).not.toHaveBeenCalled();

  await pass(800);
  // Marks the next scroll as the user's own; the one before had no such mark and started the wait
  // again.
  moments.scrollInput = performance.now();
  scroller.scrollTop = 20;
  await presses.Enter();
  expect(granted).toHaveBeenCalledOnce();
});

function Requests() {
  const [[first, ...rest], setWaiting] = useState<string[]>(['Ada', 'Grace']);
  const allow = () => {
    granted(first);
    setWaiting(rest);
  };
  return (
    <GrantKeys of={first ?? ''}>
      <Key onClick={allow}>Allow</Key>
    </GrantKeys>
  );
}

test('of two taps 250 ms apart, the second doesn’t reach the next request', async () => {
  await render(<Requests />);
  await pass(800);
  await presses.click();
  await pass(250);
  await presses.click();
  expect(granted).toHaveBeenCalledExactlyOnceWith('Ada');
  // Grace has now stood there for 250 + 750 = 1,000 ms, though only 750 ms have passed since the
  // ignored tap.
  await pass(750);
  await presses.click();
  expect(granted).toHaveBeenLastCalledWith('Grace');
});
