import type { SessionRow } from '~/core/model/sessionRow';
import { wholeTitle } from '~/core/sessions/rows/rowKinds';
import { searchFold } from '~/lib/text';
import type { TextRanges } from './searchAnswer';

const lines = (...texts: (string | null | undefined)[]) => searchFold(texts.map((text) => text ?? '').join('\n'));

/** Whether a chat with people has all the words, in its title, its person's name or its recap. */
export function roomMatches(row: SessionRow, words: string[]): boolean {
  if (!words.length) return true;
  const text = lines(wholeTitle(row), row.contact?.name, row.recap?.text);
  return words.every((word) => text.includes(word));
}

/** Whether a thread has all the words, also in its tags and project. "#garden" is that tag, or stands in a text. */
export function threadMatches(row: SessionRow, words: string[]): boolean {
  if (!words.length) return true;
  const { tags = [], project, recap } = row;
  const text = lines(wholeTitle(row), tags.join(' '), project, recap?.text);
  const folded = tags.map((tag) => `#${searchFold(tag)}`);
  return words.every((word) => text.includes(word) || folded.includes(word));
}

/** A term may come with the query's own punctuation, such as quotes or a trailing star. */
const outerMarks = /^[^\p{L}\p{N}_]+|[^\p{L}\p{N}_]+$/gu;

/** Lower-casing a whole word gives a final sigma, which lower-casing letter by letter does not. */
const fold = (text: string) => searchFold(text).replaceAll('ς', 'σ');

/** A text folded for comparison, with the range in the original that each of its code units came from. */
function foldWithOrigins(text: string) {
  let folded = '';
  const origins: TextRanges = [];
  for (const { 0: letter, index } of text.matchAll(/\P{M}\p{M}*/gu)) {
    const plain = fold(letter);
    folded += plain;
    for (let unit = 0; unit < plain.length; unit += 1) origins.push([index, index + letter.length]);
  }
  return { folded, origins };
}

function mergeOverlaps(ranges: TextRanges): TextRanges {
  const merged: TextRanges = [];
  for (const [start, end] of ranges.toSorted(([one], [other]) => one - other)) {
    const last = merged.at(-1);
    if (last && start <= last[1]) last[1] = Math.max(last[1], end);
    else merged.push([start, end]);
  }
  return merged;
}

/** Where the terms occur in a text, in order, ignoring case and accents. Overlapping matches are merged. */
export function matchRanges(text: string, terms: readonly string[]): TextRanges {
  const needles = terms.map((term) => fold(term.replace(outerMarks, '') || term.trim())).filter(Boolean);
  if (!needles.length) return [];
  const { folded, origins } = foldWithOrigins(text);
  const found: TextRanges = [];
  for (const needle of needles) {
    for (let at = folded.indexOf(needle); at >= 0; at = folded.indexOf(needle, at + 1)) {
      const first = origins[at];
      const last = origins[at + needle.length - 1];
      if (first && last) found.push([first[0], last[1]]);
    }
  }
  return mergeOverlaps(found);
}
