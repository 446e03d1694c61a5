import { findPathWords } from '~/core/links/pathWords';
import { bareDomainPattern, sentenceMarks } from '~/core/thread/spoken/speakable';
import { withoutEnd } from '~/lib/text';

/** A run of text, and how it is rendered. */
export type Piece =
  | { as: 'words' | 'strong' | 'code'; text: string }
  | { as: 'link'; text: string; target: string }
  /** Perhaps a file. `text` is the link's label, if that is not the path itself. */
  | { as: 'path'; path: string; text?: string };

export const words = (text: string): Piece[] => (text ? [{ as: 'words', text }] : []);

/** Splits a text at the matches of a pattern, and maps the matches and the text between them. */
export function splitByPattern<Part = Piece>(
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

const linkFinderPattern = new RegExp(
  `(?<address>https?://[^\\s<>()[\\]]*[^\\s<>()[\\].,;:!?'"])|${bareDomainPattern}`,
  'gi',
);

/** Plain text with its web addresses, host names and files. */
export const linkifyText = (text: string): Piece[] =>
  splitByPattern(
    text,
    linkFinderPattern,
    ({ 0: match, groups }) => {
      if (groups?.address) return [{ as: 'link', text: match, target: match }];
      const host = withoutEnd(match, sentenceMarks);
      return [{ as: 'link', text: host, target: `https://${host}` }, ...words(match.slice(host.length))];
    },
    splitPathWords,
  );
