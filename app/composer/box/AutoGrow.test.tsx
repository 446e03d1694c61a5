/*
 * Drives the text boxes in a real browser, with real keys, compositions and measured heights. Most
 * tests put a store behind the box: typing writes to it, and the test sets it directly to play
 * someone else who changes the same text. They then compare the box with the store, since the two
 * may differ for a while when an input method is composing. The rest check the height, the undo
 * history and the single-line box.
 */
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { createStore, type Store, useStore } from '~/lib/store';
import { render } from '~/shell/ui/render';
import { AutoGrow } from './AutoGrow';
import { AutoGrowLine } from './AutoGrowLine';
import { TextAreaField } from './TextAreaField';

const Growing = () => {
  const [text, setText] = useState('');
  return <AutoGrow aria-label="Box" value={text} maxRows={4} onChange={(event) => setText(event.target.value)} />;
};

test('a box grows line by line, then scrolls, and shrinks again', async () => {
  await render(<Growing />);
  const box = page.getByRole('textbox');
  // The one pixel of slack keeps a rounded height from counting as scrolling.
  const shown = () => {
    const { dataset, style, clientHeight, scrollHeight } = box.element() as HTMLTextAreaElement;
    return [dataset.rows, style.overflowY, scrollHeight > clientHeight + 1];
  };
  // The order matters, as each step starts from the height that the last one left. Six lines stop
  // at the `maxRows` of 4 and scroll. The last text no longer starts with the one measured before,
  // so the box has to be measured again to shrink to 2.
  const steps: [string, string, string, boolean][] = [
    ['', '1', 'hidden', false],
    ['1\n2\n3', '3', 'hidden', false],
    ['1\n2\n3\n4\n5\n6', '4', 'auto', true],
    ['1\n2', '2', 'hidden', false],
  ];
  for (const [text, ...expected] of steps) {
    await box.fill(text);
    expect(shown()).toEqual(expected);
  }
});

test('a long text in a form leaves room for the page’s bar on a low screen', async () => {
  await page.viewport(740, 360);
  // The viewport outlasts the test, so it has to be put back for those that follow.
  onTestFinished(() => page.viewport(414, 896));
  await render(<TextAreaField label="Rules" value={'Rule\n'.repeat(30)} readOnly />);
  expect(page.getByRole('textbox').element().getBoundingClientRect().height).toBeLessThan(300);
});

const Shared = ({ text }: { text: Store<string> }) => (
  <AutoGrow aria-label="Shared" value={useStore(text)} onChange={({ target }) => text.set(target.value)} />
);

/** Shows a box whose text others change, too, with the caret in it. */
async function shareBox(words: string, caret: number) {
  const text = createStore(words);
  await render(<Shared text={text} />);
  const box = page.getByRole('textbox');
  await box.click();
  // The click gives the focus but also moves the caret, so the caret is set after it.
  (box.element() as HTMLTextAreaElement).setSelectionRange(caret, caret);
  return { text, box };
}

test('letters stay together when others change the text meanwhile, also at the caret', async () => {
  const { text, box } = await shareBox('', 0);
  text.set('The …');
  // The caret stood at the end of the empty box, so it belongs at the end of the new text, too.
  await userEvent.keyboard('x');
  await expect.element(box).toHaveValue('The …x');
  text.set('The build is red.…');
  (box.element() as HTMLTextAreaElement).setSelectionRange(4, 4);
  await userEvent.keyboard('night');
  // This change lies behind the caret and must not move it: "ly " has to land right after "night".
  text.set((now) => now.replace('…', ' Why?'));
  await userEvent.keyboard('ly ');
  await expect.element(box).toHaveValue('The nightly build is red. Why?');
  // Here the new words go in exactly at the caret, just after a key. The caret stays before them,
  // so the x lands in front of "and".
  text.set((now) => now.replace('nightly ', 'nightly and hourly '));
  await userEvent.keyboard('x');
  await expect.element(box).toHaveValue('The nightly xand hourly build is red. Why?');
  // With the clock a second further on, the typing counts as over. Words that go in at the caret
  // now push it along: ", " comes after the x, and the y lands behind it.
  const later = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 1_000);
  onTestFinished(later.mockRestore);
  text.set((now) => now.replace('xand', 'x, and'));
  await userEvent.keyboard('y');
  await expect.element(box).toHaveValue('The nightly x, yand hourly build is red. Why?');
  text.set('');
  await expect.element(box).toHaveValue('');
  text.set('Not sent');
  await userEvent.keyboard('!');
  await expect.element(box).toHaveValue('Not sent!');
});

