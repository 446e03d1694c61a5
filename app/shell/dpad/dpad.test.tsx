/*
 * Runs the arrow-key navigation in a real browser page: the tests render small layouts, press keys
 * and compare the name of the focused control with the expected one. The navigation is installed
 * for the whole app before each test and removed after it. Document-wide state, namely the focus
 * and the dpad class on the root element, outlives a rendered layout and has to be reset by hand.
 * Many layouts depend on exact heights and scroll positions, so a changed style can take away what
 * a test is there to show.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { Sheet } from '~/shell/overlay/Sheet';
import { render } from '~/shell/ui/render';
import { installDpad } from './dpad';
import { leavesSlider } from './dpadMode';

/**
 * Holds the function that installDpad returned for the running test, so that its listeners can be
 * removed afterwards.
 */
let stop = () => {};
beforeEach(() => {
  // With false, keys would be handled only in menus and in sheets that hold one, and the dpad
  // class would never be set.
  stop = installDpad(true);
});
afterEach(async () => {
  stop();
  // Otherwise the focus would be passed on into the next test.
  (document.activeElement as HTMLElement).blur();
  // A timer of zero length lets work that the blur has queued run while this test's page still
  // stands.
  await new Promise((passed) => setTimeout(passed));
  // Calling stop leaves the class as it is. The slider test at the end expects to start without
  // it.
  document.documentElement.classList.remove('dpad');
});

/**
 * The calls are not cleared between tests, so the counts below hold only while no earlier test
 * clicks Main.
 */
const press = vi.fn();
const keys = (
  <>
    <header style={{ position: 'sticky', top: 0 }}>
      <button type="button">First</button>
    </header>
    <button type="button" onClick={press}>
      Main
    </button>
    <br />
    <textarea aria-label="Words" defaultValue="ab" />
    <div aria-hidden="true">
      <button type="button">Hidden</button>
    </div>
  </>
);
/**
 * The label comes first because an input has no text content. The last operator also catches an
 * empty text, not just a missing one.
 */
const focused = () => (document.activeElement?.ariaLabel ?? document.activeElement?.textContent) || 'nothing';
/** Whether a key is kept from the browser, which would scroll. */
const isPrevented = (key: string) =>
  !document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));

test('arrows move the focus, Enter clicks, and a pointer ends the mode', async () => {
  await render(keys);
  // Nothing has the focus yet, so this Enter only puts it on Main and is kept from the browser.
  // Without that, the same press would also click, and the count would be 1 instead of 0.
  await userEvent.keyboard('{Enter}');
  expect([focused(), press.mock.calls.length, document.documentElement.className]).toEqual(['Main', 0, 'dpad']);
  // With Main focused, Enter is left to the browser, which clicks. Up with Shift held is ignored,
  // as is any arrow with a modifier key.
  await userEvent.keyboard('{Enter}{Shift>}{ArrowUp}{/Shift}');
  expect([focused(), press.mock.calls.length]).toEqual(['Main', 1]);
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('First');

  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  expect(focused()).toBe('Words');
  // Between the two letters, Up still belongs to the text. Left then takes the caret to position
  // 0, from where Up may leave the field.
  (document.activeElement as HTMLTextAreaElement).setSelectionRange(1, 1);
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Words');
  await userEvent.keyboard('{ArrowLeft}{ArrowUp}');
  expect(focused()).toBe('Main');

  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(document.documentElement.className).toBe('');
});

// Up and Down on a media element are handled in the capture phase, before the browser's own
// controls take them. The event is then marked as prevented, so that the second listener on the
// window doesn't move the focus once more.
test('a sound or a video with its own controls can be reached and left', async () => {
  await render(
    <>
      <button type="button">Above</button>
      <br />
      <audio controls aria-label="Voice note">
        <track kind="captions" />
      </audio>
      <br />
      <button type="button">Below</button>
    </>,
  );
  const way = [];
  // The first Down only finds the place to begin, Above; each later press is one step.
  for (const key of ['Down', 'Down', 'Down', 'Up']) {
    await userEvent.keyboard(`{Arrow${key}}`);
    way.push(focused());
  }
  expect(way).toEqual(['Above', 'Voice note', 'Below', 'Voice note']);
});

