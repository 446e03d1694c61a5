/*
 * Draws small components in a real browser page and checks both what shows and what localStorage
 * then holds, since a tip that is kept back must not use up a showing. Drawing a screen is a
 * visit, drawing `null` ends it, and a changed `sent` is a new occasion. All of them share one
 * waiting list. The last test takes `tailPosition` alone.
 */
import { type ReactNode, StrictMode } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { followViewport } from '~/shell/gestures/keyboard';
import { render } from '~/shell/ui/render';
import { Tip } from './Tip';
import { tailPosition } from './tail';
import { resetTips, setTipsOn } from './tips';
import { useHideTips, useTip } from './useTip';

const key = 'mivora.player.stepTip';
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);
beforeEach(() => {
  localStorage.clear();
  setTipsOn(true);
  // Faked timeouts also run on with real time, so a tip joins without `pass`. Observers and
  // animation frames stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true });
  return () => void vi.useRealTimers();
});

function Screen({ sent = 0 }) {
  const [shown, hide, never] = useTip(key, 3, true, sent);
  return shown ? (
    <Tip name="step-tip" onClose={hide} onNever={never}>
      Hold the key
    </Tip>
  ) : (
    <p>No tip</p>
  );
}
function Full() {
  useHideTips(true);
  return null;
}
/**
 * StrictMode runs a new component's effects twice in development, so a showing counted twice would
 * appear in the stored number.
 */
const screen = (sent?: number) => (
  <StrictMode>
    <Screen sent={sent} />
  </StrictMode>
);
const tip = page.getByText('Hold the key');
const none = page.getByText('No tip');

test('a tip shows on three visits and not on the fourth', async () => {
  const redraw = await render(null);
  for (const visit of ['1', '2', '3']) {
    await redraw(screen());
    await expect.element(tip).toBeVisible();
    expect(localStorage.getItem(key)).toBe(visit);
    await redraw(null);
  }
  await redraw(screen());
  await expect.element(none).toBeVisible();
  resetTips();
  // The reset starts no effect of the tip; the new occasion makes it look at its record again.
  await redraw(screen(1));
  await expect.element(tip).toBeVisible();
});

test('a tip can be closed for now or for good, and a new occasion shows it again', async () => {
  // Not a number, so it reads as 0 showings, and the first one stores 1.
  localStorage.setItem(key, 'abc');
  const redraw = await render(screen());
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(none).toBeVisible();
  expect(localStorage.getItem(key)).toBe('1');
  await redraw(screen(1));
  await page.getByTestId('tip-never').click();
  await redraw(screen(2));
  await expect.element(none).toBeVisible();
  expect(localStorage.getItem(key)).toBe('done');
});

test('a screen without room keeps back a tip that comes later, which loses no showing', async () => {
  // `Full` joins as urgent, so it stays ahead of a tip that joins later. The keys let `Screen`
  // live on without it, and its waiting tip then shows on the same occasion.
  const redraw = await render([<Full key="full" />, <Screen key="screen" />]);
  await expect.element(none).toBeVisible();
  expect(localStorage.getItem(key)).toBeNull();
  await redraw([<Screen key="screen" />]);
  await expect.element(tip).toBeVisible();
});

const Rows = ({ height = 300, question = false, sent = 0 }) => (
  <div className="page">
    <div className="thread">
      <div className="viewport" style={{ height }} />
      <div className="footer">{question && <div className="ask-dock">Which one?</div>}</div>
    </div>
    <input aria-label="Name" />
    <Screen sent={sent} />
  </div>
);

test('a tip goes, uncounted, while the rows are too low, a question is open or the keyboard is up, until its next occasion', async () => {
  const redraw = await render(null);
  const showsNone = async (screen: ReactNode) => {
    await redraw(screen);
    // "No tip" is there from the start, so the timeout that joins the tip must run before the
    // check means anything.
    await pass(100);
    await expect.element(none).toBeVisible();
  };
  // One pixel less than the quarter of the window that `hasRoom` asks for.
  await showsNone(<Rows height={window.innerHeight / 4 - 1} />);
  await showsNone(<Rows />);
  await showsNone(<Rows sent={1} question />);
  followViewport();
  const height = vi.spyOn(window.visualViewport as VisualViewport, 'height', 'get').mockReturnValue(300);
  page.getByRole('textbox').element().focus();
  await showsNone(<Rows sent={2} />);
  height.mockRestore();
  expect(localStorage.getItem(key)).toBeNull();

  await redraw(<Rows sent={3} />);
  await expect.element(tip).toBeVisible();
  expect(localStorage.getItem(key)).toBe('1');
  // The tip is already up, so a later check of `onNoRoom` has to close it, not the one at
  // mounting.
  await showsNone(<Rows sent={3} question />);
});

test('while tips are off none shows and none is counted', async () => {
  setTipsOn(false);
  await render(screen());
  await expect.element(none).toBeVisible();
  expect([localStorage.getItem(key), localStorage.getItem('mivora.tipsOff')]).toEqual([null, '1']);
  setTipsOn(true);
  await expect.element(tip).toBeVisible();
  expect(localStorage.getItem(key)).toBe('1');
  setTipsOn(false);
  await expect.element(none).toBeVisible();
});

function Other({ when = true }) {
  const [shown] = useTip('mivora.songTip', 3, when);
  return shown && <p>Say stop</p>;
}

test('one tip shows at a time: the newest, and one that never showed is not counted', async () => {
  const other = page.getByText('Say stop');
  const both = (when: boolean) => (
    <>
      <Other when={when} />
      <Screen />
    </>
  );
  // The timeouts run in the order of the effects, so `Screen` joins last and wins. Closing it
  // empties the list, and `Other` doesn't move up.
  const redraw = await render(both(true));
  await expect.element(tip).toBeVisible();
  await page.getByRole('button', { name: 'Close' }).click();
  await expect.element(none).toBeVisible();
  await expect.element(other).not.toBeInTheDocument();
  expect(localStorage.getItem('mivora.songTip')).toBeNull();

  await redraw(null);
  await redraw(both(false));
  await expect.element(tip).toBeVisible();
  await redraw(both(true));
  await expect.element(other).toBeVisible();
  await expect.element(none).toBeVisible();
  await redraw(both(false));
  await expect.element(tip).toBeVisible();
  // 1 and 2 for the two visits, and 3 for coming back after `Other` had taken its place.
  expect(localStorage.getItem(key)).toBe('3');
});

test.each([
  ['at the middle of its anchors', { start: 10, end: 210 }, 89],
  ['never close to an end', { start: 95, end: 295 }, 22],
  ['in a popover too narrow for it', { start: 80, end: 110 }, 22],
])('a tail stands %s', (_, popover, place) => {
  const anchors = [
    { start: 80, end: 100 },
    { start: 100, end: 120 },
  ];
  // The anchors' middle is (80 + 120) / 2 = 100; less start and border that gives 89, 4 and 19.
  // The 4 is raised to 22. The narrow popover's upper limit is 30 - 22 = 8, and the margin wins
  // over it.
  expect(tailPosition(popover, 1, anchors)).toBe(place);
});
