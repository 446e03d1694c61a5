import { isLinkLike } from '~/core/net/links/threadLinks';
import {
  bareDomainPattern,
  bareLinkEndMark,
  bareLinkSpokenMark,
  bareLinkStartMark,
  blockEndMark,
  blockStartMark,
  linkEndMark,
  linkStartMark,
  linkUrlMark,
  oneStarPattern,
  writtenLinkPattern,
} from '~/core/thread/spoken/speakable';
import { decoded, sentenceMarks, webAddressPattern, withoutEnd } from '~/lib/text';
import { findPathWords } from './pathWords';

/** A run of text, and how it is rendered. What is strong may hold links and code, as a cell does. */
export type Piece =
  | { as: 'words' | 'strong' | 'code'; text: string }
  | { as: 'link'; text: string; target: string }
  /** Perhaps a file. `text` is the link's label, if that is not the path itself. */
  | { as: 'path'; path: string; text?: string };

const words = (text: string): Piece[] => (text ? [{ as: 'words', text }] : []);

/** Splits a text at the matches of a pattern, and maps the matches and the text between them. */
function splitByPattern<Part = Piece>(
  text: string,
  pattern: RegExp,
  found: (match: RegExpExecArray) => Part[],
  between: (text: string) => Part[],
): Part[] {
  const pieces: Part[] = [];
  let end = 0;
  for (const match of text.matchAll(pattern)) {
    if (match.index > end) pieces.push(...between(text.slice(end, match.index)));
    pieces.push(...found(match));
    end = match.index + match[0].length;
  }
  if (end < text.length) pieces.push(...between(text.slice(end)));
  return pieces;
}

/** Splits off the words of a text that may name a file. */
function splitPathWords(text: string): Piece[] {
  const pieces: Piece[] = [];
  let end = 0;
  for (const { at, word } of findPathWords(text)) {
    pieces.push(...words(text.slice(end, at)), { as: 'path', path: word });
    end = at + word.length;
  }
  return [...pieces, ...words(text.slice(end))];
}

const linkFinderPattern = new RegExp(`(?<address>${webAddressPattern})|${bareDomainPattern}`, 'giu');

/** Text as it was written, with its web addresses and host names. */
export const writtenPieces = (text: string, between = words): Piece[] =>
  splitByPattern(
    text,
    linkFinderPattern,
    ({ 0: match, groups }) => {
      if (groups?.address) return [{ as: 'link', text: match, target: match }];
      const host = withoutEnd(match, sentenceMarks);
      return [{ as: 'link', text: host, target: `https://${host}` }, ...words(match.slice(host.length))];
    },
    between,
  );

/** Text as it was written, with its web addresses and host names, and the files that it names. */
const linkifyText = (text: string): Piece[] => writtenPieces(text, splitPathWords);

const anyOf = (...marks: string[]) => `[${marks.join('')}]`;
const noneOf = (...marks: string[]) => `[^${marks.join('')}]*`;

/** A paragraph, code block or table of a message. */
interface MessageBlock {
  as: 'paragraph' | 'code' | 'table';
  text: string;
}

const block = new RegExp(
  `\\n*${blockStartMark}(?<kind>[^])(?<lines>${noneOf(blockEndMark)})(?:${blockEndMark}\\n*)?`,
  'g',
);

/** Where one paragraph has ended with its blank lines and another begins. */
const newParagraph = /(?<=\n\n)(?=[^\n])/;

/** Splits the text of a message, which may carry the marks of `toSpeakableText`, into paragraphs, code and tables. */
export const messageBlocks = (text: string): MessageBlock[] =>
  splitByPattern<MessageBlock>(
    text,
    block,
    ({ groups = {} }) => [{ as: groups.kind === 't' ? 'table' : 'code', text: groups.lines ?? '' }],
    (between) => between.split(newParagraph).map((paragraph) => ({ as: 'paragraph', text: paragraph })),
  );

/** A Markdown link. A target that is not an address may be a file. */
const linkPiece = (text: string, target: string): Piece =>
  isLinkLike(target) ? { as: 'link', text, target } : { as: 'path', path: decoded(target), text };

