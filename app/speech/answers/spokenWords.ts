import { withoutEnd } from '~/lib/text';

const wordSet = (words: string): ReadonlySet<string> => new Set(words.trim().split(/\s+/));
const counted = (words: string) => words.split(' ').map((word, index) => [word, index + 1] as const);

export const ordinalWords: ReadonlyMap<string, number> = new Map([
  ...counted('first second third fourth fifth sixth seventh eighth ninth tenth'),
  ...counted('1st 2nd 3rd 4th 5th 6th 7th 8th 9th 10th'),
]);

export const numberWords: ReadonlyMap<string, number> = new Map(
  counted('one two three four five six seven eight nine ten'),
);

/** What a recogniser writes when it mishears a number. */
export const soundAlikeNumbers: ReadonlyMap<string, number> = new Map(
  Object.entries({ won: 1, to: 2, too: 2, for: 4, fore: 4, ate: 8 }),
);

/** Words that announce a position, as in "option two". */
export const optionWords = wordSet('option number choice answer');

/** After these words a number is a time or an amount: "at three", "all three". */
export const amountWords = wordSet('at by from in into all both this these those');

export const listJoiners = wordSet('and plus also');

/** Words that don't help to tell one label from another. */
export const stopWords = wordSet(`
  a an the to of for in on at by with and or it is be as this that my your our me i we you do just from into then so
  its it's via are was
`);

/** Words that people say around an answer without changing it. */
export const fillerWords: ReadonlySet<string> = new Set([
  ...stopWords,
  ...wordSet(`
    option options number choice answer please pick choose take select go going let's lets let us i'll ill i'd id i'm
    want like would think guess um uh er erm hmm okay ok well one ones say mine give sounds good great fine perfect best
    thanks thank yeah yes yep sure definitely probably actually also plus both all of them those these here there way
    that's thats is
  `),
]);

/** Words that may turn an answer into its opposite, so an answer that holds one picks nothing. */
export const negationWords = wordSet(`
  not don't dont doesn't isn't won't neither nor except but without never instead rather or unless if none no nothing
`);

export const yesWords = wordSet(
  'yes yeah yep yup sure ok okay please thanks thank you go ahead do it absolutely definitely',
);
export const strongYesWords = wordSet('yes yeah yep yup sure ok okay ahead absolutely definitely');
export const noWords = wordSet('no nope nah please thanks thank you');
export const strongNoWords = wordSet('no nope nah');

/** Splits heard text or a label into lower-case words and numbers. Each comma is a token of its own. */
export const spokenTokens = (text: string): string[] =>
  text
    .toLowerCase()
    .replace(/[‘’`]/g, "'")
    .replaceAll('(recommended)', ' ')
    .replace(/(?:#|\bno\.)\s*(\d)/g, ' number $1')
    .match(/[\p{L}\p{N}']+|,/gu) ?? [];

/** Reduces a word to a form that its plural, its past and its "-ing" form share. Number words become digits. */
export function stemWord(token: string): string {
  const number = numberWords.get(token);
  if (number) return String(number);
  const word = token.replace(/'s$/, '');
  if (word.length > 5 && word.endsWith('ing')) return word.slice(0, -3);
  if (word.length > 4 && word.endsWith('ed')) return word.slice(0, -2);
  if (word.length > 4 && word.endsWith('ies')) return `${word.slice(0, -3)}y`;
  if (word.length > 3 && /(?:ch|sh|x|ss)es$/.test(word)) return word.slice(0, -2);
  if (word.length > 3 && /[^s]s$/.test(word)) return word.slice(0, -1);
  return word;
}

/** The number of insertions, deletions and substitutions between two words. */
function editDistance(a: string, b: string): number {
  let above = Array.from({ length: b.length + 1 }, (_, column) => column);
  for (let row = 0; row < a.length; row++) {
    const costs = [row + 1];
    for (let column = 0; column < b.length; column++) {
      const substitute = (above[column] ?? 0) + (a[row] === b[column] ? 0 : 1);
      costs.push(Math.min(substitute, (above[column + 1] ?? 0) + 1, (costs[column] ?? 0) + 1));
    }
    above = costs;
  }
  return above[b.length] ?? 0;
}

/** Whether two words are the same but for a recogniser's slip. Longer words may differ more, numbers not at all. */
export function fuzzyWordEqual(a: string, b: string): boolean {
  if (a === b) return true;
  const shorter = Math.min(a.length, b.length);
  if (shorter < 5 || /\d/.test(a + b)) return false;
  const tolerance = shorter >= 8 ? 2 : 1;
  return editDistance(a, b) <= tolerance || editDistance(withoutEnd(a, 's'), withoutEnd(b, 's')) <= tolerance;
}