test('the arrows begin at the main key in view, unless it lets somebody in', async () => {
  const main = (name: string) => (
    <button type="button" className="key primary">
      {name}
    </button>
  );
  // Both main keys have the same classes and Approve comes first, so it is the box around Approve
  // that makes the difference. Other shows that being first in the document is not enough either.
  await render(
    <>
      <button type="button">Other</button>
      <div className="grant-keys">{main('Approve')}</div>
      {main('Pair')}
    </>,
  );
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Pair');
});

test.each([
  ['a dialog', Sheet],
  ['a menu', PopoverMenu],
])('%s handles the arrow keys itself', async (_, Overlay) => {
  const anchor = { current: document.head };
  await render(
    <>
      {/* Like a notice, these can take the focus even while a sheet is open. */}
      <div data-never-inert>{keys}</div>
      <Overlay label="Places" anchor={anchor} onClose={() => {}}>
        <button type="button">Near</button>
        <button type="button" aria-current="page">
          Here
        </button>
      </Overlay>
    </>,
  );
  // The arrows begin at the entry marked as the current page, though Near comes before it.
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Here');
  // This puts the focus behind the overlay. Such a focus counts as none, so Up doesn't step from
  // Main but begins again in the overlay, at Here. The query needs includeHidden because an open
  // overlay can hide the rest from assistive technology.
  page.getByRole('button', { name: 'Main', includeHidden: true }).element().focus();
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Here');
});

test('in a sheet the focus starts on the content, and Up leads to the close key, but scrolls nothing behind it', async () => {
  await render(
    <Sheet label="Places" onClose={() => {}}>
      <button type="button">Near</button>
    </Sheet>,
  );
  await userEvent.keyboard('{Enter}');
  expect(focused()).toBe('Near');
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Close');
  // Nothing lies above Close, so the key has neither a target nor anything to scroll. It is
  // prevented all the same, because the current layer is not the whole document.
  expect([isPrevented('ArrowUp'), focused()]).toEqual([true, 'Close']);
});

test('Left and Right never scroll the page; Up and Down do when no control is left', async () => {
  await render(<button type="button">Only</button>);
  await userEvent.keyboard('{ArrowDown}');
  // Right is prevented whether or not it finds a target. Down finds neither a control nor a
  // scroller here and is left to the browser.
  expect([isPrevented('ArrowRight'), isPrevented('ArrowDown')]).toEqual([true, false]);
});

test('Left and Right stay within a bar, skipping content under it, and continue through a scrolling row', async () => {
  const box = { width: 40, height: 40 };
  await render(
    <>
      <div style={{ position: 'sticky', top: 0, display: 'flex', justifyContent: 'space-between', width: 300 }}>
        <button type="button" style={box}>
          Back
        </button>
        <div style={{ display: 'flex', overflow: 'auto', width: 60 }}>
          {['One', 'Two', 'Three'].map((name) => (
            <button key={name} type="button" style={{ ...box, flex: 'none' }}>
              {name}
            </button>
          ))}
        </div>
      </div>
      <div className="list" style={{ overflow: 'auto', height: 100 }}>
        <button type="button" style={{ ...box, marginLeft: 100 }}>
          Beneath
        </button>
        <p style={{ height: 900 }} />
      </div>
    </>,
  );
  // Scrolling by 40 lifts Beneath by its own height, to the level of the bar. There it would lie
  // between Back, which ends at 40, and One, which begins at 240, and by distance alone Right
  // would choose it.
  document.querySelector('.list')?.scrollTo(0, 40);
  page.getByRole('button', { name: 'Back' }).element().focus();
  const path = [];
  // The row shows only 60 px: One fits, Two is cut off after 20 and Three lies outside, so the
  // last two steps must reach keys that are not fully in view.
  for (let step = 0; step < 3; step += 1) {
    await userEvent.keyboard('{ArrowRight}');
    path.push(focused());
  }
  expect(path).toEqual(['One', 'Two', 'Three']);
});

