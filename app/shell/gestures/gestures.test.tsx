/*
 * Drives the gesture hooks and the tap guards with simulated fingers in a real browser page, and
 * checks which taps and gestures come through. The swipe and long-press tests put a hook around
 * one shared key. There `act` records the gesture and `tap` the key's click, and `lift()` answers
 * whether that click went through. The later tests install a guard on the window, press with
 * `tapAt`, and read the order of effects from a `pressed` array. Their waits matter, since the
 * guards judge a press by how soon it comes after an earlier press or a move.
 */
import { useState } from 'react';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '~/shell/ui/render';
import { isKeyboardUp } from './keyboard';
import { ignoreTouchesOnMovedKeys, noteKeysMoved } from './movedKeys';
import { SortedKeys } from './SortedKeys';
import { ignoreStraySecondTaps } from './secondTap';
import { swallowClickNear } from './swallowClick';
import { pressOn } from './testPointer';
import { useLongPress } from './useLongPress';
import { useSwipeAway } from './useSwipeAway';
import { useSwipeDown } from './useSwipeDown';
import { useSwipeUpDown } from './useSwipeUpDown';

const act = vi.fn();
const tap = vi.fn();

// Both spies are shared by the whole file, and tests compare complete call lists, so calls left
// from an earlier test would fail the next one.
beforeEach(() => {
  act.mockClear();
  tap.mockClear();
});
afterEach(() => vi.useRealTimers());

const box = () => page.getByTestId('box').element() as HTMLElement;
const key = (
  <button type="button" data-testid="box" style={{ width: 200, height: 200 }} onClick={tap}>
    Press
  </button>
);

const Card = ({ vertical = false }) => (
  <div {...useSwipeAway(() => act('away'), vertical ? (...drag) => act(...drag) : undefined)}>{key}</div>
);

// The cases close in on the limits from both sides. 70 pixels in 500 ms is 0.14 pixels per ms and
// does nothing, while the same 70 in 100 ms is 0.7 and dismisses. At 72 pixels even 900 ms is
// enough. Only the wobble and the mainly vertical drag leave the click alone.
test.each([
  ['a wobble is a tap', [9, 9, 20], [], true],
  ['a slow short swipe does nothing', [70, 0, 500], [], false],
  ['a fast short one dismisses', [70, 0, 100], [['away']], false],
  ['a long one dismisses, either direction', [-72, 0, 900], [['away']], false],
  ['up and down the page scrolls', [20, 90, 100], [], true],
] as const)('swipe away: %s', async (_, [x, y, ms], acts, taps) => {
  await render(<Card />);
  expect(pressOn(box()).to(x, y, ms).lift()).toBe(taps);
  expect(act.mock.calls).toEqual(acts);
  expect(tap).toHaveBeenCalledTimes(taps ? 1 : 0);
});

test('swipe away: the card follows the finger, springs back, and passes on a vertical drag', async () => {
  const redraw = await render(<Card />);
  const card = document.querySelector<HTMLElement>('[data-swipe-away]') as HTMLElement;
  const finger = pressOn(box()).to(60, 0);
  // The styles are polled because they need not be there as soon as the pointer event has been
  // sent.
  await expect.poll(() => [card.style.transform, card.style.opacity]).toEqual(['translateX(60px)', '0.75']);
  finger.cancel();
  await expect.poll(() => card.style.transform).toBe('');

  await redraw(<Card vertical />);
  // The drag begins mostly vertical, so its later 50 pixels sideways do not turn it into a
  // dismissal. Each move passes on the distance from where the press began. Lifting repeats the
  // last distance with `true` and a speed: 90 pixels over 100 ms is 0.9.
  pressOn(box()).to(5, -20, 100).to(50, -90, 100).lift();
  expect(act.mock.calls).toEqual([
    [-20, false],
    [-90, false],
    [-90, true, 0.9],
  ]);
});

const Sheet = () => (
  <div data-testid="sheet" {...useSwipeDown(() => act('closed'))} className="sheet">
    <style>{'.sheet { height: 200px; overflow: auto }'}</style>
    {key}
    <input type="range" aria-label="Volume" />
    <p style={{ height: 600 }}>Words</p>
  </div>
);

