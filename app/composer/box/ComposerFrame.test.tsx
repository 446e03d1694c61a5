/*
 * Checks in a browser when the line that names the send shortcut appears, from dictation through
 * typing and blur to a fresh click.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '~/shell/ui/render';
import { keepDictatedOpen } from './boxFocus';
import { ComposerFrame, ComposerTextBox, SendHint } from './ComposerFrame';

test('a composer that is open for what was dictated gets its last line with the first letter, and not by a click', async () => {
  await render(
    <>
      <ComposerFrame>
        <ComposerTextBox aria-label="Message" value="Buy milk" onChange={() => {}} onSend={() => {}} />
      </ComposerFrame>
      <SendHint />
    </>,
  );
  const box = page.getByRole('textbox');
  const hasHint = () =>
    page
      .getByText(/Enter to send$/)
      .query()
      ?.checkVisibility() ?? false;
  // Starts the writing state as already unfolded, so the clicks below cannot bring the hint; only
  // an input event does.
  keepDictatedOpen();
  await box.dblClick();
  expect(hasHint()).toBe(false);
  await userEvent.keyboard('x');
  await expect.poll(hasHint).toBe(true);

  // The key press ended the dictation's hold, so this blur clears the writing state after 400 ms.
  (document.activeElement as HTMLElement).blur();
  await expect.poll(hasHint).toBe(false);
  await box.click();
  await expect.poll(hasHint).toBe(true);
});