/**
 * Pushes the checkbox to the far end of its label. By its own small box it would be out of line
 * with Above, and Down would pass it for Phone, so the test needs the whole labelled row to count.
 */
const rowAtRight = { display: 'flex', justifyContent: 'space-between' };

test('Down visits each labelled row, Enter ticks it, and no arrow changes a value', async () => {
  await render(
    <>
      <button type="button">Above</button>
      <label style={rowAtRight}>
        Tips <input type="checkbox" aria-label="Tips" />
      </label>
      {['Phone', 'Server'].map((name) => (
        <label key={name} style={{ display: 'flex' }}>
          <input type="radio" name="place" aria-label={name} /> {name}
        </label>
      ))}
    </>,
  );
  const ticked = () => [...document.querySelectorAll(':checked')].map(({ ariaLabel }) => ariaLabel);
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}');
  expect(ticked()).toEqual(['Tips']);
  // The last Down has nowhere to go. Left to the browser, it would go round the radio group and
  // tick Phone, so it is prevented because the focus is in a field.
  await userEvent.keyboard('{ArrowDown}{ArrowDown}{Enter}{ArrowDown}');
  expect([focused(), ticked()]).toEqual(['Server', ['Tips', 'Server']]);
});

/** Presses a key until it no longer moves the focus. The page may have to scroll in between. */
async function follow(key: string): Promise<string[]> {
  const path: string[] = [];
  // Ends after 20 presses in a row that leave the focus where it is, which allows for presses that
  // only scroll. The first press is recorded even if nothing moved, so a control that can't be
  // left gives a path of just its own name. Neighbours need different names, or a step between
  // them would count as idle.
  for (let idle = 0; idle < 20; ) {
    await userEvent.keyboard(`{${key}}`);
    idle = focused() === path.at(-1) ? idle + 1 : 0;
    if (!idle) path.push(focused());
  }
  return path;
}

test('Up and Down pass all that scrolls before they reach the bars over it', async () => {
  const row = (name: string, height: number) => (
    <p key={name} style={{ height, margin: 0 }}>
      {/* A key that waits for its request can be reached, too. */}
      <button type="button" aria-disabled={name === 'Two'}>
        {name}
      </button>
    </p>
  );
  await render(
    <>
      <button type="button" style={{ position: 'fixed', top: 0, left: 60 }}>
        Menu
      </button>
      <header>
        <button type="button">Back</button>
      </header>
      <div className="list" style={{ overflow: 'auto', height: 300 }}>
        {['One', 'Two'].map((name) => row(name, 280))}
        <div style={{ position: 'sticky', bottom: 0, background: 'white' }}>{row('Own place', 30)}</div>
        {row('Three', 280)}
        <div style={{ position: 'sticky', bottom: 0, background: 'white' }}>
          {row('Send', 30)}
          {row('Attach', 30)}
        </div>
      </div>
    </>,
  );
  page.getByRole('button', { name: 'Attach' }).element().focus();
  // The rows add up to 930 px in a list of 300, so the browser limits this to 630, the end of the
  // list.
  document.querySelector('.list')?.scrollTo(0, 9_999);
  // Own place sticks to the lower edge while its row is further down, yet it must come between
  // Three and Two, where it stands in the list. Menu is fixed over the page and must not cut the
  // way short.
  expect(await follow('ArrowUp')).toEqual(['Send', 'Three', 'Own place', 'Two', 'One', 'Back']);
  expect(await follow('ArrowDown')).toEqual(['One', 'Two', 'Own place', 'Three', 'Send', 'Attach']);
});

