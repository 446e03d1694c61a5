import type { Language } from '~/i18n/languages';
import { foldAnswerLanguage, foldLabelLanguage } from './answerLanguages';
import {
  labelHasSaid,
  labelWords,
  matchLabelExactly,
  matchYesNoOption,
  recommendedOption,
  type SpokenOption,
  scoreLabels,
  without,
} from './matchLabel';
import {
  amountWords,
  fillerWords,
  listJoiners,
  negationWords,
  numberWords,
  optionWords,
  ordinalWords,
  soundAlikeNumbers,
  spokenTokens,
  stemWord,
} from './spokenWords';

/** A question, as far as matching needs it. */
export interface SpokenQuestion {
  options: readonly SpokenOption[];
  multiSelect?: boolean;
}

export interface AnswerMatch {
  /** The numbers of the chosen options, ascending. */
  selected: number[];
  how: 'label' | 'yesno' | 'number' | 'recommended' | 'all';
}

/** The positions that an answer names, and what else it holds. */
interface SpokenNumbers {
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
function numbersFromWords(tokens: string[], count: number): SpokenNumbers {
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

const ascending = (numbers: number[]) => [...new Set(numbers)].sort((a, b) => a - b);

const matchOf = (option: SpokenOption | undefined, how: AnswerMatch['how']): AnswerMatch | null =>
  option ? { selected: [option.n], how } : null;

const isNegated = (tokens: string[]) => tokens.some((token) => negationWords.has(token));
const asksForAdvice = (token: string) => /^(?:recommend|suggest)/.test(token);

/** Positions count the options in their order, whatever their own numbers are. */
function numbersToOptions(positions: number[], { options, multiSelect }: SpokenQuestion): number[] | null {
  const distinct = ascending(positions);
  const chosen = distinct.flatMap((position) => options[position - 1]?.n ?? []);
  if (chosen.length < distinct.length || (chosen.length > 1 && !multiSelect)) return null;
  return ascending(chosen);
}

/** An answer with numbers in it: they are positions, or they belong to a label. */
function matchNumbers(
  tokens: string[],
  { numbers, rest, said }: SpokenNumbers,
  question: SpokenQuestion,
  strict: boolean,
): AnswerMatch | null {
  const selected = numbersToOptions(numbers, question);
  if (rest.length === 0) return selected && { selected, how: 'number' };
  const described = scoreLabels(rest, question.options, strict);
  if (described && selected?.length === 1 && selected[0] === described.n) return { selected, how: 'number' };
  const option = scoreLabels(tokens, question.options, strict);
  if (!option) return null;
  const labelHasNumber = labelWords(option.label).some((word) => /^\d+$/.test(word));
  return labelHasNumber || labelHasSaid(option, said) ? matchOf(option, 'label') : null;
}

function matchOneQuestion(tokens: string[], question: SpokenQuestion, strict: boolean): AnswerMatch | null {
  const { options } = question;
  const plain =
    matchOf(matchLabelExactly(tokens, options), 'label') ?? matchOf(matchYesNoOption(tokens, options), 'yesno');
  if (plain) return plain;
  if (isNegated(tokens)) return null;

  const heard = numbersFromWords(tokens, options.length);
  if (strict && heard.bare) {
    const option = scoreLabels(tokens, options, true);
    return option && labelHasSaid(option, heard.said) ? matchOf(option, 'label') : null;
  }
  if (tokens.some(asksForAdvice) && without(heard.rest, 'whatever', 'what').every(asksForAdvice)) {
    return heard.numbers.length === 0 ? matchOf(recommendedOption(options), 'recommended') : null;
  }
  if (heard.numbers.length > 0) return matchNumbers(tokens, heard, question, strict);
  return matchOf(scoreLabels(tokens, options, strict), 'label');
}

function meansAll(tokens: string[], count: number): boolean {
  const words = without(tokens, ',', 'the', 'of', 'them', 'please', 'one', 'ones', 'options', 'these', 'those');
  const alls = ['all', 'every', 'everything', 'each', ...(count === 2 ? ['both'] : [])];
  return (
    words.some((word) => alls.includes(word)) && without(words, ...alls).every((word) => stemWord(word) === `${count}`)
  );
}

/** Cuts a spoken list at its commas and joiners, and drops the pieces that are only filler. */
function splitChoices(tokens: string[]): string[][] {
  const groups: string[][] = [[]];
  for (const token of tokens) {
    if (token === ',' || listJoiners.has(token)) groups.push([]);
    else groups.at(-1)?.push(token);
  }
  return groups.filter((group) => group.some((token) => !fillerWords.has(token) || numberWords.has(token)));
}

function matchSeveral(tokens: string[], question: SpokenQuestion): AnswerMatch | null {
  const { options } = question;
  if (meansAll(tokens, options.length)) return { selected: ascending(options.map(({ n }) => n)), how: 'all' };
  const exact = matchOf(matchLabelExactly(tokens, options), 'label');
  if (exact) return exact;
  if (isNegated(tokens)) return null;

  const choices = splitChoices(tokens);
  if (choices.length <= 1) return matchOneQuestion(tokens, question, false);
  const matches = choices.flatMap((choice) => matchOneQuestion(choice, question, false) ?? []);
  if (matches.length < choices.length) return null;
  return {
    selected: ascending(matches.flatMap(({ selected }) => selected)),
    how: matches.some(({ how }) => how === 'number') ? 'number' : 'label',
  };
}

/**
 * The options that a heard phrase chooses, or null when it is not clear: no answer is better than a wrong one. A strict
 * match takes no bare number for a position and allows no extra word.
 */
export function matchAnswer(
  text: string,
  { options, multiSelect }: SpokenQuestion,
  { lang = 'en', strict = false }: { lang?: Language; strict?: boolean } = {},
): AnswerMatch | null {
  const named = matchLabelExactly(spokenTokens(text), options);
  if (named) return matchOf(named, 'label');
  const tokens = spokenTokens(foldAnswerLanguage(text, lang));
  if (options.length === 0 || tokens.length === 0) return null;
  const question = {
    multiSelect,
    options: options.map(({ n, label }) => ({ n, label: foldLabelLanguage(label, lang) })),
  };
  return multiSelect ? matchSeveral(tokens, question) : matchOneQuestion(tokens, question, strict);
}

// Recognisers write "R2" as "are two", "our 2" or the Spanish "erre dos", too.
const shortChipCall = /^(?:r|are|our|erre)(?:[-#.\s]+(?=\S+$)|(?=\d))/i;
const chipCall = /\b(?:quick\s+)?reply(?=[-#.\s]*\S)/gi;

/** The index of the quick reply that a phrase picks ("reply two", "R2", its own words), or null. */
export function matchChip(text: string, chips: readonly string[], lang: Language = 'en'): number | null {
  const spoken = text.trim().replace(shortChipCall, 'number ').replace(chipCall, 'number');
  const options = chips.map((label, index) => ({ n: index, label }));
  return matchAnswer(spoken, { options }, { lang, strict: true })?.selected[0] ?? null;
}
