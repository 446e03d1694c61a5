import { writtenLinkPattern } from '~/core/thread/spoken/speakable';
import { linkPiece } from './markedText';
import { linkifyText, type Piece, splitByPattern } from './pieces';

/** The cells of a Markdown table row. */
const splitTableRow = (line: string): string[] =>
  line
    .trim()
    .replace(/^\|/, '')
    .replace(/(?<!\\)\|$/, '')
    .split(/(?<!\\)\|/)
    .map((cell) => cell.trim().replaceAll('\\|', '|'));

type Alignment = 'center' | 'right' | undefined;

const alignment = (rule: string): Alignment => {
  if (!rule.endsWith(':')) return undefined;
  return rule.startsWith(':') ? 'center' : 'right';
};

export interface Table {
  head: string[];
  alignments: Alignment[];
  /** Each with as many cells as the head. */
  rows: string[][];
}

export function readTable(source: string): Table {
  const [head = [], rules = [], ...rows] = source.split('\n').map(splitTableRow);
  return {
    head,
    alignments: head.map((_, column) => alignment(rules[column] ?? '')),
    rows: rows.map((cells) => head.map((_, column) => cells[column] ?? '')),
  };
}

const markdown = new RegExp(`${writtenLinkPattern}|\\*\\*(?<strong>.+?)\\*\\*|\`(?<code>[^\`]+)\``, 'g');

/** The text of a cell, in which links, bold words and code are still written as Markdown. */
export const cellPieces = (text: string): Piece[] =>
  splitByPattern(
    text,
    markdown,
    ({ groups = {} }) => {
      const { words: shown = '', target, strong, code = '' } = groups;
      if (target) return [linkPiece(shown, target)];
      return [strong ? { as: 'strong', text: strong } : { as: 'code', text: code }];
    },
    linkifyText,
  );