test('swipe down closes a sheet scrolled to its top, and scrolls it otherwise', async () => {
  await render(<Sheet />);
  const sheet = page.getByTestId('sheet').element();

  pressOn(box()).to(0, -80, 100).lift();
  expect([sheet.scrollTop, act.mock.calls.length]).toEqual([80, 0]);
  // One pixel of scrolling is enough to keep a downward drag from closing the sheet. The next two
  // drags start at the top again, and fail to close it because one begins on the slider and the
  // other is cancelled.
  sheet.scrollTop = 1;
  pressOn(box()).to(0, 200, 100).lift();
  sheet.scrollTop = 0;
  pressOn(page.getByRole('slider').element()).to(0, 200, 100).lift();
  pressOn(box()).to(0, 200, 100).cancel();
  expect(pressOn(page.getByRole('slider').element()).lift()).toBe(true);
  expect(act).not.toHaveBeenCalled();

  // 80 pixels in 900 ms is slow but long enough to close, and the click of that release is
  // suppressed, so the key under the finger does not act as well.
  expect(pressOn(box()).to(0, 80, 900).lift()).toBe(false);
  expect(act.mock.calls).toEqual([['closed']]);
});

const Bar = ({ theirs }: { theirs?: () => boolean }) => (
  <div
    {...useSwipeUpDown(
      () => act('up'),
      () => act('down'),
      { theirs },
    )}
  >
    {key}
  </div>
);

test('swipe up and down: a flick fires once without a click; sideways drags and other controls are ignored', async () => {
  const redraw = await render(<Bar />);
  expect(pressOn(box()).to(0, -80, 900).lift()).toBe(false);
  expect(pressOn(box()).to(0, 40, 50).lift()).toBe(false);
  // The first step goes 30 sideways and only 10 down, which settles the direction. The 200 pixels
  // down that follow therefore count for nothing, and the click stays.
  expect(pressOn(box()).to(30, 10).to(30, 200, 100).lift()).toBe(true);
  await redraw(<Bar theirs={() => true} />);
  expect(pressOn(box()).to(0, 90, 100).lift()).toBe(true);
  expect(act.mock.calls).toEqual([['up'], ['down']]);
});

const Row = ({ holds = true }) => <div {...useLongPress(holds ? () => act('menu') : undefined)}>{key}</div>;

test('a long press is no tap, and only the click of its own release is swallowed', async () => {
  await render(<Row />);
  // Only the two timeout functions are faked, so that the test can step through the hold time
  // while other clocks and frames go on running.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  // The default finger is pressed before the body runs, so the time advanced here passes while it
  // is down.
  const hold = (ms: number, finger = pressOn(box())) => {
    vi.advanceTimersByTime(ms);
    return finger;
  };
  expect(hold(490).lift()).toBe(true);
  // This finger has strayed 8 pixels both ways, about 11 in all, so holding it for 600 ms opens
  // nothing.
  hold(600, pressOn(box()).to(8, 8));
  expect(act).not.toHaveBeenCalled();

  expect(hold(510).lift()).toBe(false);
  expect(act.mock.calls).toEqual([['menu']]);
  // The menu opens again, but this time the release comes without a click. The swallowing must
  // then lapse by itself: 401 ms later a click counts again, or the user's next tap would be lost.
  const late = hold(510);
  window.dispatchEvent(new PointerEvent('pointerup'));
  vi.advanceTimersByTime(401);
  expect(late.lift()).toBe(true);
});

test('a press stays a tap when its hold action goes away before the release', async () => {
  const draw = await render(<Row />);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const finger = pressOn(box());
  // Not awaited: it draws at once, and its promise would wait for a fake timer.
  void draw(<Row holds={false} />);
  // The time passes the 490 to 510 ms in which the hold would have fired. With the action gone,
  // neither the menu nor the swallowing of the click may happen.
  vi.advanceTimersByTime(510);
  expect(finger.lift()).toBe(true);
  expect(act).not.toHaveBeenCalled();
});

test('a click is swallowed only close to where the finger was', async () => {
  await render(key);
  const clickAt = (clientX: number) =>
    box().dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, clientX, clientY: 100 }));
  swallowClickNear(100, 100);
  // `dispatchEvent` answers false when a listener has prevented the click. At 130 it is 30 pixels
  // off and passes, at 120 it is swallowed, and the same click once more passes, because one call
  // swallows one click.
  expect([clickAt(130), clickAt(120), clickAt(120)]).toEqual([true, false, true]);
});

test('the keyboard counts as up when a field has the focus and the viewport has shrunk enough', async () => {
  await render(<input aria-label="Words" />);
  const upAt = (part: number) => {
    vi.stubGlobal('visualViewport', { height: part * window.innerHeight });
    return isKeyboardUp();
  };
  expect(upAt(0.75)).toBe(false);
  page.getByRole('textbox').element().focus();
  // With the window's height as the tallest, 0.75 lies below the limit of 0.8 and 0.85 above it.
  // The same 0.75 gave false before the field had the focus.
  expect([upAt(0.75), upAt(0.85)]).toEqual([true, false]);
  vi.unstubAllGlobals();
});

