import type { Language } from '~/i18n/languages';
import { loopCommands, spokenCommand } from '~/speech/heard/spokenCommands';
import { foldAnswerLanguage, foldLabelLanguage } from './answerLanguages';
import {
  matchPartOfLabel,
  matchWholeLabel,
  matchYesNoOption,
  recommendedOption,
  type SpokenOption,
} from './matchLabel';
import { listJoiners, numberWords, ordinalWords, soundAlikeNumbers, spokenTokens } from './spokenWords';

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

const phrasesOf = (words: string) => ({
  start: new RegExp(`^(?:(?:${words}) )+(?=.)`),
  end: new RegExp(`(?<=.)(?: (?:${words}))+$`),
  whole: new RegExp(`^(?:${words})(?: (?:${words}))*$`),
});
// "Blue, then" chooses, but "Until then" and "Now then" don't. "Just" is missing: "Just one" names an amount.
const then = '(?<!^now |(?:until|till|before|since|back) )then';
const fillers = `well|um|uh|er|erm|hmm|please|thanks|thank you|definitely|${then}`;
const withYes = phrasesOf(`yes|yeah|yep|ok|okay|sure|${fillers}`);
const withoutYes = phrasesOf(fillers);

/** What is said around an answer. "Yes" is one itself where an option means yes or no. */
const politeWords = (options: readonly SpokenOption[]) =>
  options.some(({ label }) => /^(?:yes|no)\b/i.test(label)) ? withoutYes : withYes;

const who = "(?:i|we|me|i'd|i'll|we'd|we'll|i would|i will|we would|we will|let's|lets|let us)";
const choose = '(?:want|like|prefer|take|use|pick|choose|select|go|do|have|say|think|guess)';
/** "I'd like to go with …", "Let's …", "It's the …" */
const choosingStart = new RegExp(
  `^(?:(?:${who} )?(?:${choose} )+(?:${who} )?(?:please )?(?:(?:with|for|on|to) )?(?:${choose} (?:(?:with|for|on) )?)?` +
    `|(?:let's|lets|let us|make it|give me|(?:i'm|i am|we're|we are) going with) |(?:it's|it is|that's|that is) (?=the ))(?=.)`,
);
/** "… sounds good", "… it is, I think" */
const choosingEnd =
  /(?<=.)(?: (?:sounds|looks|is|would be) (?:good|great|fine|best|perfect)| it is| (?:i|we) (?:think|guess)|(?<!option|number|choice|answer) (?:one|option))$/;

const trimmed = (said: string, start: RegExp, end: RegExp) => said.replace(start, '').replace(end, '');

const withoutPoliteness = (said: string, options: readonly SpokenOption[]) => {
  const { start, end } = politeWords(options);
  return trimmed(said, start, end);
};

/** The words between the phrases with which people choose, which are only taken off as a whole. */
function withoutChoosing(said: string, options: readonly SpokenOption[]): string {
  const rest = trimmed(withoutPoliteness(said, options), choosingStart, choosingEnd);
  return rest === said ? said : withoutChoosing(rest, options);
}

/** The position that words name, counted from 1. */
interface SpokenPosition {
  at: number;
  /** A bare number or "first" may also be an amount, or belong to a label. */
  how: 'clear' | 'ordinal' | 'number';
}

const positionPattern =
  /^(the |that )?((?:option |number |choice |answer )+)?(?:(?:of |in )+(?=middle))?([^\s,]+)( one| option| choice| answer)?$/;

function readPosition(said: string, count: number): SpokenPosition | undefined {
  const [, article, announced, word = '', after] = positionPattern.exec(said) ?? [];
  const places = new Map([...ordinalWords, ['last', count]]);
  if (count >= 3 && count % 2 === 1) places.set('middle', (count + 1) / 2);
  if (after) places.set('top', 1);
  const place = places.get(word);
  if (place) return { at: place, how: article || announced || after ? 'clear' : 'ordinal' };
  const how = announced ? 'clear' : 'number';
  if (after) return undefined;
  if (/^\d+$/.test(word)) return { at: Number(word), how };
  const at = numberWords.get(word) ?? soundAlikeNumbers.get(word);
  // "The one" and "the two" count nothing.
  return at === undefined || (article && !announced) ? undefined : { at, how };
}

