/*
 * Runs pair links in their accepted forms, and texts that are none, through the parser and
 * compares the whole result.
 */
import { expect, test } from 'vitest';
import { parsePairLink } from './pair';

const lookup = 'https://find.test/me';

// A lookup survives only if it is https and the link names its server in a parameter; a /pair page
// drops it and gives its own address. The codes ABC and AB.CD fail for length and for the dot.
test.each([
  ['mivora://pair?server=http://desk:8781/&code=AB-1', { server: 'http://desk:8781', code: 'AB-1' }],
  [' mivora://pair?c=ABCD ', { server: '', code: 'ABCD' }],
  [`mivora://pair?server=desk&code=ABCD&lookup=${lookup}`, { server: 'desk', code: 'ABCD', lookup }],
  ['mivora://pair?server=desk&code=ABCD&lookup=http://find.test', { server: 'desk', code: 'ABCD' }],
  [`mivora://pair?code=ABCD&lookup=${lookup}`, { server: '', code: 'ABCD' }],
  ['https://app.test/?pair=ABCD&server=https://desk.test', { server: 'https://desk.test', code: 'ABCD' }],
  [`https://desk.test/pair/?c=ABCD&lookup=${lookup}`, { server: 'https://desk.test', code: 'ABCD' }],
  ['https://host.test/desk/pair?c=ABCD', { server: 'https://host.test/desk', code: 'ABCD' }],
  ['mivora://pair?code=ABC', null],
  ['mivora://pair?code=AB.CD', null],
  ['https://desk.test/other?code=ABCD', null],
  ['javascript:alert(1)?pair=ABCD', null],
  ['ABCD1234', null],
  ['', null],
])('%s', (text, link) => expect(parsePairLink(text)).toEqual(link));
