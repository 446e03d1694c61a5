/*
 * Pins down the swipe rules and the mail header with plain values, without rendering a row.
 */
import { expect, test } from 'vitest';
import { readMailFold } from './messageWords';
import { maySwipe, readDirection, rowShift } from './swipeReply';

test.each([
  [8, 8, 'open'],
  [30, 25, 'other'],
  [30, 20, 'swipe'],
  [-30, 0, 'other'],
  [2, 12, 'other'],
])('a drag of %i right and %i down is %s', (dx, dy, direction) => expect(readDirection(dx, dy)).toBe(direction));

test('a row follows the finger until it is armed, then more slowly, up to a limit', () => {
  // Up to 64 the shift equals the drag; the next 20 add only 7, and from 160 on it stays at 96.
  expect([50, 64, 84, 160, 900].map(rowShift)).toEqual([50, 64, 71, 96, 96]);
});

test.each([
  [{ pointerType: 'touch', isPrimary: true, clientX: 30 }, true],
  [{ pointerType: 'touch', isPrimary: true, clientX: 20 }, false],
  [{ pointerType: 'touch', isPrimary: false, clientX: 30 }, false],
  [{ pointerType: 'mouse', isPrimary: true, clientX: 30 }, false],
])('a press %j may swipe: %s', (press, may) => expect(maySwipe(press as PointerEvent)).toBe(may));

// The header must open the text, and its name may have 60 characters at most, so 61 leave no mail.
test.each([
  ['[From Billing]\n\n Hello there \nmore', { from: 'Billing', gist: 'Hello there' }],
  ['[From Billing]', { from: 'Billing', gist: '' }],
  [`[From ${'a'.repeat(61)}] Hello`, undefined],
  ['Hello [From Billing]', undefined],
])('the mail in %j', (text, mail) => expect(readMailFold(text)).toEqual(mail));
