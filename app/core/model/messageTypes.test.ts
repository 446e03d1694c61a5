/*
 * Checks that a tool result reaches the reader as text or not at all.
 */
import { expect, test } from 'vitest';
import { readMessage } from './messageTypes';

test('a tool’s result is shown as text, whatever its type', () => {
  const results = ['Done', { ok: true, files: ['a.ts'] }, 3, null, undefined];
  const parts = results.map((result_summary) => ({ type: 'tool', result_summary }));
  // A part of another type would yield false here and fail the comparison.
  const read = readMessage({ id: '1', parts })?.parts.map((part) => part.type === 'tool' && part.result_summary);
  expect(read).toEqual(['Done', '{"ok":true,"files":["a.ts"]}', '3', undefined, undefined]);
});
