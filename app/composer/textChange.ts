/** A range of a text, and the words that replace it. */
export interface TextChange {
  from: number;
  to: number;
  words: string;
}

export const splice = (text: string, { from, to, words }: TextChange) => text.slice(0, from) + words + text.slice(to);

/**
 * What makes one text the other. The caret stands where typing has changed it, which tells the new one of several equal
 * letters.
 */
export function changeBetween(before: string, after: string, caret = after.length): TextChange {
  const shorter = Math.min(before.length, after.length);
  let from = 0;
  while (from < shorter && before[from] === after[from]) from += 1;
  let same = 0;
  while (same < shorter && before.at(-1 - same) === after.at(-1 - same)) same += 1;
  same = Math.min(same, Math.max(shorter - from, after.length - caret));
  from = Math.min(from, shorter - same);
  return { from, to: before.length - same, words: after.slice(from, after.length - same) };
}

type Place = Pick<TextChange, 'from' | 'to'>;

/**
 * Where a selection or a caret is once a text has changed: between the same letters. A caret at which words are put in moves
 * behind them, unless it `stays`. A selection whose own letters have changed becomes a caret at its end.
 */
export function movePlace({ from, to }: Place, before: string, after: string, stays: boolean): Place {
  // Of several places where the words may have been put in, it is the caret's.
  const change = changeBetween(before, after, after.length - before.length + to);
  if (to < change.from || (to === change.from && (stays || from < to))) return { from, to };
  const end = change.from + change.words.length;
  const added = end - change.to;
  if (from >= change.to) return { from: from + added, to: to + added };
  const caret = Math.max(end, to + added);
  return { from: caret, to: caret };
}
