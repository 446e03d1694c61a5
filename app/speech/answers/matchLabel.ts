import { isMisheard, isSameWord, smallWords, spokenTokens, turningWords } from './spokenWords';

/** One option of a question: its number and its text. */
export interface SpokenOption {
  n: number;
  label: string;
}

type Options = readonly SpokenOption[];

const onlyOne = (options: Options): SpokenOption | undefined => (options.length === 1 ? options[0] : undefined);

/** The words of a text without the articles, which people leave out or put in. The "A" of "Plan A" is none. */
const wordsOf = (tokens: readonly string[]) =>
  tokens.filter((token, at) => {
    const isArticle = ['the', 'a', 'an'].includes(token) && ![',', undefined].includes(tokens[at + 1]);
    return token !== ',' && !isArticle;
  });
const labelWords = ({ label }: SpokenOption) => wordsOf(spokenTokens(label));

/** A label as it is named to the user, without the agent's "(recommended)". */
export const withoutRecommended = (label: string) => label.replace(/\s*\(recommended\)\s*/gi, ' ').trim();

/** The one option that the agent recommends. */
export const recommendedOption = (options: Options) =>
  onlyOne(options.filter(({ label }) => /\brecommended\b/i.test(label)));

/** The one option whose label was said: all of its words and no others, in their order. */
export function matchWholeLabel(tokens: readonly string[], options: Options): SpokenOption | undefined {
  const said = wordsOf(tokens);
  const saidBy = (isSame: (a: string, b: string) => boolean) =>
    options.filter((option) => {
      const words = labelWords(option);
      return said.length > 0 && words.length === said.length && words.every((word, at) => isSame(word, said[at] ?? ''));
    });
  const exact = saidBy((a, b) => a === b);
  return onlyOne(exact.length ? exact : saidBy(isMisheard));
}

/**
 * The one option of whose label a part was said, with a word that no other option has. Nothing may be left out between the
 * words but small ones, and nowhere what turns the label around: "delete" is no part of "Don't delete".
 */
export function matchPartOfLabel(tokens: readonly string[], options: Options): SpokenOption | undefined {
  const said = wordsOf(tokens);
  const withoutSmall = (words: string[]) => words.filter((word) => !smallWords.has(word));
  const saidInTurn = withoutSmall(said);
  const has = (option: SpokenOption, word: string) => labelWords(option).some((other) => isSameWord(word, other));
  const isOwn = (option: SpokenOption, word: string) =>
    !turningWords.has(word) && !options.some((other) => other !== option && has(other, word));
  const isPartOf = (option: SpokenOption) => {
    const words = withoutSmall(labelWords(option));
    const isRun = words.some((_, at) => saidInTurn.every((word, next) => isSameWord(word, words[at + next] ?? '')));
    const isTurned = words.some((word) => turningWords.has(word) && !said.includes(word));
    return isRun && !isTurned && said.every((word) => has(option, word));
  };
  return onlyOne(options.filter((option) => isPartOf(option) && saidInTurn.some((word) => isOwn(option, word))));
}

const yesWords = 'yes yeah yep yup sure ok okay please thanks thank you go ahead do it absolutely definitely'.split(
  ' ',
);
const strongYesWords = 'yes yeah yep yup sure ok okay ahead absolutely definitely'.split(' ');
const noWords = 'no nope nah please thanks thank you'.split(' ');
const strongNoWords = 'no nope nah'.split(' ');

function yesOrNo(words: string[]): 'yes' | 'no' | null {
  const madeOf = (allowed: string[], strong: string[]) =>
    words.every((word) => allowed.includes(word)) && words.some((word) => strong.includes(word));
  if (madeOf(yesWords, strongYesWords) || words.join(' ') === 'do it') return 'yes';
  return madeOf(noWords, strongNoWords) ? 'no' : null;
}

/** For a plain yes or no, the one option whose label begins with that word. */
export function matchYesNoOption(tokens: readonly string[], options: Options): SpokenOption | undefined {
  const answer = yesOrNo(tokens.filter((token) => token !== ','));
  return answer ? onlyOne(options.filter(({ label }) => spokenTokens(label)[0] === answer)) : undefined;
}