/**
 * Each key changes in its own way on the first press: it vanishes, asks, loses its role, toggles,
 * covers the page, or does the same again. Presses go into the caller's array instead of state, so
 * that recording one draws nothing anew.
 */
function Rows({ pressed }: { pressed: string[] }) {
  const [rows, setRows] = useState(['a', 'b']);
  const [sure, setSure] = useState(false);
  const [ticked, setTicked] = useState(true);
  const [open, setOpen] = useState(false);
  const remove = (row: string) => {
    pressed.push(row);
    setRows((all) => all.filter((other) => other !== row));
  };
  return (
    <>
      {rows.map((row) => (
        <button key={row} type="button" style={{ display: 'block', height: 40, width: 99 }} onClick={() => remove(row)}>
          {row}
        </button>
      ))}
      <button
        type="button"
        data-sure={sure || undefined}
        style={{ position: 'fixed', left: 0, top: 300, height: 40, width: 99 }}
        onClick={() => (sure ? pressed.push('sure') : setSure(true))}
      >
        ask
      </button>
      <button
        type="button"
        role={ticked ? 'menuitem' : undefined}
        style={{ position: 'fixed', left: 0, top: 400, height: 40, width: 99 }}
        onClick={() => (ticked ? setTicked(false) : pressed.push('opened'))}
      >
        tick
      </button>
      <label style={{ position: 'fixed', left: 0, top: 500, height: 40, width: 99 }}>
        switch <input type="checkbox" onChange={() => pressed.push('switched')} />
      </label>
      <button
        type="button"
        style={{ position: 'fixed', left: 0, top: 600, height: 40, width: 99 }}
        onClick={() => setOpen(true)}
      >
        open
      </button>
      <button
        type="button"
        aria-expanded={false}
        style={{ position: 'fixed', left: 200, top: 0, height: 40, width: 99 }}
        onClick={() => pressed.push('unfolded')}
      >
        unfold
      </button>
      <button
        type="button"
        style={{ position: 'fixed', left: 200, top: 100, height: 40, width: 99 }}
        onPointerDown={() => pressed.push('under')}
      >
        under it
      </button>
      <button
        type="button"
        style={{ position: 'fixed', left: 200, top: 100, height: 40, width: 99 }}
        onPointerDown={({ currentTarget: { style } }) => {
          pressed.push('sent');
          // Hiding the key directly, without waiting for React to draw, uncovers the one beneath
          // before the click of the same tap is sent.
          style.display = 'none';
        }}
      >
        send
      </button>
      {open && (
        // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: a sheet's backdrop
        <div style={{ position: 'fixed', inset: 0 }} onClick={() => pressed.push('closed')} />
      )}
    </>
  );
}

/** Presses whatever is there. */
function tapAt(x: number, y: number, detail = 1, pointerType = 'touch'): void {
  const target = document.elementFromPoint(x, y);
  const at = { bubbles: true, cancelable: true, clientX: x, clientY: y };
  target?.dispatchEvent(new PointerEvent('pointerdown', { ...at, isPrimary: true, pointerType }));
  // The target is looked up anew, because the pointer down may have moved or hidden what was
  // there. The click then lands on what the finger would find when it goes up.
  document.elementFromPoint(x, y)?.dispatchEvent(new MouseEvent('click', { ...at, detail }));
}

test('the second tap of a double tap never hits what has come under the finger, nor a key that does something else now', async () => {
  onTestFinished(ignoreStraySecondTaps());
  const pressed: string[] = [];
  await render(<Rows pressed={pressed} />);
  const tapTwice = async (x: number, y: number) => {
    for (const detail of [1, 2]) {
      tapAt(x, y, detail);
      // The pause lets React draw the result of the first tap, so that the second one meets the
      // changed page.
      await new Promise((done) => setTimeout(done, 50));
    }
  };
  const { x, y } = page.getByRole('button', { name: 'a', exact: true }).element().getBoundingClientRect();
  await tapTwice(x + 20, y + 20);
  await tapTwice(20, 320);
  await tapTwice(20, 420);
  // Only the removal counts: the second tap would otherwise have removed `b`, pushed `sure` and
  // pushed `opened`. `splice(0)` also empties the array for the next group.
  expect(pressed.splice(0)).toEqual(['a']);
  await tapTwice(220, 20);
  await tapTwice(220, 120);
  expect(pressed.splice(0)).toEqual(['unfolded', 'sent']);
  await tapTwice(20, 505);
  await tapTwice(20, 620);
  // A switch may be toggled twice in a row, so both taps count. On the last key, the second tap
  // falls on the new backdrop and must not close it.
  expect(pressed).toEqual(['switched', 'switched']);
});

