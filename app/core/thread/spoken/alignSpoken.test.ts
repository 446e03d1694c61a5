/*
 * Checks how spoken sentences are matched to the Markdown they were read from. Each case runs its
 * Markdown through `toSpeakableText`, aligns the result with the sentences, and flattens the parts
 * and the tail into one string that is compared exactly. Blanks and line breaks at the edges of a
 * piece therefore count too.
 */
import { expect, test } from 'vitest';
import { alignSpoken } from './alignSpoken';
import { toSpeakableText } from './speakable';

/** The rendered pieces: unspoken text in brackets, and each piece followed by its sentences. */
function pieces(markdown: string, ...sentences: string[]): string {
  const { parts, tail } = alignSpoken(toSpeakableText(markdown), sentences);
  const bare = (text: string) => text.replace(/[\uE000-\uE012][ct]?/g, '').replaceAll('\n', '⏎');
  // A lead of mere whitespace gives an empty string and so no brackets. `/1+2` says that the piece
  // covers two sentences, starting with index 1.
  const onRender = parts.map(
    ({ lead, text, i, span }) => `${lead.trim() && `(${bare(lead)})`}${bare(text)}/${i}+${span}`,
  );
  // The tail isn't trimmed, so `… Two.` keeps the blank after `One.`; an empty tail is dropped.
  return [...onRender, tail && `…${bare(tail)}`].filter(Boolean).join(' ');
}

const code = 'So:\n```\nrun\n```\nDone.';

// In the table case, twelve sentences match nothing, yet `Done.` is found at index 13: the
// look-ahead limit applies only once some match exists.
test.each([
  [
    'stars that the voice leaves out',
    ['Use `src/*.ts`. Or `a ** b`.', 'Use src/.ts.', 'Or a b.'],
    'Use src/*.ts./0+1 Or a ** b./1+1',
  ],
  ['stars that the voice says', ['Use `src/*.ts`.', 'Use src/*.ts.'], 'Use src/*.ts./0+1'],
  ['a block that was not read', [code, 'So:', 'Done.'], 'So:/0+1 (⏎run⏎)Done./1+1'],
  [
    'two blocks in a row that were not read',
    ['So:\n```\nrun\n```\n```\nsee\n```\nDone.', 'So:', 'Done.'],
    'So:/0+1 (⏎run⏎see⏎)Done./1+1',
  ],
  [
    'a block that was read as two sentences',
    [code, 'So:', 'Some code.', 'It runs.', 'Done.'],
    'So:/0+1 run/1+2 Done./3+1',
  ],
  ['words that are not spoken yet', ['One. Two.', 'One.'], 'One./0+1 … Two.'],
  ['a voice that says something else', ['One. Two.', 'Uno.', 'Two.'], 'One./0+1 Two./1+1'],
  ['a voice that leaves something out', ['One. And so on. Two.', 'One.', 'Two.'], 'One./0+1 ( And so on. )Two./1+1'],
  [
    'a voice that says code otherwise',
    ['So:\n```\nrun\n```\nIt costs 5 €. Done. More.', 'So:', 'It costs five euros.', 'Done.'],
    'So:/0+1 run⏎It costs 5 €./1+1 Done./2+1 … More.',
  ],
  [
    'signs that the voice takes for formatting',
    ['Call 2**10 or \\*12*34#.\n- 5 degrees\n> 3 left', 'Call 210 or \\1234#.', '5 degrees', '3 left'],
    'Call 2**10 or *12*34#./0+1 - 5 degrees/1+1 3 left/2+1',
  ],
  [
    'a table that was read in more sentences than are looked ahead',
    ['So:\n|a|\n|-|\n|1|\n\nDone.', 'So:', ...Array(12).fill('And one.'), 'Done.'],
    'So:/0+1 |a|⏎|-|⏎|1|/1+12 Done./13+1',
  ],
  ['code that was read last, while the text grows', [`${code} Mo`, 'So:', 'Some code.'], 'So:/0+1 run/1+1 …⏎Done. Mo'],
  [
    'a link of several sentences',
    ['See [What’s new? Read on.](https://a.dev) Bye.', 'See What’s new?', 'Read on.', 'Bye.'],
    'See What’s new? Read on.https://a.dev/0+2 Bye./2+1',
  ],
  ['a word that is a part of another', ['Nothing new. No.', 'No.'], '(Nothing new. )No./0+1'],
  [
    'sentences without blanks between them',
    ['好。“行”，他说。[这](https://a.dev)对👍\n「はい」', '好。', '“行”，他说。', '这对', '「はい」'],
    '好。/0+1 “行”，他说。/1+1 这https://a.dev对👍/2+1 「はい」/3+1',
  ],
] as const)('%s', (_, [markdown, ...sentences], onRender) => expect(pieces(markdown, ...sentences)).toBe(onRender));
