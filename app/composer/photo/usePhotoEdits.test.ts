/*
 * Checks that repeated edits add "-edited" only once, and that empty names and unknown types have
 * fallbacks.
 */
import { expect, test } from 'vitest';
import { editedName } from './usePhotoEdits';

test.each([
  ['beach.jpg', 'image/png', 'beach-edited.png'],
  ['beach-edited.png', 'image/jpeg', 'beach-edited.jpg'],
  ['.jpg', 'image/webp', 'photo-edited.webp'],
  ['beach', '', 'beach-edited.png'],
])('%j edited into %j is named %j', (name, type, expected) => {
  expect(editedName(name, type)).toBe(expected);
});
