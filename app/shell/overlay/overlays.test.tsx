/*
 * Checks what overlays do together: the stack that Escape, the phone's back key and a browser's
 * close watcher all work on, the focus moving in and out, presses on the scrim, and where a menu
 * is placed. Most tests open a menu and then a sheet from it, and close them in turn. The stack,
 * the back handler and the key listeners belong to the page and not to a test, so each handler set
 * here is also removed.
 */
import { useRef, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { installDpad } from '~/shell/dpad/dpad';
import { render } from '~/shell/ui/render';
import { closeTopOverlay, setBackHandler } from './backStack';
import { PopoverMenu, placePopover } from './PopoverMenu';
import { Sheet } from './Sheet';
import { uncoverPage } from './uncoverPage';

/**
 * The menu stays mounted under its sheet, and closing the sheet leads back to the menu. Two closes
 * are therefore needed to reach 'nothing', which lets the tests count them.
 */
function MenuAndSheet() {
  const key = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState<'nothing' | 'menu' | 'sheet'>('nothing');
  return (
    <>
      <button type="button" ref={key} onClick={() => setOpen('menu')}>
        Open
      </button>
      {open !== 'nothing' && (
        <PopoverMenu anchor={key} label="The menu" onClose={() => setOpen('nothing')}>
          <button type="button" onClick={() => setOpen('sheet')}>
            More
          </button>
        </PopoverMenu>
      )}
      {open === 'sheet' && (
        <Sheet label="The sheet" onClose={() => setOpen('menu')}>
          <p>Words to select</p>
        </Sheet>
      )}
    </>
  );
}

test('overlays close in order, the last opened first', async () => {
  await render(<MenuAndSheet />);
  await page.getByRole('button', { name: 'Open' }).click();
  await page.getByRole('button', { name: 'More' }).click();
  await expect.element(page.getByRole('dialog', { name: 'The sheet' })).toHaveFocus();

  // An input method is asked to take back its suggestion, not the sheet to close.
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', isComposing: true }));
  // Had the composing Escape closed the sheet, this one would close the menu as well, and the next
  // check would fail.
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('menu', { name: 'The menu' })).toBeInTheDocument();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // True means that the press was used: the menu was still on the stack.
  expect(window.__mivoraBack?.()).toBe(true);
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  // The menu leaves the back stack in an effect, a moment after it has left the page.
  await expect.poll(() => window.__mivoraBack?.()).toBe(false);
});

test('the page is uncovered by closing menus as well as sheets', async () => {
  await render(<MenuAndSheet />);
  await page.getByRole('button', { name: 'Open' }).click();
  await page.getByRole('button', { name: 'More' }).click();
  await uncoverPage(async () => {});
  // query() looks once without retrying, so the menu must be gone by the time uncoverPage has
  // settled.
  expect(page.getByRole('menu').query()).toBeNull();
  await expect.element(page.getByRole('button', { name: 'Open' })).toHaveFocus();
});

test('a phone browser’s Back closes one overlay at a time, and Escape doesn’t count twice', async () => {
  const watchers: CloseWatcher[] = [];
  // Records each watcher as it is made. A watcher serves for one close and is then replaced, so
  // the last one is the one that may be active.
  class Watcher extends CloseWatcher {
    constructor() {
      super();
      watchers.push(this);
    }
  }
  // Must come before anything opens, as the first overlay on the stack creates the watcher.
  vi.stubGlobal('CloseWatcher', Watcher);
  onTestFinished(() => void vi.unstubAllGlobals());
  const goBack = () => watchers.at(-1)?.requestClose();

  await render(<MenuAndSheet />);
  await page.getByRole('button', { name: 'Open' }).click();
  await page.getByRole('button', { name: 'More' }).click();
  await expect.element(page.getByRole('dialog')).toBeInTheDocument();
  // A field that uses Escape itself.
  const own = (event: KeyboardEvent) => event.stopPropagation();
  // Stops the key at the document, before closeOnEscape hears it on the window. noteEscape listens
  // there in the capture phase and has already run, so a close that the browser asks of the
  // watcher is known to come from Escape and closes no overlay.
  document.addEventListener('keydown', own, { once: true });
  await userEvent.keyboard('{Escape}');
  // Leaves time for a late close, which would take the sheet away.
  await new Promise((passed) => setTimeout(passed, 50));
  await expect.element(page.getByRole('dialog')).toBeInTheDocument();

  goBack();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(page.getByRole('menu')).toBeInTheDocument();
  goBack();
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  // With nothing open, Back is the browser's again.
  await expect.poll(() => window.__mivoraBack?.()).toBe(false);
  const closed = vi.fn();
  // The last watcher is closed or destroyed by now, so asking it to close must fire no event.
  watchers.at(-1)?.addEventListener('close', closed);
  goBack();
  expect(closed).not.toHaveBeenCalled();
});