const matchOf = (option: SpokenOption | undefined, how: AnswerMatch['how']): AnswerMatch | null =>
  option ? { selected: [option.n], how } : null;

/** What is also said to the app, such as "wait", chooses only what has exactly that name. */
const isSaidToApp = (said: string) => spokenCommand(said, ...loopCommands, 'again', 'wait', 'send') !== null;

/** A small number, which people say when they mean an amount. With 3000, 8080 and 9000, "two" is the second one. */
const isNumber = ({ label }: SpokenOption) => /^\d{1,2}$/.test(spokenTokens(label).join(' '));

/** What one choice names: a position, which counts the options in their order, or a label. */
function matchOne(said: string, options: readonly SpokenOption[]): AnswerMatch | null {
  const [core, inner] = [withoutPoliteness(said, options), withoutChoosing(said, options)];
  const mayBePart = !isSaidToApp(core);
  const label = [said, core, inner]
    .map((words) => spokenTokens(words))
    .map((tokens) => matchWholeLabel(tokens, options) ?? (mayBePart ? matchPartOfLabel(tokens, options) : undefined))
    .find(Boolean);
  const position = readPosition(core, options.length) ?? readPosition(inner, options.length);
  // "I'd like two" names an amount, but "I'd like the second" doesn't.
  const isAmount = position?.how === 'number' && core !== inner && !/^(?:the|that) /.test(inner);
  // "How many? 1, 2, 3 or all" – "Four."
  const isOwnNumber = position?.how === 'number' && !label && options.some(isNumber);
  const numbered = position && !isAmount && !isOwnNumber ? options[position.at - 1] : undefined;
  if (!numbered) return matchOf(label, 'label');
  return position?.how !== 'clear' && label && label !== numbered ? null : matchOf(numbered, 'number');
}

const ascending = (numbers: number[]) => [...new Set(numbers)].sort((a, b) => a - b);

function meansAll(said: string, options: readonly SpokenOption[]): boolean {
  const count = options.length;
  const fillers = ['the', 'of', 'them', 'one', 'ones', 'options', 'these', 'those'];
  const words = withoutPoliteness(said, options)
    .split(' ')
    .filter((word) => !fillers.includes(word));
  const alls = ['all', 'every', 'everything', 'each', ...(count === 2 ? ['both'] : [])];
  const rest = words.filter((word) => !alls.includes(word));
  return rest.length < words.length && rest.every((word) => (numberWords.get(word) ?? Number(word)) === count);
}

/** Cuts a spoken list at its commas and joiners. */
function splitChoices(tokens: string[], options: readonly SpokenOption[]): string[] {
  const groups: string[][] = [[]];
  for (const token of tokens) {
    if (token === ',' || listJoiners.has(token)) groups.push([]);
    else groups.at(-1)?.push(token);
  }
  const isChoice = (said: string) => said !== '' && !politeWords(options).whole.test(said);
  return groups.map((group) => group.join(' ')).filter(isChoice);
}

/** Several choices, or one that is named twice, as in "the second one, blue". */
function matchEach(tokens: string[], { options, multiSelect }: SpokenQuestion): AnswerMatch | null {
  const listed = splitChoices(tokens, options);
  // "The red and the green ones." But "the first ones" may be several.
  const choices = listed.length > 1 ? listed.map((said) => said.replace(/ ones\b/, '')) : listed;
  const matches = choices.flatMap((said) => matchOne(said, options) ?? []);
  const selected = ascending(matches.flatMap((match) => match.selected));
  if (!matches.length || matches.length < choices.length || (selected.length > 1 && !multiSelect)) return null;
  return { selected, how: matches.some(({ how }) => how === 'number') ? 'number' : 'label' };
}

const advice =
  /^(?:(?:whatever|what|which|the (?:one|option)) )?(?:you |your |the )?(?:recommend|suggest)\w*(?: one| option)?$/;

const isQuestion = (text: string) => /[?？]\s*$/.test(text);

