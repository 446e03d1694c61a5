/*
 * Checks how Markdown source splits into blocks, and that each block keeps the index of its source
 * line, counted from 0. The parsed tree is flattened by a recursive helper into short strings, so
 * an expected result shows kind, line, text and nesting together. The same numbered-steps sample
 * feeds both the parser table and the check on collected texts. The last table follows a line from
 * one version of a text to another.
 */
import { expect, test } from 'vitest';
import { type Block, documentTexts, lineAfterEdit, markdownBlocks } from './markdownBlocks';

const outline = (blocks: Block[]): string[] =>
  blocks.map((block) => {
    if (block.kind === 'rule') return `rule ${block.line}`;
    // Blocks inside a quote keep the line numbers of the whole document, so a nested paragraph may
    // show the same number as its quote.
    if (block.kind === 'quote') return `quote ${block.line}:(${outline(block.blocks).join('; ')})`;
    if (block.kind !== 'list') return `${block.kind} ${block.line}:${block.text}`;
    const items = block.items.map(({ line, text, blocks: inner }) =>
      [`${line}:${text}`, ...(inner.length ? [`(${outline(inner).join('; ')})`] : [])].join(' '),
    );
    // Only the first item's number is shown. The numbers of later items are not checked by this
    // outline.
    return `${block.start ?? '•'} ${items.join(', ')}`;
  });

/**
 * Anything indented by two blanks or more belongs to its step. "Then wait." has three, too few for
 * the bullet "that", which needs four, so it falls to step 2. "run it" has seven, past the six at
 * which a step's content becomes code.
 */
const steps = `1. Install it:
   \`\`\`sh
   npm i
     --all
   \`\`\`
2. Choose:
  - this
    or more
  - that

   Then wait.

3. Go

       run it
       run more

End`;

test.each([
  ['any line ends', '# Title\r\n\r\none\r two \n', ['heading 0:Title', 'paragraph 2:one two']],
  ['seven hashes', '####### no', ['paragraph 0:####### no']],
  ['a paragraph up to the next block', 'a\n## b\nc\n- d', ['paragraph 0:a', 'heading 1:b', 'paragraph 2:c', '• 3:d']],
  ['a list across blank lines', '1. a\n   more\n\n2. b\n\ntext', ['1 0:a more, 3:b', 'paragraph 5:text']],
  ['an unindented line below an item', '1. a\nb\n2. c\n\nd', ['1 0:a', 'paragraph 1:b', '2 2:c', 'paragraph 4:d']],
  [
    'a quote with a paragraph of two lines and a list',
    'a\n> b\n> c\n>\n> - d\n>> e\n\nf',
    ['paragraph 0:a', 'quote 1:(paragraph 1:b c; • 4:d; quote 5:(paragraph 5:e))', 'paragraph 7:f'],
  ],
  ['rules', 'a\n---\n- b\n* * *\n- c\n___', ['paragraph 0:a', 'rule 1', '• 2:b', 'rule 3', '• 4:c', 'rule 5']],
  ['lines that end with two blanks', 'a  \nb\nc  \n\n- d  \n  e', ['paragraph 0:a\nb c', '• 4:d\ne']],
  ['fields at the top', '---\nname: a\nsize: 2\n---\nb', ['raw 0:name: a\nsize: 2', 'paragraph 4:b']],
  ['a rule at the top', '---\nNote: a\n\n---', ['rule 0', 'paragraph 1:Note: a', 'rule 3']],
  ['a fence closed only by as long a run', '````\n```\n# x\n````\nb', ['raw 0:````\n```\n# x\n````', 'paragraph 4:b']],
  ['an unclosed fence', 'a\n~~~\n\n- b', ['paragraph 0:a', 'raw 1:~~~\n\n- b']],
  ['a table', '| a |\n|---|\nb', ['raw 0:| a |\n|---|', 'paragraph 2:b']],
  [
    'what is indented below a step',
    steps,
    [
      '1 0:Install it: (raw 1:```sh\nnpm i\n  --all\n```), ' +
        '5:Choose: (• 6:this or more, 8:that; paragraph 10:Then wait.), ' +
        '12:Go (raw 14:```\nrun it\nrun more\n```)',
      'paragraph 17:End',
    ],
  ],
  ['steps parted by code', '1. a\n```\nb\n```\n2. c', ['1 0:a', 'raw 1:```\nb\n```', '2 4:c']],
  ['bullets as far left as the steps', '1. a\n- b\n2. c', ['1 0:a', '• 1:b', '2 2:c']],
  ['a step that is only code', '1. ```\n   a\n   ```\n2. ```b``` c', ['1 0: (raw 0:```\na\n```), 3:```b``` c']],
])('%s', (_name, source, expected) => expect(outline(markdownBlocks(source))).toEqual(expected));

test('every text has its line, also inside lists', () => {
  expect(documentTexts(steps).map(({ line }) => line)).toEqual([0, 1, 5, 6, 8, 10, 12, 14, 17]);
});

test.each([
  ['a paragraph above it has gone', 4, 'a\n\nb\n\nc', 'b\n\nc', 2],
  ['its own text has changed', 2, 'a\n\nb\n\nc', 'a\n\nB\n\nc', null],
  ['its second line is read', 1, 'a\nb\n\nc', 'new\n\na\nb', 2],
  ['the same text stands there twice', 6, 'a\n\nb\n\nc\n\na', 'x\n\na\n\nb\n\nc\n\na', 8],
])('a line that is read aloud is found after an edit: %s', (_name, line, before, now, expected) =>
  expect(lineAfterEdit(line, before, now)).toBe(expected),
);
