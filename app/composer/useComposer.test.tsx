/*
 * Checks in a browser page where an insertion through the composer's handle lands and where the
 * caret is afterwards. `Box` renders the hook and passes its text and handle out, so that the
 * tests can drive them directly.
 */
import { useEffect } from 'react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '~/shell/ui/render';
import { useShownText } from './composerText';
import { type Composer, useComposer } from './useComposer';

type Parts = Pick<Composer, 'text' | 'handle'>;

function Box({ onReady }: { onReady: (parts: Parts) => void }) {
  const { text, box, handle } = useComposer('(a box)');
  // This runs after every render, but only the first call settles the promise in the tests.
  useEffect(() => onReady({ text, handle }));
  return <textarea ref={box} readOnly value={useShownText(text)} />;
}

test('what is inserted at the caret lands there, also behind words that are still being heard', async () => {
  const { text, handle } = await new Promise<Parts>((onReady) => void render(<Box onReady={onReady} />));
  const of = 'Ask about it';
  text.set(of);
  text.live.set({ of, from: 3, to: 3, words: ' Ann and Bob' });
  const box = page.getByRole('textbox');
  await expect.element(box).toHaveValue('Ask Ann and Bob about it');
  // This is 21 in the box. Without the 12 heard characters it is 9 in the stored text, right
  // behind 'Ask about'.
  const caret = 'Ask Ann and Bob about'.length;
  (box.element() as HTMLTextAreaElement).setSelectionRange(caret, caret);
  handle.insert('@[Tides]');
  expect(text.get()).toBe('Ask about @[Tides] it');
});

test('whoever types on at once after an insertion types behind it', async () => {
  const { text, handle } = await new Promise<Parts>((onReady) => void render(<Box onReady={onReady} />));
  const box = page.getByRole('textbox').element() as HTMLTextAreaElement;
  text.set('');
  handle.insert('/plot');
  // This comes before the animation frame in which the caret is placed. The text has changed by
  // then, so the caret must stay at 7, behind the '@'.
  text.set(`${text.get()}@`);
  await new Promise(requestAnimationFrame);
  await expect.poll(() => [box.value, box.selectionStart]).toEqual(['/plot @', '/plot @'.length]);
});
