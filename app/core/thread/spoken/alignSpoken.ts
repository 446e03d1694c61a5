import { isInsideWord } from '~/lib/text';
import {
  bareLinkEndMark,
  bareLinkSpokenMark,
  bareLinkStartMark,
  blockEndMark,
  blockStartMark,
  linkEndMark,
  linkStartMark,
  linkUrlMark,
} from './speakable';

/** A piece of a reply's text and the sentences that were spoken for it. */
export interface SpokenPart {
  /** Unspoken text before the piece: whitespace, code, a table. */
  lead: string;
  text: string;
  /** The first of its sentences. */
  i: number;
  /** How many there are: a code block may be read as several, and so may words that differ from what was said. */
  span: number;
}

export interface SpokenText {
  parts: SpokenPart[];
  /** What is written but not spoken yet. */
  tail: string;
}

/** Words, links, and what holds letters that aren't said: blocks and addresses. */
const wordsAndHidden = new RegExp(
  [
    '([\\p{L}\\p{N}]+)',
    `${blockStartMark}[^${blockEndMark}]*`,
    `${linkUrlMark}[^${linkEndMark}]*`,
    `(?:${linkStartMark}|${bareLinkStartMark}[^${bareLinkSpokenMark}]*)([^${linkUrlMark}${bareLinkEndMark}]*)`,
  ].join('|'),
  'gu',
);

const lettersOf = (text: string) => text.replace(/[^\p{L}\p{N}]+/gu, '');

/** The letters and digits that a voice says of a text, and the offset of each. Those of a link have that of its start. */
function spokenLetters(text: string) {
  let letters = '';
  const offsets = new Uint32Array(text.length);
  for (const { 1: word, 2: link = '', index } of text.matchAll(wordsAndHidden)) {
    const said = word ?? lettersOf(link);
    for (let at = 0; at < said.length; at += 1) offsets[letters.length + at] = word ? index + at : index;
    letters += said;
  }
  return { letters, offsets };
}

const opening = '[\\p{Ps}\\p{Pi}]';
/** What stands between the letters of two sentences. What it doesn't match are signs that open the second one. */
const border = new RegExp(
  [
    // The signs that close the first one: up to the end of the line, or to the last blank or opening signs.
    `^([^\\n${blockStartMark}]*?)`,
    `(?=[\\n${blockStartMark}]|(?<!\\s)\\s+(?:${opening}+\\s*)?$|(?<!${opening})${opening}*$)`,
    // What belongs to neither: blanks, blocks, lines without letters.
    `(?:[^]*[\\n${blockEndMark}])?\\s*`,
  ].join(''),
  'u',
);

/** How many of the next sentences are looked for where one was said otherwise than it is written. */
const lookAhead = 8;
/** By so many of its last letters, the end of such a sentence is found. */
const endingLength = 16;

/** What some sentences may have been said for: a block, or a line each. */
const blockOrLines = (count: number) =>
  new RegExp(`^\\s*(?:${blockStartMark}[^${blockEndMark}]*.?|(?:[^\\n${blockStartMark}]+\\s*){0,${count}})`);

/**
 * Finds the spoken sentences in the text of a reply, which may hold more than was read. It compares only their letters,
 * as a voice leaves out other signs.
 */
export function alignSpoken(reply: string, sentences: string[]): SpokenText {
  // Every sentence has something before and after it, and no letter has the offset 0.
  const text = `\n${reply}\n`;
  const { letters, offsets } = spokenLetters(text);
  const said = sentences.map(lettersOf);
  const offsetOf = (letter: number) => offsets[letter] || text.length;

  const isCut = (letter: number) => isInsideWord(text, offsetOf(letter));
  const find = (words: string, from: number) => {
    let at = words ? letters.indexOf(words, from) : -1;
    while (at >= 0 && (isCut(at) || isCut(at + words.length))) at = letters.indexOf(words, at + 1);
    return at;
  };
  /** Which of the next sentences stands first from a letter on. */
  const findNext = (from: number, first: number) => {
    let next: { i: number; at: number } | undefined;
    for (let i = first; i < said.length && next?.at !== from && (!next || i < first + lookAhead); i += 1) {
      const words = said[i] ?? '';
      // One or two letters stand in many places.
      const at = i === first || words.length > 2 ? find(words, from) : -1;
      if (at >= 0 && !(next && next.at <= at)) next = { i, at };
    }
    return next;
  };
  /** Where the sentence before a letter ends in the text, and where the one that begins with it starts. */
  const borderAt = (letter: number) => {
    const from = letter && offsetOf(letter - 1) + 1;
    let next = letter;
    // All of a link belongs to the sentence in which it begins.
    while (offsetOf(next) < from) next += 1;
    const [all = '', closing = ''] = border.exec(text.slice(from, offsetOf(next))) ?? [];
    return { end: from + closing.length, start: from + all.length };
  };

  const parts: SpokenPart[] = [];
  let end = 1;
  const add = (from: number, to: number, i: number, span: number) => {
    const written = text.slice(from, to).trim();
    if (!written || !span) return;
    const start = text.indexOf(written, from);
    parts.push({ lead: text.slice(end, start), text: written, i, span });
    end = start + written.length;
  };

  let at = 0;
  let i = 0;
  for (let next = findNext(at, i); next; next = findNext(at, i)) {
    const { start } = borderAt(next.at);
    // What is written before it belongs to those that were said otherwise.
    add(end, start, i, next.i - i);
    at = next.at + (said[next.i]?.length ?? 0);
    const last = parts.at(-1);
    const to = borderAt(at).end;
    // It may be in a link that began with the last one.
    if (last && to <= end) last.span = next.i + 1 - last.i;
    else add(start, to, next.i, 1);
    i = next.i + 1;
  }
  const ending = said.at(-1)?.slice(-endingLength) ?? '';
  const found = ending.length < endingLength ? -1 : letters.indexOf(ending, at);
  const [rest = ''] = blockOrLines(said.length - i).exec(text.slice(end)) ?? [];
  add(end, found < 0 ? end + rest.length : borderAt(found + endingLength).end, i, said.length - i);
  return { parts, tail: text.slice(end, -1) };
}
