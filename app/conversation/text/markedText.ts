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
} from '~/core/thread/speakable';
import { cut, linkifyText, type Piece, words } from './pieces';

/** A written link: an address becomes one at once, anything else may be a file. */
export const writtenLink = (text: string, target: string): Piece =>
  isLinkLike(target) ? { as: 'link', text, target } : { as: 'path', path: target, text };

const anyOf = (...marks: string[]) => `[${marks.join('')}]`;
const noneOf = (...marks: string[]) => `[^${marks.join('')}]*`;

const wellFormed = new RegExp(
  [
    `\\n*${blockStartMark}(?<kind>[^])(?<lines>${noneOf(blockEndMark)})(?:${blockEndMark}\\n*)?`,
    `${linkStartMark}(?<text>${noneOf(linkStartMark, linkEndMark, linkUrlMark)})${linkUrlMark}(?<target>${noneOf(linkStartMark, linkEndMark)})${linkEndMark}`,
    `${bareLinkStartMark}(?<address>${noneOf(bareLinkStartMark, bareLinkEndMark, bareLinkSpokenMark)})${bareLinkSpokenMark}${noneOf(bareLinkEndMark)}${bareLinkEndMark}`,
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

/** The text of a message, which may carry the marks of `toSpeakableText`. */
export const messagePieces = (text: string): Piece[] =>
  cut(
    text,
    wellFormed,
    ({ groups = {} }) => {
      const { kind, lines = '', text: shown = '', target, address = '' } = groups;
      if (kind) return [{ as: kind === 't' ? 'table' : 'block', text: lines }];
      if (target !== undefined) return [writtenLink(shown, target)];
      const isAddress = /^https?:\/\//i.test(address);
      return isAddress ? [{ as: 'link', text: address, target: address }] : words(address);
    },
    (between) => linkifyText(between.replace(leftovers, '')),
  );
