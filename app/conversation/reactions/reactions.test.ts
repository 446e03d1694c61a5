/*
 * Checks how a local choice merges into a message's reactions, and how emojis are searched for and
 * found in text. The merge cases use a short notation that parse turns into reactions.
 */
import { expect, test } from 'vitest';
import { emojiGroups, firstEmoji, quickReactions, searchEmoji } from './emojiLists';
import { EMOJI_NAMES } from './emojiNames';
import { mergeMyReaction } from './myReaction';

/** "👍2*" is two thumbs up, one of them the user's. */
const parse = (short: string) =>
  [...short.matchAll(/(\S+?)(\d)(\*?)/gu)].map(([, key = '', count, mine]) => ({
    key,
    count: Number(count),
    mine: mine === '*',
    by: [],
  }));

test.each([
  ['👍2* ❤️1', '❤️', '👍1 ❤️2*'],
  ['👍3*', '😂', '👍2 😂1*'],
  ['👍1*', '', ''],
  ['😂1* 👍2', '😂', '😂1* 👍2'],
  ['👍1*', undefined, '👍1*'],
  ['✅1 👍1 ✅\uFE0F1*', undefined, '✅2* 👍1'],
  ['✅\uFE0F2*', '✅', '✅\uFE0F2*'],
])('%s with the choice %j shows as %j', (before, choice, after) => {
  // The order of the reactions counts too, so a new emoji must come last.
  expect(mergeMyReaction(parse(before), choice)).toEqual(parse(after));
});

// The lookup is exact, so a name listed without the picker's variation selector fails here.
test('the search knows every emoji of the picker, in the same spelling', () => {
  const named = new Set(EMOJI_NAMES.map(([emoji]) => emoji));
  const shown = [...emojiGroups.flatMap(({ emojis }) => emojis), ...quickReactions];
  expect(shown.filter((emoji) => !named.has(emoji))).toEqual([]);
});

// A digit or # alone is no emoji; it needs the keycap mark after it.
test.each([
  ['good 👍🏽 one', '👍🏽'],
  ['👨‍👩‍👧 and 🎉', '👨‍👩‍👧'],
  ['3️⃣ go', '3️⃣'],
  ['from 🇳🇴', '🇳🇴'],
  ['plain 3 #', ''],
])('the first emoji of %j is %j', (text, emoji) => expect(firstEmoji(text)).toBe(emoji));

// Words may come in any order, but each must begin a name, so "izza" finds nothing. The 63 is
// searchEmoji's default limit.
test('a search matches the beginnings of names, those named after the first word first', () => {
  const search = (query: string) => searchEmoji(EMOJI_NAMES, query);
  expect(search('PIZ')).toEqual(['🍕']);
  expect(search('up, thumb')).toEqual(['👍']);
  expect(search('love')).toContain('❤️');
  expect(search('cat')[0]).toBe('🐈');
  expect(search('fire').slice(0, 2)).toEqual(['🎆', '🎇']);
  expect([search('izza'), search('?!')]).toEqual([[], []]);
  expect(search('face')).toHaveLength(63);
});
