/*
 * Runs the bars' rules in a real DOM: a made-up thread page and BarsController are rendered
 * together, and scrolls, touches, taps and questions are then played to them. The effect is read
 * from the root element's classes, localStorage, focus and the calls that the fake shell recorded.
 * Input and time are steered through `moments` and a mocked `performance.now`, so no test has to
 * wait out a long pause. The bars' store lives in its module and outlasts each test, so the hooks
 * have to reset it as well as the page.
 */
import { Link, MemoryRouter } from 'react-router';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { render } from '~/shell/ui/render';

/**
 * Static imports are hoisted above this call, so the modules under test are imported dynamically
 * below, to be evaluated with the fake shell already in place.
 */
const shell = installFakeShell({ Screen: { autoBlack: {}, immersive: {}, tick: {} } });
const { BarsController } = await import('./BarsController');
const bars = await import('./bars');
const { moments } = await import('./moments');
const { useQuestionUp } = await import('./useQuestionUp');

const root = document.documentElement;
/**
 * Resolves in a timeout set from an animation frame. Under the faked `setTimeout` of the last test
 * it stays pending until the timers are advanced, which is why that test waits for animation
 * frames instead.
 */
const frame = () => new Promise((done) => requestAnimationFrame(() => setTimeout(done)));
const find = (selector: string) => document.querySelector(selector) as HTMLElement;
const view = () => find('.viewport');
const isHidden = () => root.classList.contains('bars-hidden');

/**
 * Shared by the header's Menu button and the pressed card.
 */
const cardTap = vi.fn();

function Page({ question = '' }) {
  useQuestionUp(question !== '', question);
  return (
    <main
      className="page thread-page"
      style={{ position: 'fixed', inset: 0, display: 'flex', flexDirection: 'column' }}
    >
      <header className="bar">
        <Link to="/t/other">Other</Link>
        <div className="menu-anchor">
          <button type="button" onClick={cardTap}>
            Menu
          </button>
        </div>
      </header>
      <div className="thread" style={{ flex: 1, minHeight: 0, display: 'flex' }}>
        <div className="viewport" style={{ flex: 1, overflow: 'auto' }}>
          <div className="messages" style={{ height: 3_000 }}>
            <p>Plain words</p>
            <p data-swipe-reply="">A message that a swipe answers</p>
            <p data-taps onPointerUp={cardTap}>
              A card that is pressed
            </p>
          </div>
          <div className="footer" style={{ position: 'sticky', bottom: 0 }}>
            <div className="composer">
              <textarea defaultValue="Half a sentence" />
            </div>
            {question && <div className="ask-dock">Which one?</div>}
          </div>
        </div>
      </div>
    </main>
  );
}

const scene = (question?: string) => (
  <MemoryRouter initialEntries={['/t/one']}>
    <Page question={question} />
    <BarsController />
  </MemoryRouter>
);

/** Input that counts as recent however late a busy machine delivers the scroll event. */
const stillScrolling = -60_000;

/** Scrolls the messages, by default as user input, and waits a frame. */
async function scrollBy(px: number, { byUser = true, sinceInput = stillScrolling, grow = 0 } = {}) {
  // `changeBars` stamps this with the current time; clearing it makes the scroll look unrelated to
  // an earlier change of the bars.
  moments.barsChange = Number.NEGATIVE_INFINITY;
  // The default puts the input 60 s into the future, 601 puts it 601 ms into the past, and without
  // a user there has been no input at all.
  moments.scrollInput = byUser ? performance.now() - sinceInput : Number.NEGATIVE_INFINITY;
  const messages = find('.messages');
  messages.style.height = `${messages.offsetHeight + grow}px`;
  view().scrollTop += px;
  await frame();
}

/**
 * `click()` sends no pointer events, so the down and up are dispatched by hand first, 2 px inside
 * the element's corner.
 */
