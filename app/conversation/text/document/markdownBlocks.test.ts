/*
 * Checks how `markdownBlocks` splits a source into blocks, with each block flattened to a short
 * string of its kind, its source line counted from 0, and its text.
 */
import { expect, test } from 'vitest';
import { markdownBlocks } from './markdownBlocks';

/**
 * Heading levels are left out, so these cases do not check them.
 */
const outline = (source: string) =>
  markdownBlocks(source).map((block) =>
    block.kind === 'list'
      ? `${block.ordered ? 'ol' : 'ul'} ${block.items.map(({ line, text }) => `${line}:${text}`).join(', ')}`
      : `${block.kind} ${block.line}:${block.text}`,
  );

test.each([
  ['any line ends', '# Title\r\n\r\none\r two \n', ['heading 0:Title', 'paragraph 2:one two']],
  ['seven hashes', '####### no', ['paragraph 0:####### no']],
  ['a paragraph up to the next block', 'a\n## b\nc\n- d', ['paragraph 0:a', 'heading 1:b', 'paragraph 2:c', 'ul 3:d']],
  ['a list across blank lines', '1. a\n   more\n\n- b\n\ntext', ['ol 0:a more, 3:b', 'paragraph 5:text']],
  ['an unindented line after an item', '- a\nb', ['ul 0:a', 'paragraph 1:b']],
  ['a fence closed only by as long a run', '````\n```\n# x\n````\nb', ['raw 0:````\n```\n# x\n````', 'paragraph 4:b']],
  ['an unclosed fence', 'a\n~~~\n\n- b', ['paragraph 0:a', 'raw 1:~~~\n\n- b']],
  ['a table', '| a |\n|---|\nb', ['raw 0:| a |\n|---|', 'paragraph 2:b']],
])('%s', (_name, source, expected) => expect(outline(source)).toEqual(expected));
