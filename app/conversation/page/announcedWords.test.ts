/*
 * Feeds raw message fields through readMessage and announcedWords and compares what a screen
 * reader would be told. A row gives only what differs from a plain assistant message, and a RegExp
 * where just the ending matters.
 */
import { expect, test } from 'vitest';
import { type MessagePart, readMessage } from '~/core/model/messageTypes';
import { type Translate, translate } from '~/i18n/runtime';
import { announcedWords } from './announcedWords';

const text = (words: string): MessagePart => ({ type: 'text', text: words });
const step: MessagePart = { type: 'tool', name: 'Bash' };
const photo = { type: 'media', kind: 'image', name: 'IMG-20260103-WA0004.jpg' };
/**
 * The sender's own name is a number, so the rows with it pass only if the contact's name has
 * replaced it before announcedWords reads sender.name.
 */
const ida = { id: 'i', name: '+47 912 34 567', contact: { id: 'c', name: 'Ida Berg' } };

// The long reply's first sentence has 99 × 5 + 4 = 499 characters and the whole has 995, so the
// limit of 600 falls inside the second.
test.each([
  ['the text that ends a reply', { parts: [text('Let me look.'), step, text('It is **done**.')] }, 'It is done.'],
  ['also before a last step', { parts: [text('Let me look.'), step, text('It is done.'), step] }, 'It is done.'],
  [
    'links by their words or host',
    { parts: [text('See [the log](https://a.test/x) and https://b.test/a/b?c=1.')] },
    'See the log and b.test link.',
  ],
  ['a reply that is only code', { parts: [text('```\nmake\n```')] }, '```\nmake\n```'],
  ['a photo, by whom the user knows', { sender: ida, parts: [photo] }, 'Ida Berg: Photo'],
  ['a photo with words', { sender: ida, parts: [photo, text('Low tide')] }, 'Ida Berg: Low tide'],
  [
    'whole sentences of a long reply',
    { parts: [text(`${'word '.repeat(99)}end. ${'word '.repeat(99)}`)] },
    /word end\.$/,
  ],
])('a screen reader is told %s', (_, fields, told) => {
  const message = readMessage({ id: 'm', at: 1, role: 'assistant', ...fields });
  expect(message && announcedWords(translate as Translate, message)).toEqual(
    told instanceof RegExp ? expect.stringMatching(told) : told,
  );
});