/** A phrase that asks something chooses nothing, unless the label that it names asks, too. */
const onlyAsks = (text: string, named?: SpokenOption) => isQuestion(text) && !(named && isQuestion(named.label));

const withoutCommas = (tokens: string[]) => tokens.filter((token) => token !== ',').join(' ');

const foldLabels = (options: readonly SpokenOption[], lang: Language): SpokenOption[] =>
  options.map(({ n, label }) => ({ n, label: foldLabelLanguage(label, lang) }));

/**
 * The options that a heard phrase chooses, or null when it can mean anything else: whoever asked understands the words
 * themselves, while a wrong answer can't be taken back.
 */
export function matchAnswer(
  text: string,
  { options, multiSelect }: SpokenQuestion,
  { lang = 'en' }: { lang?: Language } = {},
): AnswerMatch | null {
  const named = matchWholeLabel(spokenTokens(text), options);
  if (onlyAsks(text, named)) return null;
  if (named) return matchOf(named, 'label');

  const tokens = spokenTokens(foldAnswerLanguage(text, lang));
  const folded = foldLabels(options, lang);
  const said = withoutCommas(tokens);
  if (multiSelect && meansAll(said, folded)) {
    return { selected: ascending(options.map(({ n }) => n)), how: 'all' };
  }
  return (
    matchOf(matchYesNoOption(tokens, folded), 'yesno') ??
    (advice.test(withoutChoosing(said, folded)) ? matchOf(recommendedOption(options), 'recommended') : null) ??
    matchOne(said, folded) ??
    matchEach(tokens, { options: folded, multiSelect })
  );
}

// Recognisers write "R2" as "are two", "our 2" or the Spanish "erre dos", too.
const shortChipCall = /^(?:r|are|our|erre)(?:[-#.\s]+(?=\S+$)|(?=\d))/i;
const chipCall = /\b(?:quick\s+)?reply(?=[-#.\s]*\S)/gi;

/** "Number two" and "reply two" can only mean a quick reply. */
const callsChip =
  /number|nummer|num[eé]ro|número|antwort|respuesta|r[eé]ponse|risposta|svar|[号號]|番(?!目)|回[复覆]|返信|ナンバー/i;
const listed = (at: number) => String.raw`(?<![\p{N}.,])${at}(?:[.):*]|\uFE0F?\u20E3)(?!\p{N})`;
/** "1. Keep them 2. Delete them", also in bold, and "Option 1 keeps them". */
const numberedList = new RegExp(
  `${listed(1)}.*${listed(2)}|(?:option|opción|opzione|alternativ|variante?|选项|方案|選択肢|案) ?1(?!\\p{N})`,
  'isu',
);

/** Whether "option two" may mean something else than the second quick reply: a line of the agent's list, or another "2". */
function isPlaceTaken(at: number, chips: readonly string[], reply: string): boolean {
  const holders = chips.filter((chip) =>
    spokenTokens(chip).some((word) => (numberWords.get(word) ?? Number(word)) === at),
  );
  return (numberedList.test(reply) || holders.length > 0) && !holders.includes(chips[at - 1] ?? '');
}

/**
 * The index of the quick reply that a phrase picks: "reply two", "the second one", or all of its own words. People also count in
 * the reply that offers them.
 */
export function matchChip(text: string, chips: readonly string[], lang: Language = 'en', reply = ''): number | null {
  const options = chips.map((label, index) => ({ n: index, label }));
  const named = matchWholeLabel(spokenTokens(text), options);
  if (onlyAsks(text, named)) return null;
  if (named) return named.n;

  const call = text.trim().replace(shortChipCall, 'number ').replace(chipCall, 'number');
  const folded = foldLabels(options, lang);
  const said = withoutPoliteness(withoutCommas(spokenTokens(foldAnswerLanguage(call, lang))), folded);
  const position = readPosition(said, chips.length);
  const isChip = position?.how === 'clear' && chips[position.at - 1] !== undefined;
  if (isChip && (callsChip.test(call) || !isPlaceTaken(position.at, chips, reply))) return position.at - 1;
  return matchWholeLabel(spokenTokens(said), folded)?.n ?? null;
}