function tap(element: HTMLElement) {
  const { x, y } = element.getBoundingClientRect();
  const at = { bubbles: true, clientX: x + 2, clientY: y + 2, isPrimary: true, pointerId: 1 };
  element.dispatchEvent(new PointerEvent('pointerdown', at));
  element.dispatchEvent(new PointerEvent('pointerup', at));
  element.click();
  return frame();
}

let rerender: Awaited<ReturnType<typeof render>>;
beforeEach(async () => {
  localStorage.clear();
  rerender = await render(scene());
  // Leaves room above, so that a test can also scroll up.
  await scrollBy(500);
  shell.calls.length = 0;
});
// Clearing localStorage would not undo the locks, since the store reads them only when its module
// loads. With `pinned` cleared first, `showBars` takes its other branch and also resets
// `hiddenByScroll` and `questionUp`.
afterEach(() => {
  bars.setLockedOut(false);
  bars.setPinned(false);
  bars.showBars();
});

test("only the user's own scroll folds the bars", async () => {
  // None of these three counts: one has no input, one comes 601 ms after it, and one moves 300 px
  // while the content grows by the same 300 px. The folding then needs more than 48 px, and 48 + 1
  // = 49 is enough.
  await scrollBy(200, { byUser: false });
  await scrollBy(200, { sinceInput: 601 });
  await scrollBy(300, { grow: 300 });
  await scrollBy(48);
  expect(isHidden()).toBe(false);
  await scrollBy(1);
  expect(isHidden()).toBe(true);
  expect(find('.bar').offsetHeight).toBe(0);
  // The conversation holds its text.
  await scrollBy(-56, { byUser: false });

  const backByScroll = vi.fn();
  window.addEventListener('mivora:bars-back-by-scroll', backByScroll, { once: true });
  await scrollBy(-49);
  expect(isHidden()).toBe(false);
  expect(backByScroll).toHaveBeenCalledOnce();

  // Switching this off also unfolds the bars, and from then on even 400 px of the user's own
  // scrolling leaves them alone.
  bars.setFullScreenOnScroll(false);
  await scrollBy(400);
  expect(isHidden()).toBe(false);
});

test('a page that scrolls the document also folds its bars', async () => {
  await rerender(
    <MemoryRouter initialEntries={['/threads']}>
      <main className="page">
        <header className="bar" />
        <ul style={{ height: 3_000 }} />
      </main>
      <BarsController />
    </MemoryRouter>,
  );
  for (const px of [10, 49]) {
    // `scrollBy` moves only `.viewport`, which this page lacks, so the input is marked here before
    // each step of the window.
    moments.scrollInput = performance.now() - stillScrolling;
    window.scrollBy(0, px);
    await frame();
  }
  expect(isHidden()).toBe(true);
});

test("a pull up at a thread's foot raises its composer, one down brings all bars back", async () => {
  const touch = (type: string, clientY: number) => {
    const finger = new Touch({ identifier: 1, target: view(), clientY });
    view().dispatchEvent(new TouchEvent(type, { bubbles: true, touches: type === 'touchend' ? [] : [finger] }));
  };
  const pull = (from: number, to: number) => {
    touch('touchstart', from);
    const { scrollTop } = view();
    // An iPhone's page gives way past its end.
    if (to < from) Object.defineProperty(view(), 'scrollTop', { configurable: true, value: scrollTop + 60 });
    touch('touchmove', to);
    touch('touchend', to);
    Reflect.deleteProperty(view(), 'scrollTop');
  };
  await scrollBy(60);
  const now = performance.now();
  // The clock stands still from here, so the pulls come exactly 150 and 250 ms after the jump to
  // the end. The first, 100 px long, leaves `raised` at 0, while the later one of 73 px raises the
  // composer.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(now);
  await scrollBy(9_000, { byUser: false });
  clock.mockReturnValue(now + 150);
  pull(600, 500);
  expect(root.classList.contains('bars-tucked')).toBe(true);
  clock.mockReturnValue(now + 250);
  pull(600, 527);
  expect(root.classList.contains('box-raised')).toBe(true);
  clock.mockRestore();
  pull(100, 141);
  expect(isHidden()).toBe(false);
});

