/*
 * Checks how a typed "@" or "/" word is found and replaced, and how commands are ranked, grouped
 * and shortened. The test of the ranking also fills the store of recent commands, and its later
 * expectations build on that.
 */
import { expect, test } from 'vitest';
import {
  commandGist,
  findCompletion,
  groupCommands,
  hasMoreThanGist,
  inlineCommandGist,
  inlineCommands,
  insertCompletion,
  mentionTrigger,
  recentCommands,
  rememberSlashCommand,
  slashTrigger,
} from './completion';

// The start is the index of the trigger itself. A mention may follow a Chinese or Japanese
// character directly, but not a Latin letter, and 41 letters are one too many.
test.each([
  ['see @ti', mentionTrigger, { start: 4, query: 'ti' }],
  ['@', mentionTrigger, { start: 0, query: '' }],
  ['你好@ti', mentionTrigger, { start: 2, query: 'ti' }],
  ['はい。＠潮', mentionTrigger, { start: 3, query: '潮' }],
  ['ada@ti', mentionTrigger, null],
  ['@[Tides', mentionTrigger, null],
  [`@${'a'.repeat(41)}`, mentionTrigger, null],
  ['/rev', slashTrigger, { start: 0, query: 'rev' }],
  ['/usr/bin', slashTrigger, null],
  [' /rev', slashTrigger, null],
  ['/rev ', slashTrigger, null],
])('what %j offers to complete', (text, trigger, expected) => {
  expect(findCompletion(text, trigger)).toEqual(expected);
});

// The caret lands behind the token's space: 4 + 8 + 1 = 13 in the first case. An empty query takes
// away only the "/", and the words after it stay.
test.each([
  ['see @ti now', { start: 4, query: 'ti' }, '@[Tides]', 'see @[Tides] now', 13],
  ['/re this', { start: 0, query: 're' }, '/review', '/review this', 8],
  ['/Don’t touch it', { start: 0, query: '' }, '/cleanup', '/cleanup Don’t touch it', 9],
])('completing in %j replaces only what was typed for it', (text, typed, token, expected, caret) => {
  expect(insertCompletion(text, typed, token)).toEqual({ text: expected, caret });
});

const command = (name: string, description = '', group = '') => ({ name, description, group });

test('the inline list ranks by where the query matches, and without one by recent use', () => {
  const commands = [command('plan', 'Prepare'), command('compare'), command('review'), command('help')];
  const names = (query: string) => inlineCommands(commands, query, recentCommands.get()).map(({ name }) => name);
  // "review" starts with the query, "compare" has it inside, and "plan" only in its description,
  // "Prepare".
  expect(names('RE')).toEqual(['review', 'compare', 'plan']);

  for (const name of ['plan', 'a', 'review', 'b', 'help', 'c', 'review']) rememberSlashCommand(name);
  // Five names are kept, so "plan" falls out when "c" comes in, and the second "review" moves to
  // the front instead of showing twice.
  expect(recentCommands.get()).toEqual(['review', 'c', 'help', 'b', 'a']);
  // "c", "b" and "a" are no commands here and are skipped; the commands not used recently follow
  // in their given order.
  expect(names('')).toEqual(['review', 'help', 'plan', 'compare']);
});

test('the user’s own groups come first, and the built-in commands last', () => {
  const commands = ['Claude Code', 'Tools', '', 'Yours', 'Charts', 'This project'].map((group) =>
    command('x', '', group),
  );
  const order = groupCommands(commands).map(([group]) => group);
  expect(order).toEqual(['This project', 'Yours', 'Charts', 'Other', 'Tools', 'Claude Code']);
});

// The point in "2.4" ends no sentence, as no blank follows it. The last text has 82 characters,
// over the limit of 80, and no blank is left before its "…".
test.each([
  ['Ship it.  Then rest.', 'Ship it', true, 'Ship it.'],
  ['Uses version 2.4 only.', 'Uses version 2.4 only', false, 'Uses version 2.4 only.'],
  [`${'a'.repeat(78)} bcd`, `${'a'.repeat(78)} bcd`, false, `${'a'.repeat(78)}…`],
])('the short forms of %j', (description, ...expected) => {
  expect([commandGist(description), hasMoreThanGist(description), inlineCommandGist(description)]).toEqual(expected);
});
