/*
 * Checks where a caret or a selection ends up when the text around it changes. `read` turns each
 * marked text into plain text and offsets, so `movePlace` never sees the marks.
 */
import { expect, test } from 'vitest';
import { movePlace } from './textChange';

/** Reads a text in which "|" is the caret, or each end of the selection. */
function read(marked: string) {
  // "Come on |Tuesday|." gives three parts and the range 8 to 15. "Dear Ann|" gives only two, so
  // the second is the text behind a caret, and the range is empty at 8.
  const [start = '', selected = '', ...rest] = marked.split('|');
  const isCaret = rest.length === 0;
  return {
    text: start + selected + rest.join(''),
    place: { from: start.length, to: start.length + (isCaret ? 0 : selected.length) },
  };
}

// "Dear Ann|" appears with and without `isTyping`, as only that decides whether the caret stays
// before words put in at it.
test.each([
  { has: 'The night| build is red. …', gets: 'The night| build is red. Why?' },
  { has: 'Dear Ann|', gets: 'Dear Ann, hello|' },
  { has: 'Dear Ann|', gets: 'Dear Ann|, hello', isTyping: true },
  { has: 'Dear Ann|…', gets: 'Dear Ann|, hello', isTyping: true },
  { has: 'Dear Ann…| and Bob', gets: 'Dear Ann, Eve| and Bob' },
  { has: 'Come on |Tuesday|.', gets: 'Come on Thursday|.' },
  { has: 'Can you| the report', gets: 'Can you send me| the report' },
  { has: 'Can you |the report', gets: 'Can you send me |the report' },
  { has: 'Can you send me| the report', gets: 'Can you| the report' },
  { has: 'Dear |Ann|', gets: 'Dear |Ann|, hello' },
  { has: 'Dear |Ann|', gets: 'Dear old |Ann|' },
  { has: 'Dear Ann|', gets: '|' },
])('$has becomes $gets', ({ has, gets, isTyping = false }) => {
  const [before, after] = [read(has), read(gets)];
  expect(movePlace(before.place, before.text, after.text, isTyping)).toEqual(after.place);
});