test('a tap on plain content ends full screen, also when it is locked', async () => {
  bars.setPinned(true);
  // Brings the first paragraphs into view for the taps. The lock keeps the bars hidden despite
  // this scroll up.
  await scrollBy(-500);
  await tap(find('.messages p:last-child'));
  expect([isHidden(), cardTap.mock.calls.length]).toEqual([true, 1]);
  await tap(find('[data-swipe-reply]'));
  expect(isHidden()).toBe(true);
  await tap(find('.messages p'));
  expect([isHidden(), localStorage.getItem('mivora.fullScreen')]).toEqual([false, null]);
});

test('full screen on scroll is off while it is locked out, and switching it on ends that', () => {
  // A missing value counts as switched on, so the `false` below can come only from the lock.
  localStorage.removeItem('mivora.fullScreenOnScroll');
  bars.setLockedOut(true);
  expect(bars.fullScreenOnScroll()).toBe(false);
  bars.setFullScreenOnScroll(true);
  expect([bars.fullScreenOnScroll(), bars.readBars().lockedOut]).toEqual([true, false]);
});

test('the two locks exclude each other and are reported to the phone', async () => {
  bars.setLockedOut(true);
  // `setPinned` first lifts the lockout, which releases the black screen for a moment: hence held
  // true, false, true in the expected calls. `unpinKeepHidden` releases it once more, and its
  // second step adds no call because neither lock changes.
  bars.setPinned(true);
  expect(localStorage.getItem('mivora.fullScreenLockedOut')).toBeNull();
  bars.unpinKeepHidden();
  expect(isHidden()).toBe(true);
  await frame();
  expect(shell.calls).toEqual([
    ...[true, false, true].map((held) => ['Screen.autoBlack', { held }]),
    ['Screen.immersive', { on: true }],
    ['Screen.autoBlack', { held: false }],
    ['Screen.immersive', { on: false }],
  ]);
});

test('a question keeps the bars hidden until the page changes', async () => {
  await rerender(scene('one'));
  expect(root.classList.contains('question-up')).toBe(true);
  // The question stays open on the new page. It is the change of path that makes BarsController
  // clear `questionUp`.
  find('.bar a').click();
  await expect.poll(isHidden).toBe(false);
});

test('the full-screen tip is neither shown nor counted while a question is open', async () => {
  localStorage.removeItem('mivora.fullScreenTips3');
  await rerender(scene('one'));
  await frame();
  expect(isHidden()).toBe(true);
  expect(find('.bars-tip')).toBeNull();
  expect(localStorage.getItem('mivora.fullScreenTips3')).toBeNull();

  // Without the lock, closing the question would bring the bars back, and the tip appears only
  // while they are hidden.
  bars.setPinned(true);
  await rerender(scene());
  await expect.poll(() => find('.bars-tip')).not.toBeNull();
});

test('a question waits until the user stops typing', async () => {
  find('textarea').focus({ preventScroll: true });
  await rerender(scene('one'));
  await frame();
  expect(isHidden()).toBe(false);
  find('textarea').blur();
  await expect.poll(isHidden).toBe(true);
});

test('a question waits for whoever has just clicked into an empty box, but not after a send', async () => {
  const box = find('textarea') as HTMLTextAreaElement;
  const change = (text: string) => {
    box.value = text;
    box.dispatchEvent(new InputEvent('input', { bubbles: true }));
  };
  const click = async (msAgo: number) => {
    // Only the tap sees the shifted clock. A dispatched click doesn't move the focus, so that is
    // done separately, once the real time is back.
    const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() - msAgo);
    await tap(box);
    clock.mockRestore();
    box.focus({ preventScroll: true });
  };
  change('');
  await click(0);
  await rerender(scene('one'));
  await frame();
  expect(isHidden()).toBe(false);
  // Text that is typed, then gone, followed by Enter is what a send looks like to the page. The
  // box keeps its focus, yet the question no longer waits.
  change('Yes');
  change('');
  box.dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter', bubbles: true }));
  await expect.poll(isHidden).toBe(true);

  await rerender(scene());
  // A click 19 s old still holds the question back at first, but the hold runs out within the next
  // 3 s, though the box remains focused.
  await click(19_000);
  await rerender(scene('two'));
  await frame();
  expect(isHidden()).toBe(false);
  await expect.poll(isHidden, { timeout: 3_000 }).toBe(true);
});