test('arrow keys lead into a menu, and its key has the focus again afterwards', async () => {
  onTestFinished(installDpad(false));
  await render(<MenuAndSheet />);
  await userEvent.keyboard('{Tab}{Enter}{ArrowDown}');
  await expect.element(page.getByRole('button', { name: 'More' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByRole('button', { name: 'Open' })).toHaveFocus();
  // They drive the menu alone: the page still takes scrolls and taps for what they are.
  expect(document.documentElement).not.toHaveClass('dpad');
});

// The line break puts Archive below Rename, so that there is something further down to move to:
// the first press reaches Rename, the second Archive.
test('arrow keys lead through a menu in a sheet, too', async () => {
  onTestFinished(installDpad(false));
  await render(
    <Sheet label="Actions" onClose={() => {}}>
      <div role="menu">
        <button type="button">Rename</button>
        <br />
        <button type="button">Archive</button>
      </div>
    </Sheet>,
  );
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(page.getByText('Archive')).toHaveFocus();
});

test('the menu of a hidden key hangs from its stand-in', async () => {
  const anchor = { current: document.createElement('button') };
  await render(
    <>
      <button type="button" data-testid="bars-menu" style={{ position: 'fixed', top: 60, right: 20, height: 40 }} />
      <PopoverMenu anchor={anchor} label="The menu" onClose={() => {}}>
        <p>Words</p>
      </PopoverMenu>
    </>,
  );
  const { top, right } = page.getByRole('menu').element().getBoundingClientRect();
  expect([top, window.innerWidth - right]).toEqual([104, 20]);
});

test('Escape goes on to the page while nothing is open', async () => {
  const heard = vi.fn();
  document.addEventListener('keydown', heard, { once: true });
  await userEvent.keyboard('{Escape}');
  // Read after the key press is over, because closeOnEscape hears the event on the window, later
  // than this listener on the document.
  expect(heard.mock.calls[0]?.[0].defaultPrevented).toBe(false);
});

test('only a press that begins on the dimmed area closes a sheet', async () => {
  const close = vi.fn();
  await render(
    <Sheet label="The sheet" onClose={close}>
      <p>Words to select</p>
    </Sheet>,
  );
  const scrim = document.querySelector('.sheet-wrap') as HTMLElement;
  const press = (on: Element) => on.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));

  // Like selecting text and letting go outside the sheet: the click lands on the scrim, but the
  // press began in the content.
  press(page.getByText('Words to select').element());
  scrim.click();
  expect(close).not.toHaveBeenCalled();
  press(scrim);
  scrim.click();
  expect(close).toHaveBeenCalledOnce();
});

test('a back handler gives up only its own place', () => {
  const older = setBackHandler(() => false);
  const newer = setBackHandler(() => true);
  // The newer handler is in place by now, so removing the older one must leave it alone.
  older();
  // No overlay is open, so the true that follows can come only from the handler.
  expect(closeTopOverlay()).toBe(false);
  expect(window.__mivoraBack?.()).toBe(true);
  newer();
  expect(window.__mivoraBack?.()).toBe(false);
});

/**
 * The common case; a row replaces whole properties of it, so a row that gives insets has to give
 * all four sides.
 */
const space = {
  mayFlip: true,
  align: 'right' as const,
  menu: { width: 200, height: 300 },
  viewport: { width: 360, height: 800 },
  insets: { top: 0, right: 0, bottom: 0, left: 0 },
};
/**
 * A square anchor of 40 px. By default its right edge is at 340, which leaves 20 in a window 360
 * wide.
 */
const anchorAt = (top: number, left = 300) => ({ top, bottom: top + 40, left, right: left + 40 });

test.each([
  ['under its anchor', { anchor: anchorAt(100) }, { right: 20, top: 144, 'max-height': 648 }],
  ['over it near the foot', { anchor: anchorAt(700) }, { right: 20, bottom: 104, 'max-height': 688 }],
  ['never above a stand-in', { anchor: anchorAt(700), mayFlip: false }, { right: 20, top: 632, 'max-height': 160 }],
  [
    'over its anchor in a low window',
    { anchor: anchorAt(80), viewport: { width: 360, height: 213 } },
    { right: 20, top: 45, 'max-height': 160 },
  ],
  [
    'clear of a notch',
    { anchor: anchorAt(100, 320), insets: { top: 0, right: 59, bottom: 21, left: 59 } },
    { right: 67, top: 144, 'max-height': 627 },
  ],
  ['pushed onto the screen', { anchor: anchorAt(100, 40) }, { right: 152, top: 144, 'max-height': 648 }],
])('a menu stands %s', (_, at, place) => {
  expect(placePopover({ ...space, ...at })).toEqual(place);
});