const wellFormed = new RegExp(
  [
    `${linkStartMark}(?<text>${noneOf(linkStartMark, linkEndMark, linkUrlMark)})${linkUrlMark}(?<target>${noneOf(linkStartMark, linkEndMark)})${linkEndMark}`,
    `${bareLinkStartMark}(?<address>${noneOf(bareLinkStartMark, bareLinkEndMark, bareLinkSpokenMark)})${bareLinkSpokenMark}${noneOf(bareLinkStartMark, bareLinkEndMark)}${bareLinkEndMark}`,
  ].join('|'),
  'g',
);

/** What a broken mark leaves behind: the hidden half of a link, or the mark alone. */
const leftovers = new RegExp(
  [
    `${linkUrlMark}${noneOf(linkEndMark)}${linkEndMark}?`,
    `${bareLinkSpokenMark}${noneOf(bareLinkEndMark)}${bareLinkEndMark}?`,
    anyOf(linkStartMark, linkEndMark, bareLinkStartMark, bareLinkEndMark, blockStartMark, blockEndMark),
  ].join('|'),
  'g',
);

/** A paragraph with its links and files. */
export const paragraphPieces = (text: string): Piece[] =>
  splitByPattern(
    text,
    wellFormed,
    ({ groups = {} }) => {
      const { text: shown = '', target, address = '' } = groups;
      if (target !== undefined) return [linkPiece(shown, target)];
      const isAddress = /^https?:\/\//i.test(address);
      return isAddress ? [{ as: 'link', text: address, target: address }] : words(address);
    },
    (between) => linkifyText(between.replace(leftovers, '')),
  );

const writtenLinks = new RegExp(
  `${linkStartMark}(${noneOf(linkStartMark, linkUrlMark)})${linkUrlMark}(${noneOf(linkStartMark, linkEndMark)})${linkEndMark}`,
  'g',
);
const addresses = new RegExp(
  `${bareLinkStartMark}(${noneOf(bareLinkStartMark, bareLinkSpokenMark)})${bareLinkSpokenMark}${noneOf(bareLinkStartMark, bareLinkEndMark)}${bareLinkEndMark}`,
  'g',
);
const blocks = new RegExp(`${blockStartMark}[^]([^${blockEndMark}]*)${blockEndMark}?`, 'g');

/** Whether a label says where its link leads: it is the whole address, or the end of a file's path. */
const namesTarget = (words: string, target: string) =>
  target.endsWith(words) && !/:\/\/./.test(target.slice(0, -words.length));

/** A message's text for copying or quoting, without the marks of `toSpeakableText`. */
export const textToCopy = (text: string): string =>
  text
    .replace(writtenLinks, (_, words: string, target: string) =>
      namesTarget(words, target) ? words : `${words} (${target})`,
    )
    .replace(addresses, '$1')
    .replace(blocks, '$1');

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

interface Table {
  head: string[];
  alignments: Alignment[];
  /** Each with as many cells as the head. */
  rows: string[][];
}

export function readTable(source: string): Table {
  const [named = [], rules = [], ...rows] = source.split('\n').map(splitTableRow);
  // A row may have more cells than the head.
  const head = Array.from(
    { length: Math.max(named.length, ...rows.map(({ length }) => length)) },
    (_, at) => named[at] ?? '',
  );
  return {
    head,
    alignments: head.map((_, column) => alignment(rules[column] ?? '')),
    rows: rows.map((cells) => head.map((_, column) => cells[column] ?? '')),
  };
}

const markdown = new RegExp(
  `${writtenLinkPattern}|\\*\\*(?<strong>.+?)\\*\\*(?!\\*)|\`(?<code>[^\`]+)\`|<br ?/?>|${oneStarPattern}`,
  'gu',
);

/** The text of a cell, in which links, emphasis and code are still written as Markdown, and lines end with "<br>". */
export const cellPieces = (text: string): Piece[] =>
  splitByPattern(
    text,
    markdown,
    ({ groups = {} }) => {
      const { words: shown = '', target, strong, code, italic = '\n' } = groups;
      if (target) return [linkPiece(shown, target)];
      if (strong) return [{ as: 'strong', text: strong }];
      return code ? [{ as: 'code', text: code }] : cellPieces(italic);
    },
    linkifyText,
  );
