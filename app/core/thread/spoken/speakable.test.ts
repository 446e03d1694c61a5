/*
 * Checks the conversion of a reply's Markdown into the text to be read aloud, once for whole texts
 * and once for texts that arrive bit by bit. The table compares whole results after `read` has
 * swapped the private-use marks for visible signs, so a misplaced mark shows up as a plain
 * difference between strings. The growing test needs no written results: it takes
 * `toSpeakableText` as the measure for `growingSpeakableText`, which keeps finished paragraphs in
 * module state between calls.
 */
import { expect, test } from 'vitest';
import { growingSpeakableText, toSpeakableText } from './speakable';

/** The marks in readable form: ⟨words|address⟩, ⟪written|said⟫, and a block between ▮. */
const read = (markdown: string) => {
  const marks: Record<string, string> = {
    '\uE001': '⟨',
    '\uE003': '|',
    '\uE002': '⟩',
    '\uE004': '⟪',
    '\uE006': '|',
    '\uE005': '⟫',
  };
  // Block marks are not in the table and fall through to ▮. So would a placeholder that was never
  // put back, as U+E000 lies in the range too.
  return toSpeakableText(markdown).replace(/[\uE000-\uE012]/g, (mark) => marks[mark] ?? '▮');
};

// The letter right behind an opening ▮ is part of the output: `c` for code, `t` for a table.
// Expected texts also show what survives a block: in "1. ```sh" the number is pushed as prose
// before the block, which leaves "1." on its own line.
test.each([
  ['stars in code stay', 'Use `src/*.ts` and `lib/*.ts`, not `a ** b`', 'Use src/*.ts and lib/*.ts, not a ** b'],
  ['stars in an address stay', '*See* [the list](https://a.dev/*x*) *now*', 'See ⟨the list|https://a.dev/*x*⟩ now'],
  ['stars in a path or a call stay', '**/*.ts, src/** and f(**a) or g(**b)', '**/*.ts, src/** and f(**a) or g(**b)'],
  ['paths can be bold', '**/compact** and **src/**, or macOS/**Linux**', '/compact and src/, or macOS/Linux'],
  ['a link in code stays', 'Write `[text](url)`', 'Write [text](url)'],
  ['a limit in a list keeps its sign', '- > 90 %: red\n- > 50 %: yellow', '> 90 %: red\n> 50 %: yellow'],
  ['emphasis, headings, lists and quotes go', '## Two **bold** words\n- *one*\n> said', 'Two bold words\none\nsaid'],
  [
    'emphasis may begin with a sign, a link or code',
    '*(optional)* *"So what?"* *« Et alors ? »* *”Nå?”* *→ next* *[the list](https://a.dev/x)* *docs.dev* *`npm i`* 请运行*`npm i`*。',
    '(optional) "So what?" « Et alors ? » ”Nå?” → next ⟨the list|https://a.dev/x⟩ ⟨docs.dev|https://docs.dev⟩ npm i 请运行npm i。',
  ],
  [
    'other single stars stay',
    '80 €*, 90 €* (net)\n(*) or "*" and "*"\n„*“ oder „*“\n»*« oder »*«, “*”, “*”\n*.log, src/*.ts, *.*\n`a`*`b`*`c`\n.*(foo).*\n80元*（含税），90元*（不含税）',
    '80 €*, 90 €* (net)\n(*) or "*" and "*"\n„*“ oder „*“\n»*« oder »*«, “*”, “*”\n*.log, src/*.ts, *.*\na*b*c\n.*(foo).*\n80元*（含税），90元*（不含税）',
  ],
  ['a star that stands apart is no emphasis', '* **Size**: *small*\n* 2 * 3 * 4', 'Size: small\n2 * 3 * 4'],
  [
    'a sentence keeps its end',
    'Read https://www.docs.dev/a. Or docs.dev.',
    'Read ⟪https://www.docs.dev/a|docs.dev link⟫. Or ⟨docs.dev|https://docs.dev⟩.',
  ],
  ['an e-mail address is no link', 'Ask ana@docs.dev', 'Ask ana@docs.dev'],
  [
    'neither is a file, nor code',
    'Set it in tsconfig.app.json, call logger.info("x")',
    'Set it in tsconfig.app.json, call logger.info("x")',
  ],
  [
    'a label with brackets, a badge, and a path with blanks',
    '[app/[id]/page.tsx](app/x.tsx), [![Build](https://a.dev/b.svg)](https://a.dev/runs), [May](</srv/My files/May.pdf>)',
    '⟨app/[id]/page.tsx|app/x.tsx⟩, ⟨Build|https://a.dev/runs⟩, ⟨May|/srv/My files/May.pdf⟩',
  ],
  ['a longer fence holds a shorter one', 'So:\n````md\n```\n*x*\n```\n````\nDone', 'So:\n▮c```\n*x*\n```▮\nDone'],
  ['a step that is only code', '1. ```sh\n   npm i\n   ```\n2. Wait', '1.\n▮cnpm i▮\n2. Wait'],
  ['a fence closed on its own line', '```npm i``` installs\nit', 'npm i installs\nit'],
  ['a fence never closed takes the rest', '~~~\nfirst\nsecond', '▮cfirst\nsecond▮'],
  [
    'a table stands on its own lines',
    'Sizes\n| a | b |\n|---|:-:|\n| 1 | 2 |\nEnd',
    'Sizes\n▮t| a | b |\n|---|:-:|\n| 1 | 2 |▮\nEnd',
  ],
  ['a row that is still being written', '| a | b |\n|---|---|\n| 1 | 2', '▮t| a | b |\n|---|---|\n| 1 | 2▮'],
  ['bars without a rule are prose', '| a | b |\nEnd', '| a | b |\nEnd'],
  ['a directive leaves a blank', 'Look [[visual: a cat]] here', 'Look   here'],
])('%s', (_, markdown, spoken) => expect(read(markdown)).toBe(spoken));

test('a text that grows is converted as if it had come at once', () => {
  const paragraphs = [
    '# Tides\n- *high*\n- low',
    'See [the list](https://a.dev/*x*) and `a ** b`.',
    '```sh\nnpm i\n\n# two\n```',
    '1. ```sh\n   npm i\n\n   # two\n   ```',
    '| a | b |\n|---|---|\n| 1 | 2 |',
    '  indented **bold',
    'and bold** ends.\n\n\n',
    '````md\n```\n\nx\n\n````',
    'Look [[visual: a\n\ncat]] here',
    '~~~\nnever closed',
    'still code',
  ];
  // Reversed, the fence that never closes comes second and swallows the paragraphs after it, so
  // nothing behind it may count as finished. The first five alone end in a table.
  const texts = [paragraphs, paragraphs.toReversed(), paragraphs.slice(0, 5)].map((some) => some.join('\n\n'));
  expect(growingSpeakableText('Done.\n\nThe tests pass.')).toBe('Done.\n\nThe tests pass.');
  expect(growingSpeakableText('Done. I wrote them.')).toBe('Done. I wrote them.');
  for (const text of texts) {
    // Starts from the empty text, which resets what was kept from the previous text, and includes
    // the full length.
    for (let length = 0; length <= text.length; length += 1) {
      const grown = text.slice(0, length);
      // The measure needs `isGrowing` as well: an open "**bold" at the very end loses its stars,
      // but has them again once another paragraph follows.
      expect(growingSpeakableText(grown)).toBe(toSpeakableText(grown, true));
    }
  }
});