test('the corner keys replace the header’s keys while the bars are hidden', async () => {
  // Enters full screen without locking it, so the tip shown is of the `fold` kind: counted once,
  // while `locked` is dismissed with a count of 0.
  find('[data-testid="bars-enter"]').click();
  await frame();
  await frame();
  cardTap.mockClear();
  find('[data-testid="bars-menu"]').click();
  expect(cardTap).toHaveBeenCalledOnce();
  expect(find('[data-testid="bars-tip"]').textContent).toContain('Full screen: scrolling down');
  find('[data-testid="tip-never"]').click();
  expect(JSON.parse(localStorage.getItem('mivora.fullScreenTips3') ?? '')).toMatchObject({
    fold: { n: 1, done: true },
    locked: { n: 0, done: true },
  });
  // Each corner key has the class `bars-back`, so the menu key, which comes first, has to be
  // excluded.
  find('.bars-back:not(.bars-menu)').click();
  await frame();
  expect(isHidden()).toBe(false);
});

test('scrolling back while typing hides the keyboard and then restores it, unless a question comes up', async () => {
  // Only the timeouts are faked; animation frames and `performance.now` stay real, so scroll
  // events still arrive by themselves.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const box = find('textarea') as HTMLTextAreaElement;
  const height = vi.spyOn(window.visualViewport as VisualViewport, 'height', 'get').mockReturnValue(300);
  const scrolled = () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done)));
  try {
    box.focus();
    box.setSelectionRange(2, 5);
    moments.scrollInput = 0;
    // A space typed into the box must not pass for the key that scrolls a page.
    box.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', bubbles: true }));
    expect(moments.scrollInput).toBe(0);

    view().scrollTop = 9_000;
    await scrolled();
    moments.scrollInput = performance.now() - stillScrolling;
    const end = view().scrollTop;
    // An iPhone's page gives way past its end, and springs back.
    for (const value of [end + 60, end]) {
      Object.defineProperty(view(), 'scrollTop', { configurable: true, value });
      view().dispatchEvent(new Event('scroll'));
    }
    Reflect.deleteProperty(view(), 'scrollTop');
    expect(document.activeElement).toBe(box);

    for (const px of [-10, -49]) {
      // Not awaited, because its promise needs a timeout that fires only when the timers are
      // advanced.
      void scrollBy(px);
      await scrolled();
    }
    expect([document.activeElement === box, isHidden()]).toEqual([false, true]);
    expect(root.classList.contains('scroll-peek')).toBe(true);
    vi.advanceTimersByTime(1_100);
    // Restarts the wait: 1,100 ms after this scroll the box is still without focus, though 2,200
    // ms have passed since the first, and 100 ms more bring the focus, the bars and the selection
    // back.
    void scrollBy(-100);
    await scrolled();
    vi.advanceTimersByTime(1_100);
    expect(document.activeElement).not.toBe(box);
    vi.advanceTimersByTime(100);
    expect([document.activeElement === box, isHidden()]).toEqual([true, false]);
    expect([box.selectionStart, box.selectionEnd]).toEqual([2, 5]);
    expect(root.classList.contains('scroll-peek')).toBe(false);

    for (const px of [-10, -49]) {
      void scrollBy(px);
      await scrolled();
    }
    expect(root.classList.contains('scroll-peek')).toBe(true);
    // The question ends the peek for good, so the full 1,200 ms pass without the focus returning.
    void rerender(scene('one'));
    await scrolled();
    expect(root.classList.contains('scroll-peek')).toBe(false);
    vi.advanceTimersByTime(1_200);
    expect(document.activeElement).not.toBe(box);
  } finally {
    height.mockRestore();
    vi.useRealTimers();
  }
});