test.each([
  ['was sent', ''],
  ['has got dictated words', 'Low water at six.'],
])(
  'once a text %s, undo and redo put nothing into it twice, and take back what is typed after that',
  async (_, next) => {
    const { text, box } = await shareBox('', 0);
    // Returns the store's text, not the box's, so an undo that changed only the box would show up
    // as a difference.
    const press = async (keys: string) => {
      await userEvent.keyboard(keys);
      return text.get();
    };
    const undo = () => press('{Control>}z{/Control}');
    const redo = () => press('{Control>}{Shift>}z{/Shift}{/Control}');
    await press('Low water');
    expect([await undo(), await redo()]).toEqual(['', 'Low water']);
    text.set(next);
    await expect.element(box).toHaveValue(next);
    const element = box.element() as HTMLTextAreaElement;
    element.setSelectionRange(3, 3);
    // The history from before the change by others is void: "Low water" must not return, whichever
    // way the user steps.
    expect([await undo(), await redo(), await undo(), await undo()]).toEqual([next, next, next, next]);
    // Those key presses leave the caret where it was: at 3 in the dictated words, and at 0 in an
    // empty box.
    await expect.poll(() => element.selectionStart).toBe(Math.min(3, next.length));
    const typed = await press('Thanks');
    // One press too many loses nothing.
    expect([await undo(), await undo()]).toEqual([next, next]);
    // One redo is enough although undo was pressed twice, because the second undo had nothing to
    // take back.
    expect([await redo(), element.value]).toEqual([typed, typed]);
  },
);

const selectAll = '{Control>}a{/Control}';

test.each([
  ['selected and deleted', ['Old', `${selectAll}{Delete}`, 'New'], 'Old'],
  ['cut', ['Old', `${selectAll}{Control>}x{/Control}`, 'New'], 'Old'],
  ['deleted letter by letter', ['Old', '{Backspace}{Backspace}{Backspace}', 'New'], 'Old'],
  ['deleted twice', ['a', '{Backspace}', 'b', '{Backspace}', 'c'], 'a'],
])('undo brings back a text that was %s, but never what was sent before', async (_, steps, old) => {
  const { text, box } = await shareBox('', 0);
  await userEvent.keyboard('Sent');
  text.set('');
  await expect.element(box).toHaveValue('');
  const seen = new Set<string>();
  // Subscribed only after "Sent" has gone, so `typed` holds just the texts that the steps pass
  // through. Every case empties the box on the way, so the empty text is among them.
  text.subscribe(() => seen.add(text.get()));
  for (const keys of steps) await userEvent.keyboard(keys);
  const typed = new Set(seen);
  seen.clear();
  for (let press = 0; press < 6; press += 1) await userEvent.keyboard('{Control>}z{/Control}');
  expect(seen).toContain(old);
  await expect.element(box).toHaveValue('');
  for (let press = 0; press < 6; press += 1) await userEvent.keyboard('{Control>}{Shift>}z{/Shift}{/Control}');
  // Covers each text seen during the undos and the redos. One that was never typed, such as "Sent"
  // or a doubled word, fails here.
  expect([...seen].filter((one) => !typed.has(one))).toEqual([]);
  await expect.element(box).toHaveValue(text.get());
});

/**
 * Sets the letters that an input method is still composing. A further call replaces them, and
 * `Input.insertText` ends the word with its final text.
 */
const compose = (letters: string) =>
  cdp().send('Input.imeSetComposition', {
    text: letters,
    selectionStart: letters.length,
    selectionEnd: letters.length,
  });

test('an input method ends its word while others change the text, and a key takes the word away', async () => {
  const { text, box } = await shareBox('Dear …', 5);
  await compose('か');
  await expect.poll(text.get).toBe('Dear か…');
  text.set('Dear か, hello');
  await compose('かな');
  await expect.poll(text.get).toBe('Dear かな, hello');
  // The store has both changes already, but the box still shows the old ending, since rewriting it
  // would break off the composition.
  await expect.element(box).toHaveValue('Dear かな…');
  await cdp().send('Input.insertText', { text: '仮名' });
  await expect.element(box).toHaveValue('Dear 仮名, hello');
  expect(text.get()).toBe('Dear 仮名, hello');

  await compose('か');
  document.body.dispatchEvent(new PointerEvent('pointerdown'));
  // An emptied text wins over an open composition: the box doesn't hold on to か until the word
  // ends.
  text.set('');
  await expect.element(box).toHaveValue('');
});

