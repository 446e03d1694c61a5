/*
 * Drives the seek line with simulated pointers and real keys, and checks the two position helpers
 * on their own. The callbacks of the line all report to one mock, so a test can compare their
 * order as well as their positions. The count of presses behind `isSeekDragging` is shared by the
 * module, so drags here must end or be cancelled to bring it back to zero.
 */
import { type ComponentProps, useRef } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { pressOn } from '~/shell/gestures/testPointer';
import { render } from '~/shell/ui/render';
import { keyTarget, visibleMarks } from './positions';
import { SeekLine } from './SeekLine';
import { isSeekDragging } from './seekDragging';

const told = vi.fn();
beforeEach(() => told.mockClear());

type Props = Partial<ComponentProps<typeof SeekLine>>;
const Line = (props: Props) => (
  <SeekLine
    label="Position"
    dur={100}
    pos={0}
    onMove={(pos) => told('move', pos)}
    onEnd={(pos) => told('end', pos)}
    onCancel={() => told('cancel')}
    {...props}
  />
);

/** A bar as wide as its line, which lies at its top. */
function Bar(props: Props) {
  const surface = useRef<HTMLDivElement>(null);
  const grab = useRef<HTMLDivElement>(null);
  return (
    <div ref={surface} data-testid="bar" style={{ width: 200 }}>
      <Line surface={surface} grab={grab} {...props} />
      <button type="button" style={{ display: 'block', width: 200, height: 60 }} onClick={() => told('pressed')}>
        Near
      </button>
      <div ref={grab} data-testid="grab" style={{ height: 40 }} />
      <div data-testid="far" style={{ height: 40 }} />
    </div>
  );
}
const near = () => page.getByRole('button').element();

test('the line can be dragged on the surrounding bar, and the release does not click', async () => {
  await render(<Bar />);
  const finger = pressOn(near());
  // The press counts before it has become a drag.
  expect(isSeekDragging()).toBe(true);
  // The bar is 200 px wide for 100 s, and the press is at its middle, x = 100. 9 px is within the
  // slop; 20 across and 10 down is a drag, at 120 px or 60 s. After that the height no longer
  // matters: 150 px is 75 s.
  finger.to(9, 0).to(20, 10).to(50, 30);
  expect(finger.lift()).toBe(false);
  expect([told.mock.calls, isSeekDragging()]).toEqual([
    [
      ['move', 60],
      ['move', 75],
      ['end', 75],
    ],
    false,
  ]);
});

test('vertical drags, presses far from the line and presses on other controls do not seek', async () => {
  await render(<Bar />);
  // 15 px down against 5 across gives the press up for good, so the later 90 px do not seek and
  // the click reaches the button.
  expect(pressOn(near()).to(5, 15).to(90, 15).lift()).toBe(true);
  pressOn(page.getByTestId('far').element()).to(50, 0).lift();
  near().setAttribute('data-no-seek', '');
  pressOn(near()).to(50, 0).lift();
  expect(told.mock.calls).toEqual([['pressed'], ['pressed']]);

  // The handle lies below the band around the line, but a drag may begin on it at any height.
  pressOn(page.getByTestId('grab').element()).to(50, 0).cancel();
  expect(told.mock.calls.slice(2)).toEqual([['move', 75], ['cancel']]);
});

test('a mouse that leaves the surface before it drags does not seek when it comes back', async () => {
  await render(<Bar />);
  const mouse = pressOn(near(), { pointerType: 'mouse' });
  // A real `pointerleave` does not bubble. This one has to, from the button to the listener on the
  // bar, and its id must be that of `pressOn`.
  near().dispatchEvent(new PointerEvent('pointerleave', { pointerId: 7, bubbles: true }));
  mouse.to(50, 0);
  expect([told.mock.calls, isSeekDragging()]).toEqual([[], false]);
});

test('a line in its own row seeks at once and snaps to marks', async () => {
  const redraw = await render(<Line tap snap marks={[0, 30, 60]} />);
  const finger = pressOn(page.getByTestId('seek-row').element());
  // The middle is 50 s, which is nearer to 60 than to 30.
  expect(told.mock.calls).toEqual([['move', 60]]);
  await expect.element(page.getByRole('slider')).toHaveClass('dragging');
  // Unmounting in the middle of a drag must cancel it and take its press off the count.
  await redraw(null);
  expect([told.mock.lastCall, isSeekDragging()]).toEqual([['cancel'], false]);
  finger.lift();
});

test('keys move the position; without a duration there is none', async () => {
  const redraw = await render(<Line pos={50} valueText="0:50" />);
  const line = page.getByRole('slider', { name: 'Position' });
  line.element().focus();
  // `pos` stays 50, as nobody feeds the reported positions back. The step is 100 / 20 = 5, and `a`
  // reports nothing.
  await userEvent.keyboard('{ArrowRight}{Home}{End}a');
  expect(told.mock.calls).toEqual([
    ['end', 55],
    ['end', 0],
    ['end', 100],
  ]);
  await redraw(<Line dur={0} />);
  await expect.element(line).toHaveAttribute('tabindex', '-1');
  await expect.element(line).toHaveAttribute('aria-disabled', 'true');
});

test.each([
  ['ArrowRight', 100, { dur: 600 }, 130],
  ['ArrowDown', 3, { dur: 60 }, 0],
  ['ArrowLeft', 20.5, { snap: true }, 10],
  ['ArrowRight', 20.5, { snap: true }, 30],
  ['ArrowUp', 30, { snap: true }, 60],
  ['Enter', 30, {}, undefined],
])('%s from %d moves the position', (key, pos, track, target) => {
  // The marks are out of order on purpose. From 20.5, the mark at 20 is less than a second back,
  // so ArrowLeft goes on to 10.
  const { dur, marks, snap } = { dur: 60, marks: [10, 30, 20], snap: false, ...track };
  expect(keyTarget(key, pos, Math.max(5, dur / 20), { dur, marks, snap })).toBe(target);
});

test('overlapping marks are rendered once', () => {
  // At 2 px per second, 1.2 is only 0.4 px after 1 and is dropped; 0 lies at the very start and
  // 101 beyond the end.
  const track = { dur: 100, snap: false, marks: [0, 1, 1.2, 50, 101] };
  expect(visibleMarks(track, 200)).toEqual([0.01, 0.5]);
  expect(visibleMarks(track, 0)).toEqual([]);
});