test('Up from a bar leads to the last row with its title in sight, though most of that is under the bar', async () => {
  // The generated box stretches each button's clickable area over its whole row, as the row is the
  // nearest positioned ancestor.
  await render(
    <div className="list" style={{ overflow: 'auto', height: 200 }}>
      <style>{'.list button::after { position: absolute; inset: 0; content: "" }'}</style>
      {['One', 'Two', 'Three', 'Four'].map((name) => (
        <div key={name} style={{ position: 'relative', height: 70 }}>
          <button type="button">{name}</button>
        </div>
      ))}
      <div style={{ position: 'sticky', bottom: 0, height: 100, background: 'white' }}>
        <input aria-label="Ask" />
      </div>
    </div>,
  );
  // The bar covers 100 to 200 of the unscrolled list. Two spans 70 to 140, so its title is in
  // sight while its middle, at 105, is covered. Three begins at 140 and lies wholly beneath.
  page.getByLabelText('Ask').element().focus();
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Two');
});

test('Down from a player’s position leads to Pause, wherever that stands in its row', async () => {
  const key = (name: string, className = '') => (
    <button type="button" className={`skey ${className}`}>
      {name}
    </button>
  );
  await render(
    <>
      <div
        className="seek-line"
        role="slider"
        tabIndex={0}
        aria-label="Position"
        aria-valuenow={0}
        style={{ width: 300, height: 20 }}
      />
      <div style={{ display: 'flex', justifyContent: 'space-between', width: 300 }}>
        {key('Pause', 'main')} {key('Next')} {key('More')}
      </div>
    </>,
  );
  // The slider is 300 px wide and all three keys lie under it. Next, closest to its middle, would
  // win by sideways distance, so Pause has to win as the main key.
  page.getByRole('slider').element().focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Pause');
});

test('no press only scrolls by a few pixels', async () => {
  await render(
    <>
      <div style={{ overflow: 'auto', height: 100 }}>
        <p style={{ height: 106, margin: 0 }}>
          <button type="button">Yes</button>
        </p>
      </div>
      <button type="button">Next</button>
    </>,
  );
  // The box can scroll by just 6 px, from 100 to 106. Spending a press on that would look as if
  // the key had done nothing, so Down goes straight on to Next.
  page.getByRole('button', { name: 'Yes' }).element().focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Next');
});

test('Up rests at the top of a header whose keys differ in height', async () => {
  await render(
    <>
      <button type="button" style={{ position: 'fixed', top: 5, left: 0, height: 46 }}>
        Menu
      </button>
      <header style={{ position: 'sticky', top: 0, height: 55, background: 'white' }}>
        <button type="button" style={{ position: 'absolute', top: 7.5, left: 200, height: 40 }}>
          Refresh
        </button>
      </header>
      <p style={{ height: '200vh' }} />
    </>,
  );
  // With the header at the window's top, the middle of Menu is at 28 and that of Refresh at 27.5.
  // The difference is below the 1 px that is ignored, so neither key counts as above the other and
  // the focus can't swing between them.
  for (const name of ['Menu', 'Refresh']) {
    page.getByRole('button', { name }).element().focus();
    expect(await follow('ArrowUp')).toEqual([name]);
  }
});

