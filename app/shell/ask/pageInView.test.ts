/*
 * Checks the short texts that describe a page to an agent. The path follows in brackets only if
 * the summary does not already give it.
 */
import { expect, test } from 'vitest';
import { joinSummary, listSummary, lookingAtLine } from './pageInView';

test.each([
  [{ label: 'Tides', summary: '3 notes', path: '/docs?a=1' }, '[Looking at: Tides → 3 notes (/docs?a=1)]'],
  [{ label: 'Documents', summary: '/docs', path: '/docs' }, '[Looking at: Documents → /docs]'],
  [{ label: 'Documents', path: '/docs' }, '[Looking at: Documents (/docs)]'],
  [{ label: 'Documents' }, '[Looking at: Documents]'],
])('%o becomes one line for the agent', (context, line) => {
  expect(lookingAtLine(context)).toBe(line);
});

test('a summary leaves out what is missing', () => {
  // Zero counts as content, unlike false, null and blank text.
  expect(joinSummary(' two \n words ', 0, '', null, undefined, false, 'end')).toBe('two words, 0, end');
  // Five entries remain without the blank one; three are shown, which leaves +2.
  expect(listSummary(['a', ' b  b', '', 'c', 'd', 'e'])).toBe('a / b b / c +2');
  expect([listSummary(['a', 'b'], 2), listSummary([' '])]).toEqual(['a / b', '']);
});
