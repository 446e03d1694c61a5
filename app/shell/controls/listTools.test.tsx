/*
 * Browser tests of the search box, the filter pills and dictation, mostly through the small
 * `Tools` host, and a table for `appendWords`. Speech is simulated by `__fakeSpeech` on the global
 * object, which is removed after each test so that none inherits a recogniser.
 */
import { useState } from 'react';
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import type { PageHooks } from '~/core/native/pageHooks';
import { render } from '~/shell/ui/render';
import { ListToolsBar, useListMenus } from './ListToolsBar';
import { appendWords } from './mic/appendWords';
import { DictateButton } from './mic/DictateButton';

const hooks = globalThis as PageHooks;
afterEach(() => {
  delete hooks.__fakeSpeech;
});
/**
 * Makes the next dictation resolve at once with this text.
 */
const hears = (text: string) => {
  hooks.__fakeSpeech = { quiet: async () => ({ text }) };
};

/**
 * Keeps the query and the active filters as a real caller would. The menu refs, open flags and
 * handlers come from `useListMenus` through `keys`.
 */
function Tools({ filters }: { filters: string[] }) {
  const [query, setQuery] = useState('');
  const [active, setActive] = useState(filters);
  const { keys } = useListMenus();
  // The label doubles as the key and as what `clear` matches, so the labels must differ.
  const pills = active.map((label) => ({
    key: label,
    label,
    clear: () => setActive(active.filter((other) => other !== label)),
  }));
  return (
    <ListToolsBar
      {...{ query, setQuery, pills }}
      placeholder="Find"
      onClearAll={() => setActive([])}
      {...keys}
      filterLabel="Filters"
      sortLabel="Order"
    />
  );
}

const field = page.getByRole('textbox', { name: 'Find' });

test('the search box holds one line, grows with it, and is emptied by its key or by Escape', async () => {
  await render(<Tools filters={[]} />);
  const low = field.element().clientHeight;
  // A line break and the whitespace around it become one space, so each "red  \n  house " turns
  // into "red house ".
  await field.fill('red  \n  house '.repeat(8));
  await expect.element(field).toHaveValue('red house '.repeat(8));
  await expect.poll(() => field.element().clientHeight).toBeGreaterThan(low);

  await page.getByRole('button', { name: 'Clear' }).click();
  await expect.element(field).toHaveValue('');
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('blue{Enter}');
  // Enter blurs the box only while the on-screen keyboard is up. Here the focus stays, so the
  // Escape below reaches the box.
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(field).toHaveValue('');
});

test('each active filter can be removed, several also together', async () => {
  await render(<Tools filters={['Live', 'Red', 'Blue']} />);
  await expect.element(page.getByRole('button', { name: 'Filters' })).toHaveClass('on');
  await page.getByRole('button', { name: 'Remove Live' }).click();
  // Two of the three filters are left, enough for the key that clears all; a single one, as
  // rendered below, has no such key.
  await page.getByRole('button', { name: 'Clear all' }).click();
  await expect.element(page.getByTestId('filter-pills')).not.toBeInTheDocument();
  await render(<Tools filters={['Live']} />);
  await expect.element(page.getByRole('button', { name: 'Remove Live' })).toBeInTheDocument();
  expect(page.getByRole('button', { name: 'Clear all' }).query()).toBeNull();
});

test('dictation fills the box; without a recogniser there is no mic key', async () => {
  vi.stubGlobal('webkitSpeechRecognition', undefined);
  vi.stubGlobal('SpeechRecognition', undefined);
  const redraw = await render(<Tools filters={[]} />);
  expect(page.getByTestId('search-mic').query()).toBeNull();
  // Unmounts the bar, so that the next render starts with fresh components after the fake
  // recogniser is set.
  await redraw(null);
  hears('  Is it red? Yes?! ');
  await redraw(<Tools filters={[]} />);
  await page.getByTestId('search-mic').click();
  // The outer spaces and the closing marks are dropped, while the question mark inside stays. With
  // `keepMarks`, below, only the spaces go.
  await expect.element(field).toHaveValue('Is it red? Yes');

  const heard = vi.fn();
  await redraw(<DictateButton onHeard={heard} prompt="Say it" keepMarks asKey />);
  await page.getByRole('button', { name: 'Dictate' }).click();
  // Hearing only blanks must not call `onHeard`, hence the single call expected below.
  hears('   ');
  await page.getByRole('button', { name: 'Dictate' }).click();
  expect(heard.mock.calls).toEqual([['Is it red? Yes?!']]);
  vi.unstubAllGlobals();
});

test('a mic key that was stopped opens no dialog, and only words typed into its own box take the place of the spoken ones', async () => {
  const listening = { end: (_heard: { text: string; error?: string }) => {} };
  // Each dictation stays pending until the test calls `listening.end`, which is swapped for the
  // resolver of the newest promise.
  const quiet = () =>
    new Promise<{ text: string; error?: string }>((resolve) => Object.assign(listening, { end: resolve }));
  // `cancel` settles nothing, so a stopped dictation can still deliver a late result.
  hooks.__fakeSpeech = { quiet, cancel: () => {} };
  const dialog = vi.fn();
  vi.stubGlobal('SpeechRecognition', dialog);
  await render(
    <>
      <Tools filters={[]} />
      <input aria-label="Other" />
    </>,
  );
  const mic = page.getByTestId('search-mic');
  await mic.click();
  // The second click stops listening. The error that arrives afterwards must not lead to the
  // `SpeechRecognition` spy being called.
  await mic.click();
  listening.end({ text: '', error: 'error_7' });
  await expect.element(mic).toHaveAttribute('aria-pressed', 'false');
  await mic.click();
  // Typing in another field must not discard the spoken words.
  await userEvent.type(page.getByRole('textbox', { name: 'Other' }), 'green');
  listening.end({ text: 'blue' });
  await expect.element(field).toHaveValue('blue');
  // The mic key is back only once the box is empty, since the Clear key takes its place while
  // there is text.
  await page.getByRole('button', { name: 'Clear' }).click();
  await mic.click();
  await mic.click();
  await userEvent.type(field, 'red');
  listening.end({ text: 'blue' });
  // Lets the pending promise callbacks run first; otherwise the check could pass before the late
  // "blue" had a chance to overwrite "red".
  await new Promise((resolve) => setTimeout(resolve));
  await expect.element(field).toHaveValue('red');
  expect(dialog).not.toHaveBeenCalled();
  vi.unstubAllGlobals();
});

// Blank text is replaced outright, and text that already ends in whitespace, such as a newline,
// gets no extra space.
test.each([
  ['  ', 'new', 'new'],
  ['old', 'new', 'old new'],
  ['old\n', 'new', 'old\nnew'],
  ['买牛奶', '还有鸡蛋', '买牛奶还有鸡蛋'],
])('words after %j', (text, words, together) => {
  expect(appendWords(text, words)).toBe(together);
});
