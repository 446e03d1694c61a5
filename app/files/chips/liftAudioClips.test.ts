/*
 * Checks that clip lines leave the text as paths, even with an upper-case ending like `.OGG`.
 */
import { expect, test } from 'vitest';
import { liftAudioClips } from './liftAudioClips';

test('only the lines of clips are taken out; other files stay where they stand', () => {
  expect(liftAudioClips('Hi\n\nShared file: /a/x.OGG\nShared file: /a/y.pdf\nBye')).toEqual({
    words: 'Hi\n\nShared file: /a/y.pdf\nBye',
    clips: ['/a/x.OGG'],
  });
});
