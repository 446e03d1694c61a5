/*
 * Checks that typing around live words changes only the text, and that the live words stay shown
 * in their place.
 */
import { expect, test } from 'vitest';
import { createComposerText, textWithLive, typeInto } from './composerText';

test.each([
  { typed: 'Dear Ann… bye', text: 'Dear Ann bye', shown: 'Dear Ann… bye' },
  { typed: 'Dear… bye, Bob', text: 'Dear bye, Bob', shown: 'Dear… bye, Bob' },
  { typed: 'Dear bye', text: 'Dear bye', shown: 'Dear… bye' },
  { typed: 'x', text: 'x', shown: 'x…' },
])('“$typed” typed over “Dear… bye”', ({ typed, ...expected }) => {
  const box = createComposerText();
  box.set('Dear bye');
  box.live.set({ of: 'Dear bye', from: 4, to: 4, words: '…' });
  typeInto(box, typed);
  expect({ text: box.get(), shown: textWithLive(box) }).toEqual(expected);
});

test('a blank that is typed before “ …” stays before it', () => {
  const box = createComposerText();
  box.set('Dear');
  box.live.set({ of: 'Dear', from: 4, to: 4, words: ' …' });
  // The new blank looks just like the live words' own, so the caret has to tell them apart: 5
  // means it went in at 4, which moves the live words to 5.
  typeInto(box, 'Dear  …', 5);
  typeInto(box, 'Dear B …', 6);
  expect([box.get(), textWithLive(box)]).toEqual(['Dear B', 'Dear B …']);
});
