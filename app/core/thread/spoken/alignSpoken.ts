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

/** The most sentences that one block may have been read as. */
const maxBlockSpan = 4;

interface Stretch {
  end: number;
  /** What the stretch looks like on the screen. */
  text: string;
}

function gapAt(text: string, at: number): Stretch {
  const gap = /\s*/y;
  gap.lastIndex = at;
  const [blank = ''] = gap.exec(text) ?? [];
  return { end: at + blank.length, text: blank.replace(/[^\n]/g, '') || ' ' };
}

const after = (text: string, mark: string, at: number) => {
  const found = text.indexOf(mark, at);
  return found < 0 ? text.length : found + 1;
};

/** Skips link markers and the URLs they hide. */
function skipMarks(text: string, from: number, linkStarts: boolean): number {
  let at = from;
  for (;;) {
    const mark = text[at];
    if (mark === linkEndMark || (linkStarts && mark === linkStartMark)) at += 1;
    else if (mark === linkUrlMark) at = after(text, linkEndMark, at);
    else return at;
  }
}

/** Servers take every star for formatting, and each "-" or ">" at the start of a line. */
const isUnspokenSign = (text: string, at: number) =>
  text[at] === '*' || (/[->]/.test(text[at] ?? '') && /(?:^|\n)[ \t]*$/.test(text.slice(Math.max(0, at - 20), at)));

/** Matches a sentence at an offset of the text. The match may end early if a block interrupts the sentence. */
function match(text: string, sentence: string, from: number): (Stretch & { split: boolean }) | null {
  let at = from;
  let shown = '';
  let said = 0;
  const take = (end: number) => {
    shown += text.slice(at, end);
    at = end;
  };
  while (said < sentence.length) {
    take(skipMarks(text, at, true));
    const letter = sentence[said] ?? '';
    if (text[at] === bareLinkStartMark) {
      const spoken = after(text, bareLinkSpokenMark, at);
      const end = after(text, bareLinkEndMark, at);
      const words = text.slice(spoken, end - 1);
      if (spoken >= end || !sentence.startsWith(words, said)) return null;
      said += words.length;
      take(end);
    } else if (text[at] === '*' && letter === '\\') {
      // A star that was written with a backslash.
      said += 1;
    } else if (text[at] !== letter && isUnspokenSign(text, at)) {
      // The voice leaves such signs out, with the blank that follows.
      take(/\s/.test(letter) ? at + 1 : gapAt(text, at + 1).end);
    } else if (/\s/.test(letter)) {
      const gap = gapAt(text, at);
      if (gap.end === at) return null;
      said = gapAt(sentence, said).end;
      if (shown && said < sentence.length && text[gap.end] === blockStartMark)
        return { end: at, text: shown, split: true };
      shown += gap.text;
      at = gap.end;
    } else if (text[at] === letter) {
      take(at + 1);
      said += 1;
    } else return null;
  }
  take(skipMarks(text, at, false));
  return { end: at, text: shown, split: false };
}

/** How many of the next sentences are looked for where one was said otherwise than it is written. */
const maxLookAhead = 8;

/** Where the written text agrees with the voice again, and from which sentence on. */
function findAgreement(text: string, sentences: string[], from: number, first: number): { at: number; i: number } {
  const ahead = sentences.slice(first, first + maxLookAhead).flatMap((sentence, ahead) => {
    const [start = ''] = sentence.match(/[^\s*\\]+/) ?? [];
    for (let at = text.indexOf(start, from); start && at >= 0; at = text.indexOf(start, at + 1))
      if (match(text, sentence, at)) return [{ at, i: first + ahead }];
    return [];
  });
  if (ahead.length) return ahead.reduce((one, other) => (other.at < one.at ? other : one));
  // What follows the last words that were said is yet to be spoken.
  const ending = sentences.at(-1)?.slice(-24) ?? '';
  const found = ending ? text.indexOf(ending, from) : -1;
  return { at: found < 0 ? text.length : found + ending.length, i: sentences.length };
}

/** How many sentences a block was read as, inferred from the sentence after it; 0 if unknown. */
function blockSpan(text: string, sentences: string[], first: number, end: number): number {
  const next = gapAt(text, end).end;
  for (let span = 1; span <= maxBlockSpan; span += 1) {
    const following = sentences[first + span];
    if (following === undefined) return findAgreement(text, sentences, next, first).i < sentences.length ? 0 : span;
    if (match(text, following, next)) return span;
  }
  return 0;
}

/** The blocks that stand in a row at an offset, each with the gap after it. */
function blocksAt(text: string, start: number): { text: string; end: number } {
  let blocks = '';
  let at = start;
  while (text[at] === blockStartMark) {
    const end = after(text, blockEndMark, at);
    const gap = gapAt(text, end);
    blocks += text.slice(at, end) + gap.text;
    at = gap.end;
  }
  return { text: blocks, end: at };
}

/** Finds the spoken sentences in the text of a reply, which may hold more than was read. */
export function alignSpoken(text: string, sentences: string[]): SpokenText {
  const parts: SpokenPart[] = [];
  let at = 0;
  let i = 0;

  /** Assigns the block at the current offset to the next sentences; false if it doesn't fit. */
  const takeBlock = (lead: string) => {
    const end = after(text, blockEndMark, at);
    const span = blockSpan(text, sentences, i, end);
    if (span) parts.push({ lead, text: text.slice(at, end), i, span });
    if (span) at = end;
    i += span;
    return span > 0;
  };
  /** Assigns what is written from here on to the sentences that were said meanwhile. */
  const takeRoughly = (lead: string) => {
    const next = findAgreement(text, sentences, at, i);
    const written = text.slice(at, next.at).trimEnd();
    const span = next.i - i;
    if (written && span) parts.push({ lead, text: written, i, span });
    at = written && span ? at + written.length : next.at;
    i = next.i;
    return span ? '' : lead + written;
  };

  /** Text that no sentence was said for. */
  let unspoken = '';
  while (i < sentences.length) {
    const sentence = sentences[i] ?? '';
    const gap = gapAt(text, at);
    let lead = unspoken + (i || unspoken ? gap.text : '');
    unspoken = '';
    at = gap.end;

    // Blocks in a row were not read when the sentence follows right after them.
    const skipped = blocksAt(text, at);
    if (skipped.text && match(text, sentence, skipped.end)) {
      lead += skipped.text;
      at = skipped.end;
    }
    if (text[at] === blockStartMark) {
      if (!takeBlock(lead)) unspoken = takeRoughly(lead);
      continue;
    }

    const found = match(text, sentence, at);
    if (!found) {
      unspoken = takeRoughly(lead);
      continue;
    }
    parts.push({ lead, text: found.text, i, span: 1 });
    at = found.end;
    if (!found.split) i += 1;
    else {
      const between = gapAt(text, at);
      at = between.end;
      if (!takeBlock(between.text)) unspoken = takeRoughly(between.text);
    }
  }
  return { parts, tail: text.slice(at) };
}