test('Up and Down lead through a long text without skipping a line, a link or code', async () => {
  // Every query through window.matchMedia now matches, until the mocks are restored at the end.
  // The object has no other members, so code that listens for changes on it would fail.
  vi.spyOn(window, 'matchMedia').mockReturnValue({ matches: true } as MediaQueryList);
  const text = <p style={{ height: 500, margin: 0 }}>Tides</p>;
  const keyAtRight = { display: 'block', marginLeft: 'auto' };
  const region = (name: string) => ({ role: 'region', 'aria-label': name, tabIndex: 0 });
  await render(
    <div className="list" style={{ overflow: 'auto', height: 400 }}>
      <header style={{ position: 'sticky', top: 0 }}>
        <button type="button">Back</button>
      </header>
      {text}
      <button type="button" style={keyAtRight}>
        Copy
      </button>
      {text}
      See <a href="#tables">the tables</a>
      {text}
      <div {...region('Table')}>
        <p>High water</p>
        <a href="#cell">a cell</a>
        <p>Low water</p>
      </div>
      <div {...region('Code')} style={{ height: 900 }} />
      {text}
      <button type="button" style={keyAtRight}>
        Share
      </button>
      <div style={{ position: 'sticky', bottom: 0, height: 100, background: 'white' }}>
        <button type="button">Send</button>
      </div>
    </div>,
  );
  const list = document.querySelector('.list');
  const places: number[] = [];
  // Notes the scroll position after each press, as keyup bubbles up from the focused control to
  // the list. Idle presses add equal positions, which do no harm.
  list?.addEventListener('keyup', () => places.push(list.scrollTop));
  page.getByRole('button', { name: 'Copy' }).element().focus();
  expect(await follow('ArrowDown')).toEqual(['Copy', 'the tables', 'Table', 'a cell', 'Code', 'Share', 'Send']);
  // The way up is not the exact reverse: a region takes the focus before the link inside it in
  // both directions, so Table comes before a cell here, too.
  expect(await follow('ArrowUp')).toEqual(['Share', 'Code', 'Table', 'a cell', 'the tables', 'Copy', 'Back']);
  // The first position is compared with itself and gives 0. The bar leaves less than 300 of the
  // 400 px free, so steps below 200 keep some of the text already read in sight.
  expect(Math.max(...places.map((place, at) => Math.abs(place - (places[at - 1] ?? place))))).toBeLessThan(200);
  vi.restoreAllMocks();
});

test('Up passes a conversation that is too short to scroll before it reaches the title over it', async () => {
  await render(
    <>
      <button type="button" style={{ marginLeft: 200 }}>
        Title
      </button>
      <div className="viewport">
        <button type="button">Steps</button>
        <br />
        <button type="button" style={{ marginLeft: 200 }}>
          More
        </button>
      </div>
    </>,
  );
  // Title is exactly above More, while Steps stands far to the left. Alignment alone would lead
  // straight to Title, so what is inside the viewport has to be tried first.
  page.getByRole('button', { name: 'More' }).element().focus();
  expect(await follow('ArrowUp')).toEqual(['Steps', 'Title']);
});

test('the arrows begin at an open question, and don’t lead under it', async () => {
  await render(
    <div style={{ overflow: 'auto', height: 300 }}>
      <button type="button">Covered</button>
      <p style={{ height: 400 }} />
      <div className="ask-dock" style={{ position: 'sticky', bottom: 0, height: 300, background: 'white' }}>
        <button type="button">Answer</button>
      </div>
    </div>,
  );
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Answer');
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Answer');
  // The dock is as high as the list and covers this button. The element found at the button's
  // middle belongs to the dock, so Up starts afresh at the question instead of stepping from the
  // covered control.
  page.getByRole('button', { name: 'Covered' }).element().focus({ preventScroll: true });
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Answer');
});

test('Up does not leave the window for a key above a bar that fills it', async () => {
  await render(
    <div style={{ overflow: 'auto', height: '100vh' }}>
      <p style={{ height: '200vh' }} />
      <div style={{ position: 'sticky', bottom: 0, height: '100vh', background: 'white' }}>
        <button type="button" style={{ position: 'absolute', bottom: '100%' }}>
          To the bottom
        </button>
        <button type="button">Answer</button>
      </div>
    </div>,
  );
  // The other key sits on top of a bar as high as the window, and so above the window's upper
  // edge.
  page.getByRole('button', { name: 'Answer' }).element().focus();
  expect(await follow('ArrowUp')).toEqual(['Answer']);
});

