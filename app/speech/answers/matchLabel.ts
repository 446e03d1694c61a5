import {
  fillerWords,
  fuzzyWordEqual,
  listJoiners,
  noWords,
  spokenTokens,
  stemWord,
  stopWords,
  strongNoWords,
  strongYesWords,
  yesWords,
} from './spokenWords';

/** One option of a question: its number and its text. */
export interface SpokenOption {
  n: number;
  label: string;
}

type Options = readonly SpokenOption[];

export const without = (tokens: string[], ...dropped: string[]) => tokens.filter((token) => !dropped.includes(token));

const onlyOne = (options: Options): SpokenOption | undefined => (options.length === 1 ? options[0] : undefined);

/** The stems that tell a label from the others. */
export function labelWords(label: string): string[] {
  const tokens = without(spokenTokens(label), ',');
  const content = tokens.filter((token) => !stopWords.has(token));
  return (content.length > 0 ? content : tokens).map(stemWord);
}

const answerWords = (tokens: string[]) =>
  tokens.filter((token) => token !== ',' && !fillerWords.has(token) && !listJoiners.has(token)).map(stemWord);

/** A label as it is named to the user, without the agent's "(recommended)". */
export const withoutRecommended = (label: string) => label.replace(/\s*\(recommended\)\s*/gi, ' ').trim();

/** The one option that the agent recommends. */
export const recommendedOption = (options: Options) =>
  onlyOne(options.filter(({ label }) => /\brecommended\b/i.test(label)));

/** The one option whose label was said word for word. */
export function matchLabelExactly(tokens: string[], options: Options): SpokenOption | undefined {
  const said = without(tokens, ',', 'the', 'please').join(' ');
  if (!said) return undefined;
  return onlyOne(options.filter(({ label }) => without(spokenTokens(label), ',', 'the').join(' ') === said));
}

function yesOrNo(words: string[]): 'yes' | 'no' | null {
  const madeOf = (allowed: ReadonlySet<string>, strong: ReadonlySet<string>) =>
    words.every((word) => allowed.has(word)) && words.some((word) => strong.has(word));
  if (madeOf(yesWords, strongYesWords) || words.join(' ') === 'do it') return 'yes';
  return madeOf(noWords, strongNoWords) ? 'no' : null;
}

/** For a plain yes or no, the one option whose label begins with that word. */
export function matchYesNoOption(tokens: string[], options: Options): SpokenOption | undefined {
  const answer = yesOrNo(without(tokens, ','));
  return answer ? onlyOne(options.filter(({ label }) => spokenTokens(label)[0] === answer)) : undefined;
}

/** Whether words that sounded like a position belong to the label, as "two" does in "Two factor". */
export function labelHasSaid({ label }: SpokenOption, said: string[]): boolean {
  const stems = spokenTokens(label).map(stemWord);
  return said.length > 0 && said.every((word) => stems.includes(stemWord(word)));
}

/**
 * The option whose label the words clearly mean: at least half of it was said, no other label comes close, and at most
 * one word is left unexplained (none when strict).
 */
export function scoreLabels(tokens: string[], options: Options, strict: boolean): SpokenOption | undefined {
  const heard = answerWords(tokens);
  const [best, next] = options
    .map((option) => {
      const words = labelWords(option.label);
      const hits = words.filter((word) => heard.some((other) => fuzzyWordEqual(word, other))).length;
      const extra = heard.filter((other) => !words.some((word) => fuzzyWordEqual(word, other))).length;
      return { option, hits, extra, cover: hits / words.length };
    })
    .filter(({ hits }) => hits > 0)
    .sort((a, b) => b.hits - a.hits || b.cover - a.cover);
  if (!best || best.cover < 0.5 || best.extra > (strict ? 0 : 1)) return undefined;
  return next && next.hits === best.hits && next.cover >= 0.5 ? undefined : best.option;
}
