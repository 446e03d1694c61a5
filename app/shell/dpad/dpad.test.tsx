import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { Sheet } from '~/shell/overlay/Sheet';
import { render } from '~/shell/ui/render';
import { installDpad } from './dpad';

let stop = () => {};
beforeEach(() => {
  stop = installDpad();
});
afterEach(() => {
  stop();
  document.documentElement.classList.remove('dpad');
});

const press = vi.fn();
const keys = (
  <>
    <button type="button">First</button>
    <br />
    <button type="button" className="primary" onClick={press}>
      Main
    </button>
    <br />
    <textarea aria-label="Words" defaultValue="ab" />
    <div aria-hidden="true">
      <button type="button">Hidden</button>
    </div>
  </>
);
const focused = () => (document.activeElement?.ariaLabel ?? document.activeElement?.textContent) || 'nothing';

test('arrows walk the page, Enter presses, and a pointer ends the mode', async () => {
  await render(keys);
  await userEvent.keyboard('{Enter}');
  expect([focused(), press.mock.calls.length, document.documentElement.className]).toEqual(['Main', 0, 'dpad']);
  await userEvent.keyboard('{Enter}{Shift>}{ArrowUp}{/Shift}');
  expect([focused(), press.mock.calls.length]).toEqual(['Main', 1]);
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('First');

  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  expect(focused()).toBe('Words');
  (document.activeElement as HTMLTextAreaElement).setSelectionRange(1, 1);
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Words');
  await userEvent.keyboard('{ArrowLeft}{ArrowUp}');
  expect(focused()).toBe('Main');

  document.body.dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  expect(document.documentElement.className).toBe('');
});

test.each([
  ['a dialog', Sheet],
  ['a menu', PopoverMenu],
])('%s keeps the arrows to itself', async (_, Overlay) => {
  const anchor = { current: document.head };
  await render(
    <>
      {keys}
      <Overlay label="Places" anchor={anchor} onClose={() => {}}>
        <button type="button">Near</button>
        <button type="button" aria-current="page">
          Here
        </button>
      </Overlay>
    </>,
  );
  await userEvent.keyboard('{ArrowDown}');
  expect(focused()).toBe('Here');
  page.getByRole('button', { name: 'Main', includeHidden: true }).element().focus();
  await userEvent.keyboard('{ArrowUp}');
  expect(focused()).toBe('Here');
});

test('sideways the page stays in place, up and down it scrolls where nothing is left to reach', async () => {
  await render(<button type="button">Only</button>);
  await userEvent.keyboard('{ArrowDown}');
  const prevented = (key: string) =>
    !document.activeElement?.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true }));
  expect([prevented('ArrowRight'), prevented('ArrowDown')]).toEqual([true, false]);
});