test('a double tap doesn’t press what comes under the finger before that is lifted', async () => {
  onTestFinished(ignoreStraySecondTaps());
  const pressed: string[] = [];
  await render(<Rows pressed={pressed} />);
  const { style } = page.getByRole('button', { name: 'unfold' }).element() as HTMLElement;
  tapAt(20, 505);
  // This runs during the second tap's pointer down. The press begins on the switch, but by the
  // time of the click the other key lies over it, and neither of them may act.
  window.addEventListener('pointerdown', () => Object.assign(style, { left: 0, top: '500px' }), { once: true });
  tapAt(20, 505);
  expect(pressed).toEqual(['switched']);
});

test.each(['touch', 'mouse'])(
  'a key that counts once does so again while somebody goes on pressing it: %s',
  async (pointer) => {
    onTestFinished(ignoreStraySecondTaps());
    const pressed: string[] = [];
    await render(<Rows pressed={pressed} />);
    // Three presses 250 ms apart give two effects: one is dropped as a stray, but steady pressing
    // is not blocked for good.
    for (const detail of [1, 2, 3]) {
      tapAt(220, 20, detail, pointer);
      await new Promise((done) => setTimeout(done, 250));
    }
    expect(pressed).toEqual(['unfolded', 'unfolded']);
  },
);

test('when the page moves, a tap that comes at once presses only a key that was there before', async () => {
  onTestFinished(ignoreTouchesOnMovedKeys());
  const pressed: string[] = [];
  await render(
    ['stays', 'grows', 'moves'].map((name, at) => (
      <button
        key={name}
        type="button"
        style={{ position: 'fixed', top: 100 + at * 100, left: 50, height: 20 }}
        onClick={() => pressed.push(name)}
      >
        {name}
        {/* A row's key can be touched below its own box, too. */}
        <span style={{ position: 'absolute', inset: '0 0 -30px' }} />
      </button>
    )),
  );
  // This has to come before the styles change, since it measures where the keys stand now.
  noteKeysMoved();
  page.getByText('grows').element().style.height = '60px';
  page.getByText('moves').element().style.top = '400px';
  // 105 and 140 hit the key that stays, the latter below its box, which ends at 120. 205 lies
  // within the old box of the one that grows, but 240 lies below its old end at 220 and is
  // ignored. 405 is ignored too, because that key stood at 300.
  for (const y of [105, 140, 205, 240, 405]) tapAt(55, y);
  await new Promise((done) => setTimeout(done, 500));
  tapAt(55, 405);
  expect(pressed).toEqual(['stays', 'stays', 'grows', 'moves']);
});

test('when rows change places, neither a press under way nor a tap that comes at once hits another one', async () => {
  onTestFinished(ignoreTouchesOnMovedKeys());
  const pressed: string[] = [];
  const rows = (...names: string[]) => (
    <SortedKeys order={names.join()}>
      {names.map((name) => (
        <button key={name} type="button" style={{ display: 'block', height: 50 }} onClick={() => pressed.push(name)}>
          {name}
        </button>
      ))}
    </SortedKeys>
  );
  const redraw = await render(rows('a', 'b', 'c'));
  const { x, y } = page.getByText('b').element().getBoundingClientRect();
  const at = { bubbles: true, cancelable: true, clientX: x + 5, clientY: y + 5, isPrimary: true, pointerType: 'touch' };
  const send = (type: string) =>
    document.elementFromPoint(x + 5, y + 5)?.dispatchEvent(new PointerEvent(type, { ...at, detail: 1 }));
  send('pointerdown');
  // The redraw puts `a` where `b` was while the finger is still down. `SortedKeys` notes the old
  // places just before the page changes, so the click on `a` is swallowed, as it is not the key
  // pressed. The new tap right after it fails as well, because `a` stood elsewhere.
  await redraw(rows('c', 'a', 'b'));
  send('pointerup');
  send('click');
  tapAt(x + 5, y + 5);
  expect(pressed).toEqual([]);
  await new Promise((done) => setTimeout(done, 600));
  tapAt(x + 5, y + 5);
  expect(pressed).toEqual(['a']);
});

test('Enter pressed twice does not answer the question that the first press has asked', async () => {
  onTestFinished(ignoreStraySecondTaps());
  const pressed: string[] = [];
  await render(<Rows pressed={pressed} />);
  const key = page.getByRole('button', { name: 'ask' }).element();
  key.focus();
  // Both presses go to the same focused key, so nothing has moved. What has changed is its
  // meaning, and the second press would push `sure`. After 400 ms the same key may answer.
  await userEvent.keyboard('{Enter}{Enter}');
  expect(pressed).toEqual([]);
  await new Promise((done) => setTimeout(done, 400));
  await userEvent.keyboard('{Enter}');
  expect(pressed).toEqual(['sure']);
});
