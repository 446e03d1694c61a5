import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { showThreadPage, textMessage } from '~/conversation/page/testThreadPage';

/** Selects from the start of one text to the end of another. */
async function select(from: string, to: string): Promise<void> {
  const last = page.getByText(to).element();
  getSelection()?.setBaseAndExtent(page.getByText(from).element(), 0, last, last.childNodes.length);
  // The browser leaves a row's text out of a selection until it has laid the row out.
  await expect.poll(() => String(getSelection())).toContain('noon');
}

test('the phone’s selection menu replies to words within one message, and not to a selection across two', async () => {
  await showThreadPage({ messages: [textMessage('a', 'user', 'When?'), textMessage('b', 'assistant', 'At   noon')] });
  await expect.element(page.getByText('At noon')).toBeVisible();
  await select('When?', 'At noon');
  expect(window.__mivoraSelection?.('reply')).toBe(false);
  await select('At noon', 'At noon');
  expect(window.__mivoraSelection?.('reply')).toBe(true);
  await expect.element(page.getByTestId('reply-strip')).toHaveTextContent('At noon');
  await expect.element(page.getByRole('textbox')).toHaveFocus();
});
