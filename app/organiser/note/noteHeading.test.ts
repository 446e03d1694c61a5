/*
 * Checks that the first line of a note splits into state, priority and title, and that planning is
 * read from the line directly below it.
 */
import { expect, test } from 'vitest';
import { readHeading } from './noteHeading';

const states = new Set(['TODO', 'DONE']);

test.each([
  ['** TODO [#B] Paint the hull :boat:dry:', 'Paint the hull', ['TODO', 'B', 'Paint the hull']],
  // The title of the whole file would find no heading.
  ['* DONE Paint the *hull* :boat:', 'Boat', ['DONE', '', 'Paint the *hull*']],
  ['* Todo lists', '', ['', '', 'Todo lists']],
])('the heading “%s” of “%s” has %j', (line, given, expected) => {
  // The empty object turns a missing heading into three undefined values, so the comparison fails
  // instead of the destructuring.
  const { state, priority, title } = readHeading(`${line}\nText`, given, states) ?? {};
  expect([state, priority, title]).toEqual(expected);
});

test('only the heading’s own line has its dates, and a text without a heading has none', () => {
  const text = '* A\nSCHEDULED: <2026-03-04 Wed 9:05>\n** B\nDEADLINE: <2026-04-01 Wed>';
  // The array must match in length too, so the DEADLINE under B would fail this.
  expect(readHeading(text, 'A', states)?.planning).toMatchObject([{ kind: 'SCHEDULED', time: '09:05' }]);
  expect(readHeading(`Before\n${text}`, 'A', states)).toBeUndefined();
});
