/*
 * Checks, for English, whose words a first utterance is taken to be. Each row names what was heard
 * or done last, what the box holds, the words and the expected owner. The first two are looked up
 * in the tables below, whose keys also make the test titles readable.
 */
import { expect, test } from 'vitest';
import { firstWordsAreFor, type KnownUnsent } from './firstWords';

const knownAfter: Record<string, KnownUnsent> = {
  'a reply': 'nothing',
  '“Not sent.”': 'failed',
  '“That needs a tap.”': 'waiting',
  'a press in the countdown': 'stopped',
  '“Not sent.” of a thread, in a new chat': 'elsewhere',
};
const boxes: Record<string, { spoken: string[]; hasTyped: boolean }> = {
  nothing: { spoken: [], hasTyped: false },
  'spoken words': { spoken: ['Buy milk.'], hasTyped: false },
  'typed words': { spoken: [], hasTyped: true },
  both: { spoken: ['Buy milk.'], hasTyped: true },
};

// Neighbouring rows mostly differ in one thing, to show where a border runs. After a reply, "Send
// it." goes to the box with spoken words alone, but counts as new once typed text stands beside
// them. After a stopped countdown even "And bread." belongs to the box, since that case returns
// before the words are parsed.
test.each([
  ['“Not sent.”', 'nothing', 'Send it.', 'failed'],
  ['“Not sent.”', 'nothing', 'Try again.', 'failed'],
  ['“Not sent.”', 'nothing', 'Cancel.', 'failed'],
  ['“Not sent.”', 'nothing', 'Delete everything.', 'failed'],
  ['“Not sent.”', 'nothing', 'Delete old log files.', 'new'],
  ['“Not sent.”', 'nothing', 'Buy bread.', 'new'],
  ['“Not sent.”', 'typed words', 'Send it.', 'failed'],
  ['“Not sent.”', 'spoken words', 'Send it.', 'box'],
  ['“Not sent.”', 'both', 'Delete that.', 'box'],
  ['“Not sent.”', 'spoken words', 'And bread.', 'new'],
  ['“That needs a tap.”', 'nothing', 'Send it.', 'new'],
  ['“That needs a tap.”', 'spoken words', 'Send it.', 'box'],
  ['a press in the countdown', 'spoken words', 'No, cancel.', 'box'],
  ['a press in the countdown', 'spoken words', 'And bread.', 'box'],
  ['“Not sent.” of a thread, in a new chat', 'spoken words', 'Send it.', 'elsewhere'],
  ['“Not sent.” of a thread, in a new chat', 'nothing', 'Delete everything.', 'elsewhere'],
  ['“Not sent.” of a thread, in a new chat', 'nothing', 'Buy bread.', 'new'],
  ['a reply', 'spoken words', 'Send it.', 'box'],
  ['a reply', 'both', 'Send it.', 'new'],
  ['a reply', 'spoken words', 'Delete everything.', 'new'],
  ['a reply', 'spoken words', 'Yes, send it.', 'new'],
  ['a reply', 'spoken words', 'Okay, send it.', 'new'],
])('after %s, with %s in the box, “%s” is for: %s', (last, held, words, expected) => {
  // The defaults also catch a name that matches no key, so a misspelt one would run as 'nothing'
  // or an empty box.
  const [known = 'nothing', box = { spoken: [], hasTyped: false }] = [knownAfter[last], boxes[held]];
  expect(firstWordsAreFor(words, known, box, 'en')).toBe(expected);
});
