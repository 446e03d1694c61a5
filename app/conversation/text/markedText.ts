import { isLinkLike } from '~/core/links/threadLinks';
import {
  bareLinkEndMark,
  bareLinkSpokenMark,
  bareLinkStartMark,
  blockEndMark,
  blockStartMark,
  linkEndMark,
  linkStartMark,
  linkUrlMark,
} from '~/core/thread/spoken/speakable';
import { linkifyText, type Piece, splitByPattern, words } from './pieces';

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
export const linkPiece = (text: string, target: string): Piece =>
  isLinkLike(target) ? { as: 'link', text, target } : { as: 'path', path: target, text };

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

/** A message's text for copying or quoting, without the marks of `toSpeakableText`. */
export const plainText = (text: string): string =>
  text
    .replace(writtenLinks, (_, words: string, target: string) =>
      target.endsWith(words) ? words : `${words} (${target})`,
    )
    .replace(addresses, '$1')
    .replace(blocks, '$1');
