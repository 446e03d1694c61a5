import {
  amountWords,
  fillerWords,
  listJoiners,
  numberWords,
  optionWords,
  ordinalWords,
  soundAlikeNumbers,
} from './wordTables';

/** The positions that an answer names, and what else it holds. */
export interface SpokenNumbers {
  /** Positions, counted from 1. */
  numbers: number[];
  /** The words that gave them. */
  said: string[];
  /** The words that are neither positions nor filler. */
  rest: string[];
  /** A plain number came without "option" or "number" before it, so it may mean something else. */
  bare: boolean;
}

/** "one" as in "the blue one" or "that one", judged by the token before it. */
function isPronounAfter(before: string | undefined): boolean {
  if (before === undefined || before === ',' || optionWords.has(before) || listJoiners.has(before)) return false;
  return !fillerWords.has(before) || ['the', 'that', 'this'].includes(before);
}

function namedPosition(token: string, after: string | undefined, count: number): number | undefined {
  if (token === 'last') return count;
  if (token === 'middle' && count >= 3 && count % 2 === 1) return (count + 1) / 2;
  if (token === 'top' && after === 'one') return 1;
  return ordinalWords.get(token);
}

function plainNumber(token: string, before: string | undefined, maySoundAlike: boolean): number | undefined {
  if (before !== undefined && amountWords.has(before)) return undefined;
  if (/^\d+$/.test(token)) return Number(token);
  return numberWords.get(token) ?? (maySoundAlike ? soundAlikeNumbers.get(token) : undefined);
}

/** Reads the positions out of an answer to a question with `count` options. */
export function numbersFromWords(tokens: string[], count: number): SpokenNumbers {
  const found: SpokenNumbers = { numbers: [], said: [], rest: [], bare: false };
  const single = tokens.filter((token) => token !== ',').length === 1;
  for (const [at, token] of tokens.entries()) {
    const before = tokens[at - 1];
    if (token === ',' || (token === 'one' && isPronounAfter(before))) continue;
    const announced = before !== undefined && optionWords.has(before);
    // "A second" is a moment.
    const named = before === 'a' ? undefined : namedPosition(token, tokens[at + 1], count);
    const number = named ?? plainNumber(token, before, single || announced);
    if (number !== undefined) {
      found.numbers.push(number);
      found.said.push(token);
      if (named === undefined && !announced) found.bare = true;
    } else if (!fillerWords.has(token) && !listJoiners.has(token)) found.rest.push(token);
  }
  return found;
}
