/*
 * Runs one table of texts through two checks. The first turns a text into timeline rows with
 * different senders and compares what is shown, copied and forwarded: a person's marks must
 * survive, and an agent's formatting must go. The second cuts the same text into sentences with
 * the formatting signs taken out, aligns them with the speakable text and checks that nothing is
 * lost on the way. A new entry in the table therefore has to hold for both.
 */
import { expect, test } from 'vitest';
import { writtenPieces } from '~/conversation/text/markedText';
import { convertMessage } from '~/conversation/timeline/convertMessage';
import { TimelineBuilder } from '~/conversation/timeline/timeline';
import type { ServerMessage } from '~/core/model/messageTypes';
import { alignSpoken } from '~/core/thread/spoken/alignSpoken';
import { toSpeakableText } from '~/core/thread/spoken/speakable';
import { messageToForward, messageWords } from './messageWords';

/** Texts from life, and what shows of them if an agent has written them. Without a second text nothing was formatting. */
const texts: [string, string?][] = [
  ['The gate code is *12*34#'],
  ['- 5 degrees tonight'],
  ['8*7*2 is 112, and 2**10 is 1024'],
  ['The job runs at */5 * * * * every day'],
  ['* * * * * backup.sh'],
  ['Delete them with rm *.log *.tmp, but not src/*'],
  ['Price: 5*, breakfast *included'],
  ['\\*literal\\*', '*literal*'],
  ['C:\\temp and 1 \\ 2'],
  ['a = @[x, y]'],
  ['[From Berlin] I arrive at 9'],
  ['> 3 kg, so no.\n>= 3 it was', '3 kg, so no.\n>= 3 it was'],
  ['Roses are red,\n    violets blue.\n\n\nThat is all.', 'Roses are red,\n    violets blue.\n\nThat is all.'],
  ['#1 is mine'],
  ['f(**kwargs) and **args'],
  ['Kom *hit* nu', 'Kom hit nu'],
  ['**Note:** the ***tide*** is *low*.', 'Note: the tide is low.'],
  ['これは**重要**です。', 'これは重要です。'],
  ['## Plan\n- salt\n- 3 eggs\n> said', 'Plan\nsalt\n3 eggs\nsaid'],
  ['- 3 eggs\n- 2 lemons', '3 eggs\n2 lemons'],
  ['![The chart](https://a.test/chart.png) shows it', 'The chart (https://a.test/chart.png) shows it'],
  ['  1. Run:\n  ```py\n  if a:\n\n      b()  \n  ```', '1. Run:\nif a:\n\n    b()  '],
  ['Une note : *très* « bien »', 'Une note : très « bien »'],
  ['See booking.com or https://a.test/*b*'],
  ['SELECT *, count(*) FROM tides'],
  ['Room 80 €*, suite 120 €* (*with breakfast)'],
  ['带*的为必填项，没有*的可不填'],
  ['Allow "*" or "*"; ^(.*)-(.*)$'],
  ['call handlers[name](event) there'],
  ['del C:\\temp\\*.*'],
  ['- const a = 1;\n+ const a = 2;'],
  ['# of guests: 12', 'of guests: 12'],
  ['**.env** has the **key**s (**80**/**443**)', '.env has the keys (80/443)'],
  ['Build lib/**/*.ts and src/**'],
  ['See [Makefile](Makefile).', 'See Makefile.'],
  ['```\nmake\n``` That builds it.', 'make\nThat builds it.'],
  ['5` and 6``'],
  ['https://a.test/wiki/Tide_(sea) is right'],
  ['~~~ hello ~~~'],
  ['Shared file: the plan\nis on the table'],
];

/**
 * Sends one message through TimelineBuilder and convertMessage, so the checks see the content a
 * real row would get. `from` is spread last and overrides the defaults: without a role in it the
 * message stays an assistant's, even when it has a sender.
 */
const itemOf = (text: string, from: Partial<ServerMessage>, inRoom = false) => {
  const message = { id: 'm', role: 'assistant', at: 0, parts: [{ type: 'text', text }], ...from } as ServerMessage;
  const input = { session: 's', messages: [message], approval: null, live: null, liveId: null, optimistic: [] };
  const [item] = new TimelineBuilder().build({ ...input, inRoom });
  if (!item) throw new Error('No row');
  return convertMessage(item).content;
};

// Who wrote a text is decided by more than the role: the friend's message has the role "assistant"
// too, and differs from the agent's only by its sender. The user's own message is tried both in a
// room and outside one.
test.each(texts)('%j stays as it was written by a person, and an agent’s loses only its formatting', (text, shown) => {
  const friend = itemOf(text, { sender: { id: 'ann', name: 'Ann' } });
  const own = itemOf(text, { role: 'user' }, true);
  for (const content of [friend, own]) {
    expect([messageWords(content), messageToForward(content)]).toEqual([text, text]);
    // An array must match in length here, so the text has to stay one part, though that part may
    // carry further fields.
    expect(content).toMatchObject([{ type: 'text', text }]);
  }
  const pieces = writtenPieces(text);
  // Pieces without a text add nothing to the join, so the pieces with one must cover every
  // character, marks included.
  expect(pieces.map((piece) => ('text' in piece ? piece.text : '')).join('')).toBe(text);
  expect(messageWords(itemOf(text, { role: 'user' }))).toBe(text);
  // With neither a role nor a sender given this is the agent's message: "Kom *hit* nu" must read
  // "Kom hit nu", while an entry with no second text must come out unchanged.
  expect(messageWords(itemOf(text, {}))).toBe(shown ?? text);
});

/** How servers turn a text into sentences: they take every such sign for formatting. */
const spokenSentences = (text: string) =>
  text
    .replace(/```.*?```/gs, '')
    .replace(/^#+\s+/gm, '')
    .replace(/\*\*(.+?)\*\*/gs, '$1')
    .replace(/(?<!\*)\*(?!\s)([^*\n]+)\*/g, '$1')
    .replace(/^[ \t]*[-*][ \t]+/gm, '')
    .replace(/^[ \t]*>[ \t]?/gm, '')
    .replaceAll('**', '')
    .split(/(?<=[.!?。])\s+|\n+/)
    .map((sentence) => sentence.trim())
    .filter(Boolean);

test.each(texts)('the voice is followed through %j', (text) => {
  const shown = toSpeakableText(text);
  // For "- 3 eggs\n- 2 lemons" this gives "3 eggs" and "2 lemons", so the spans below must add up
  // to 2.
  const sentences = spokenSentences(text);
  const { parts, tail } = alignSpoken(shown, sentences);
  const written = parts.map((part) => part.lead + part.text).join('') + tail;
  // Spaces and line breaks are left out of the comparison; a lost, doubled or moved character
  // still fails it.
  expect(written.replace(/\s/g, '')).toBe(shown.replace(/\s/g, ''));
  expect(parts.reduce((sum, { span }) => sum + span, 0)).toBe(sentences.length);
});
