/*
 * These browser tests mount the composer bar inside a hand-built thread runtime and drive it by
 * keyboard, pointer and direct writes to its stores. What they check is mostly outside the
 * component: classes on the root element, the height kept in local storage, the text store and one
 * shared spy. Height and thin mode live in module state that outlasts a test, so both are reset
 * before each one. Where the bar reacts late, the tests poll or wait for an element before the
 * next step.
 */
import { createRef } from 'react';
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { showStatus } from '~/composer/attach/attachTarget';
import { composerMaxHeight, setComposerHeight } from '~/composer/box/composerHeight';
import { setComposerThin } from '~/composer/box/thin';
import { createComposerText } from '~/composer/composerText';
import { ThreadRuntimeContext, type ViewOptions } from '~/conversation/context/threadRuntime';
import { createVoiceLink } from '~/conversation/voice/input/voiceLink';
import { createStore } from '~/lib/store';
import { pressOn } from '~/shell/gestures/testPointer';
import { render } from '~/shell/ui/render';
import { ComposerBar } from './ComposerBar';

vi.mock('~/core/sessions/drafts/picker', async (original) => ({
  ...(await original<object>()),
  referableConversations: async () => [{ session: 'mats', title: 'Mats Berg’s divorce', people: false }],
}));

const root = document.documentElement;
const stored = () => localStorage.getItem('mivora.composerHeight');

beforeEach(() => {
  setComposerHeight(null);
  setComposerThin(false);
});

/**
 * One spy serves as send, cancel, the send key's press and the other callbacks. A count of its
 * calls is therefore a count of sends only while a test sets off none of the others.
 */
async function showComposer(options: ViewOptions = {}) {
  const text = createComposerText();
  const send = vi.fn();
  const composer = {
    draftKey: '',
    text,
    files: createStore<string[]>([]),
    box: createRef<HTMLTextAreaElement>(),
    handle: {} as never,
  };
  const newChat = {
    holdTip: { shown: false, hide: send, never: send, countSend: send },
    openNewChat: send,
    isWaiting: false,
  };
  const holdTip = { shown: false, countSend: send, hide: send, never: send };
  const sending = {
    ...newChat,
    replyingTo: null,
    setReplyingTo: send,
    takenBack: false,
    setTakenBack: send,
    holdTip,
    openNewChat: send,
  };
  const runtime = {
    options,
    composer,
    viewport: { current: null },
    liveText: { current: null },
    voice: createVoiceLink(),
    isRunning: false,
    asking: false,
  };
  await render(
    <MemoryRouter>
      <ThreadRuntimeContext value={{ ...runtime, send, sendKey: { waits: false, press: send }, cancel: send }}>
        <button type="button" style={{ display: 'block', height: 500 }}>
          Elsewhere
        </button>
        <ComposerBar sending={sending} />
      </ThreadRuntimeContext>
    </MemoryRouter>,
  );
  const box = page.getByRole('textbox');
  // Measured anew on each call, so that `expect.poll(height)` can wait for a resize to take
  // effect.
  const height = () => (box.element() as HTMLElement).offsetHeight;
  return { text, files: composer.files, send, box, height };
}

const grip = () => page.getByTestId('composer-grip');

/** Presses the grip, and drags it up by so many px. */
function drag(up: number): void {
  // With `up` at 0 the finger never moves, so `drag(0)` is a plain tap on the grip. Screen
  // coordinates grow downwards, hence the minus sign.
  const finger = pressOn(grip().element());
  if (up) finger.to(0, -up);
  finger.lift();
}

test('Ctrl+Enter sends, Enter breaks the line, and neither while an input method is composing', async () => {
  const { text, send, box } = await showComposer();
  await expect.element(page.getByRole('button', { name: 'Send' })).toBeDisabled();
  await box.fill('one');
  await userEvent.keyboard('{Enter}two');
  expect(text.get()).toBe('one\ntwo');
  // Browsers report key code 229 for a key press that an input method is handling. Ctrl is held as
  // well, so this event would send if the composing state were overlooked.
  const composing = { key: 'Enter', ctrlKey: true, keyCode: 229, bubbles: true };
  box.element().dispatchEvent(new KeyboardEvent('keydown', composing));
  expect(send).not.toHaveBeenCalled();
  await userEvent.keyboard('{Control>}{Enter}{/Control}');
  expect(send).toHaveBeenCalledOnce();
  await page.getByRole('button', { name: 'Send' }).click();
  expect(send).toHaveBeenCalledTimes(2);
});

test.each([
  { with: 'an agent', toPerson: undefined, offered: true },
  { with: 'people', toPerson: 'Ann', offered: false },
])('references and commands in a chat with $with: $offered', async ({ toPerson, offered }) => {
  const { box } = await showComposer({ slashFor: { session: 's' }, toPerson });
  // The `:not` keeps an open command list from being counted as the list of references.
  for (const [typed, list] of [
    ['@mats', '.mention-list:not(.slash-inline)'],
    ['/', '.slash-inline'],
  ] as const) {
    await box.click();
    await box.fill(typed);
    // A list that is not offered has this time to come all the same.
    if (!offered) await new Promise((go) => setTimeout(go, 200));
    await expect.poll(() => document.querySelector(list) !== null).toBe(offered);
  }
});

