/*
 * Checks that a press during dictation holds the message until its last words are there, and that
 * typing on cancels that send. `Key` is a bare button over the hook and reports the text as it is
 * at the moment of sending.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '~/lib/testing/render';
import { type ComposerText, createComposerText, textWithLive, typeInto } from './composerText';
import { useSendKey } from './useSendKey';

function Key({ text, onSend }: { text: ComposerText; onSend: (sent: string) => void }) {
  const { waits, press } = useSendKey(text, () => onSend(text.get()));
  return (
    <button type="button" aria-busy={waits} onClick={press}>
      Send
    </button>
  );
}

test.each([
  ['leaves with its last words', ''],
  ['stays in the box if the user types on, until the next press', ' Als'],
])('a message %s', async (_, typed) => {
  const text = createComposerText();
  const sent: string[] = [];
  await render(<Key text={text} onSend={(words) => sent.push(words)} />);
  const key = page.getByRole('button');
  // 16 is the length of 'Delete the logs.', so the heard words stand at its end.
  const hear = (words: string) => text.live.set({ of: text.get(), from: 16, to: 16, words });
  const whole = `Delete the logs. But keep May.${typed}`;

  text.set('Delete the logs.');
  hear(' …');
  await key.click();
  await expect.element(key).toHaveAttribute('aria-busy', 'true');
  hear(' … …');
  if (typed) typeInto(text, textWithLive(text) + typed);
  // For an instant there are no live words and the text is not whole yet. The hook looks again in
  // a microtask, which runs after both lines.
  text.live.set(null);
  text.set(whole);
  await expect.element(key).toHaveAttribute('aria-busy', 'false');
  expect(sent).toEqual(typed ? [] : [whole]);
  if (typed) await key.click();
  expect(sent).toEqual([whole]);
});
