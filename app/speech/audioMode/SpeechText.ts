/*
 * Turns Markdown into at most about 400 characters of plain text to be read aloud. Marks left by
 * `toSpeakableText` show which stretches to drop, and what remains is shortened.
 */
import {
  bareLinkEndMark,
  bareLinkSpokenMark,
  bareLinkStartMark,
  blockEndMark,
  blockStartMark,
  linkEndMark,
  linkStartMark,
  linkUrlMark,
  toSpeakableText,
} from '~/core/thread/spoken/speakable';
import { collapseSpaces } from '~/lib/text';

const spokenTextLimit = 400;

const blocks = new RegExp(`${blockStartMark}[^${blockEndMark}]*${blockEndMark}`, 'g');
const linkAddresses = new RegExp(`${linkUrlMark}[^${linkEndMark}]*`, 'g');
const writtenBareLinks = new RegExp(
  `${bareLinkStartMark}[^${bareLinkSpokenMark}${bareLinkEndMark}]*${bareLinkSpokenMark}`,
  'g',
);
const marks = new RegExp(`[${linkStartMark}${linkEndMark}${bareLinkStartMark}${bareLinkEndMark}]`, 'g');

function shorten(text: string): string {
  if (text.length <= spokenTextLimit) return text;
  const start = text.slice(0, spokenTextLimit);
  const sentenceEnd = Math.max(...['. ', '? ', '! '].map((mark) => start.lastIndexOf(mark)));
  // A sentence end counts only beyond character 200, so that one short opening sentence is not all
  // that is left. Otherwise the last, perhaps broken, word gives way to an ellipsis.
  return sentenceEnd > spokenTextLimit / 2 ? start.slice(0, sentenceEnd + 1) : `${start.replace(/ \S*$/, '')}…`;
}

/** A reply's Markdown as a few plain sentences: without code, tables and addresses, and cut at a sentence's end. */
export function SpeechText(markdown: string): string {
  // The single marks go last, because the patterns before them need these to find where an address
  // ends.
  const plain = toSpeakableText(markdown)
    .replace(blocks, ' ')
    .replace(linkAddresses, '')
    .replace(writtenBareLinks, '')
    .replace(marks, '');
  return shorten(collapseSpaces(plain));
}