test('as a photo arrives, the line below goes and Clear stands where Send was: a touch leaves the words', async () => {
  const { text, files, box } = await showComposer();
  const clear = page.getByRole('button', { name: 'Clear' });
  const line = page.getByText('Sending harbour.jpg…');
  await box.fill('words');
  showStatus('', { text: 'Sending harbour.jpg…' });
  files.set(['/uploads/harbour.jpg']);
  await expect.element(page.getByText('harbour.jpg', { exact: true })).toBeInTheDocument();
  // The chip had to be on screen first: the part that shows it is loaded lazily, and its effect
  // starts ignoring touches when a line it has seen goes away.
  showStatus('', null);
  await expect.element(line).not.toBeInTheDocument();
  clear.element().dispatchEvent(new PointerEvent('click', { pointerType: 'touch', bubbles: true }));
  expect(text.get()).toBe('words');
  // This is a mouse click, which the guard lets through even within its 500 ms, so the words go
  // now.
  await clear.click();
  expect(text.get()).toBe('');
});

test('the grip sizes the box; one line lasts for as long as there is text', async () => {
  const { text, box, height } = await showComposer();
  await box.fill('words');
  const oneLine = height();
  drag(100);
  await expect.poll(height).toBe(oneLine + 100);
  expect(stored()).toBe(String(oneLine + 100));
  expect(root).not.toHaveClass('composer-fold');

  // This would leave the box 5 px above one line, yet it settles on exactly one line. That state
  // is temporary: the stored height stays, and emptying the text brings it back.
  drag(-95);
  await expect.poll(height).toBe(oneLine);
  expect(root).not.toHaveClass('composer-thin');
  expect(stored()).toBe(String(oneLine + 100));
  text.set('');
  await expect.poll(height).toBe(oneLine + 100);

  // Two taps in a row drop the stored height, and the composer may fold again.
  drag(0);
  drag(0);
  await expect.poll(stored).toBeNull();
  expect(root).toHaveClass('composer-fold');
});

test('the size menu works with the keyboard', async () => {
  await showComposer();
  const menu = page.getByRole('menu');
  const choose = async (name: string) => {
    (grip().element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await menu.getByText(name).click();
    await expect.element(menu).not.toBeInTheDocument();
  };
  await choose('Expand');
  expect(stored()).toBe(String(composerMaxHeight()));
  // Thin leaves the stored height alone, so the chosen size isn't lost by switching.
  await choose('Thin');
  expect(stored()).toBe(String(composerMaxHeight()));
  expect(root).toHaveClass('composer-thin', 'composer-fold');

  // Nothing focuses the grip here. Enter opens the menu only because focus went back to the grip
  // when the menu closed.
  await userEvent.keyboard('{Enter}');
  await expect.element(menu.getByText('Thin')).toHaveAttribute('aria-checked', 'true');
  await expect.element(menu.getByText('Auto')).toHaveAttribute('aria-checked', 'false');
  await userEvent.keyboard('{Escape}');
  await expect.element(menu).not.toBeInTheDocument();
  await expect.element(grip()).toHaveFocus();
});

test('the composer stays unfolded while the user works with its keys, and a moment longer', async () => {
  const { box } = await showComposer();
  // Just the timeouts are faked, so the clock can be stepped by hand while promises and animation
  // frames run on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await box.click();
  await grip().click();
  // As when a menu closes.
  grip().element().blur();
  grip().element().focus();
  // Focus came back at once, so a full second later the blur must not have closed the composer.
  vi.advanceTimersByTime(1_000);
  expect(root).toHaveClass('box-focus');
  await page.getByText('Elsewhere').click();
  // Once focus is really gone, the class has to last 399 ms and be removed at 400.
  vi.advanceTimersByTime(399);
  expect(root).toHaveClass('box-focus');
  vi.advanceTimersByTime(1);
  expect(root).not.toHaveClass('box-focus');
});

test('a tap on the folded composer reaches its box, even if a key has moved under the finger', async () => {
  const { box } = await showComposer();
  const tools = document.querySelector('.composer-tools') as HTMLElement;
  const press = { bubbles: true, cancelable: true, pointerId: 3 };
  // The press begins and ends on the box, but the mouse events that follow land on the tools row,
  // as they do when the layout shifts between the two.
  box.element().dispatchEvent(new PointerEvent('pointerdown', press));
  box.element().dispatchEvent(new PointerEvent('pointerup', press));
  tools.dispatchEvent(new MouseEvent('mousedown', press));
  await expect.element(box).toHaveFocus();
  // `dispatchEvent` returns false when a cancelable event had its default prevented, so this shows
  // that the stray click was swallowed.
  expect(tools.dispatchEvent(new MouseEvent('click', press))).toBe(false);
});