test('a place with the focus is where the arrows go on, and Enter does nothing there', async () => {
  await render(
    <>
      <button type="button">Above</button>
      <p tabIndex={-1}>Answered</p>
      <section tabIndex={-1} aria-label="Row">
        <button type="button">Inside</button>
      </section>
    </>,
  );
  document.querySelector('p')?.focus();
  // The paragraph can't be pressed, but it does hold the focus, so Enter doesn't look for a first
  // control either.
  await userEvent.keyboard('{Enter}');
  expect(focused()).toBe('Answered');
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Above');
  // The section has a control inside, so the arrows begin there. The paragraph had none, and Up
  // went on from its box.
  document.querySelector('section')?.focus();
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Inside');
});

test('a field scrolls the page for Up when nothing above it is near, and keeps its value', async () => {
  await render(
    <>
      <button type="button">Top</button>
      <p style={{ height: '200vh' }} />
      <input type="number" defaultValue={5} aria-label="Days" />
    </>,
  );
  page.getByLabelText('Days').element().focus();
  // Days comes first in the path because the first press only scrolls. The browser would use the
  // same key to raise the value to 6.
  expect(await follow('ArrowUp')).toEqual(['Days', 'Top']);
  expect(document.querySelector('input')?.value).toBe('5');
});

test('Right leads from the end of a row to a key in the corner, and Left back to where it came from', async () => {
  await render(
    <>
      {['One', 'Two', 'Three'].map((name) => (
        <p key={name}>
          <button type="button">{name}</button>
        </p>
      ))}
      <div className="bars-corner" style={{ position: 'fixed', right: 0, bottom: 0 }}>
        <button type="button">Full screen</button>
      </div>
    </>,
  );
  page.getByRole('button', { name: 'Two' }).element().focus();
  await userEvent.keyboard('{ArrowRight}');
  expect(focused()).toBe('Full screen');
  // Three may well be nearer to the corner than Two, so this return can't rest on distance.
  await userEvent.keyboard('{ArrowLeft}');
  expect(focused()).toBe('Two');
});

test('Left and Right leave a text field once it is empty', async () => {
  await render(
    <>
      <input aria-label="Answer" defaultValue="a" /> <button type="button">Dictate</button>
    </>,
  );
  await userEvent.keyboard('{ArrowDown}{ArrowRight}');
  expect(focused()).toBe('Answer');
  // The Right before this left the caret behind the letter, so Backspace empties the field.
  await userEvent.keyboard('{Backspace}{ArrowRight}');
  expect(focused()).toBe('Dictate');
});

test('Left and Right move a slider, and Down leaves it', async () => {
  await render(
    <div style={{ display: 'grid' }}>
      <input type="range" defaultValue={50} />
      <button type="button">Below</button>
    </div>,
  );
  // Right raises the value from 50 to 51. If Down reached the slider as well, it would be 50
  // again.
  await userEvent.keyboard('{ArrowDown}{ArrowRight}{ArrowDown}');
  expect([document.querySelector('input')?.value, focused()]).toEqual(['51', 'Below']);
});

test.each([
  ['horizontal', ['ArrowUp', 'ArrowDown']],
  ['vertical', ['ArrowLeft', 'ArrowRight']],
])('a %s slider gives up %o, but only in arrow-key navigation', (ariaOrientation, across) => {
  const currentTarget = Object.assign(document.createElement('div'), { ariaOrientation });
  const arrows = ['ArrowUp', 'ArrowDown', 'ArrowLeft', 'ArrowRight'];
  const leaving = () => arrows.filter((key) => leavesSlider({ key, currentTarget }));
  // Without the dpad class a slider keeps all four arrows. The class is set by hand below, as no
  // key is pressed here.
  expect(leaving()).toEqual([]);
  document.documentElement.classList.add('dpad');
  expect(leaving()).toEqual(across);
});