test('while a word is composed, others can clear the box, and their words show at its end or 3 s after the last letter', async () => {
  const { text, box } = await shareBox('Dear …', 5);
  await compose('か');
  text.set('Dear か, hello');
  // The timeout lets the box deal with the end of the word first. The "!" then shows that the
  // caret is still behind 仮 after ", hello" has come in.
  box
    .element()
    .addEventListener('compositionend', () => setTimeout(() => document.execCommand('insertText', false, '!')), {
      once: true,
    });
  await cdp().send('Input.insertText', { text: '仮' });
  await expect.element(box).toHaveValue('Dear 仮!, hello');

  // Only now, because the timeout above needs the real clock to fire.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await compose('か');
  await expect.poll(text.get).toBe('Dear 仮!か, hello');
  text.set((now) => `${now} there`);
  // At 2,900 ms the box still holds back " there"; 200 ms later the 3 s are over and it shows,
  // though the word was never ended.
  vi.advanceTimersByTime(2_900);
  await expect.element(box).toHaveValue('Dear 仮!か, hello');
  vi.advanceTimersByTime(200);
  await expect.element(box).toHaveValue('Dear 仮!か, hello there');

  await compose('な');
  // か stays and な joins it, so showing the others' words has ended the old composition. Otherwise
  // な would have replaced か.
  await expect.poll(text.get).toBe('Dear 仮!かな, hello there');
  text.set('');
  await expect.element(box).toHaveValue('');
});

const Line = ({ onEnter }: { onEnter: (text: string) => void }) => {
  const [text, setText] = useState('');
  return (
    <AutoGrowLine
      aria-label="Line"
      value={text}
      onChange={(event) => setText(event.target.value)}
      onEnter={() => onEnter(text)}
    />
  );
};

test('undo and redo repeat nothing in a single-line box that has dropped line breaks', async () => {
  await render(<Line onEnter={vi.fn()} />);
  const line = page.getByRole('textbox');
  await line.click();
  await cdp().send('Input.insertText', { text: 'one\ntwo' });
  await userEvent.keyboard(' three');
  for (const keys of ['z', 'z', '{Shift>}z{/Shift}', '{Shift>}z{/Shift}']) {
    await userEvent.keyboard(`{Control>}${keys}{/Control}`);
    // How much one undo takes back is left open. Each press just has to lead to one of these two
    // texts, with no word repeated.
    expect(['one two', 'one two three']).toContain((line.element() as HTMLTextAreaElement).value);
  }
});

test('Undo brings back what a paste with line breaks has replaced in a single-line box', async () => {
  await render(<Line onEnter={vi.fn()} />);
  const line = page.getByRole('textbox');
  await line.fill('old');
  const paste = (text: string) => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text/plain', text);
    // A dispatched paste event inserts nothing by itself, so whatever appears was put in by the
    // box's own handling.
    line.element().dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }));
  };
  await userEvent.keyboard(selectAll);
  paste('12\n34\r\n');
  // The break between the numbers becomes a space, and the one at the end leaves nothing behind.
  await expect.element(line).toHaveValue('12 34');
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(line).toHaveValue('old');

  // What was typed just before stays.
  await userEvent.keyboard('{End} new');
  paste(' 1\n2');
  await expect.element(line).toHaveValue('old new 1 2');
  await userEvent.keyboard('{Control>}z{/Control}');
  await expect.element(line).toHaveValue('old new');
});

test('a single-line box drops line breaks, and Enter submits unless an input method is composing', async () => {
  const onEnter = vi.fn();
  await render(<Line onEnter={onEnter} />);
  const line = page.getByRole('textbox');
  await line.fill('one\r\ntwo\n\nthree');
  await expect.element(line).toHaveValue('one two three');
  const box = line.element() as HTMLTextAreaElement;
  box.setSelectionRange(3, 3);
  await userEvent.keyboard('{Shift>}{Enter}{/Shift}x');
  // From the caret at 3, Shift+Enter adds a space and no line: "one", " ", "x", then " two three".
  await expect.element(line).toHaveValue('one x two three');

  // Browsers report key code 229 for a key that an input method handles. This Enter picks a word
  // and must not submit, even though its `key` says Enter.
  box.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', keyCode: 229, bubbles: true }));
  expect(onEnter).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(onEnter).toHaveBeenCalledExactlyOnceWith('one x two three');
});
