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
  /** How many there are: a code block may be read as several. */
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
    } else if (text[at] === '*' && letter !== '*') {
      // Stars in code are shown, but the voice may leave them out, with the blank that follows.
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

/** How many sentences a block was read as, inferred from the sentence after it; 0 if unknown. */
function blockSpan(text: string, sentences: string[], first: number, end: number): number {
  const next = gapAt(text, end).end;
  for (let span = 1; span <= maxBlockSpan; span += 1) {
    const following = sentences[first + span];
    if (following === undefined || match(text, following, next)) return span;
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

/** Fallback: one piece per sentence, when the text doesn't match what was spoken. */
function apart(text: string, sentences: string[]): SpokenText {
  const ending = sentences.at(-1)?.slice(-24) ?? '';
  const found = ending ? text.lastIndexOf(ending) : -1;
  return {
    parts: sentences.map((sentence, i) => ({ lead: i ? ' ' : '', text: sentence, i, span: 1 })),
    tail: found < 0 ? '' : text.slice(found + ending.length),
  };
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
    parts.push({ lead, text: text.slice(at, end), i, span });
    at = end;
    i += span;
    return span > 0;
  };

  while (i < sentences.length) {
    const sentence = sentences[i] ?? '';
    const gap = gapAt(text, at);
    let lead = i ? gap.text : '';
    at = gap.end;

    // Blocks in a row were not read when the sentence follows right after them.
    const skipped = blocksAt(text, at);
    if (skipped.text && match(text, sentence, skipped.end)) {
      lead += skipped.text;
      at = skipped.end;
    }
    if (text[at] === blockStartMark) {
      if (!takeBlock(lead)) return apart(text, sentences);
      continue;
    }

    const found = match(text, sentence, at);
    if (!found) return apart(text, sentences);
    parts.push({ lead, text: found.text, i, span: 1 });
    at = found.end;
    if (!found.split) i += 1;
    else {
      const between = gapAt(text, at);
      at = between.end;
      if (!takeBlock(between.text)) return apart(text, sentences);
    }
  }
  return { parts, tail: text.slice(at) };
}
