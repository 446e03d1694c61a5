import { unspaced, withoutEnd } from '~/lib/text';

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

export const listJoiners = wordSet('and plus also');

/** Words that are in too many sentences to choose a label by themselves. */
export const smallWords = wordSet(`
  to of for in on at by with and or it is be as this that my your our me i we you do just from into then so its it's via
  are was all both every everything only again
`);

/** Words that turn a sentence around, or leave something out of it. */
export const turningWords = wordSet(`
  no not never nothing none neither nor without except unless but instead cannot don't doesn't didn't won't can't isn't
  aren't shouldn't nunca nada ni sin excepto salvo ninguno ninguna ne n pas jamais rien sans sauf aucun aucune nicht
  nichts nie niemals kein keine keinen ohne außer non niente senza tranne nessuno nessuna inte ingen inget inga aldrig
  utan utom 不 别 別 没 勿
`);

/** Splits heard text or a label into lower-case words and numbers. Each comma is a token of its own. */
export const spokenTokens = (text: string): string[] =>
  text
    .toLowerCase()
    .replace(/[‘’`]/g, "'")
    .replaceAll('(recommended)', ' ')
    .replace(/(?:#|\bno\.)\s*(\d)/g, ' number $1')
    .match(/[\p{L}\p{N}]+(?:'[\p{L}\p{N}]+)*|,/gu) ?? [];

/** A word with its other forms: "running" is also "run", and "files" is "file". */
function wordForms(word: string): string[] {
  const plain = word.replace(/'s$/, '');
  const ending = /(?:ing|ed|es|s)$/.exec(plain)?.[0] ?? '';
  const stem = plain.slice(0, plain.length - ending.length);
  if (!ending || stem.length < 2 || plain.endsWith('ss')) return [plain];
  return [plain, stem, `${stem}e`, stem.replace(/(.)\1$/, '$1'), stem.replace(/i$/, 'y')];
}

const asDigits = (word: string) => String(numberWords.get(word) ?? word);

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

/** A digit, or a sign that is a word by itself: "不" and "就" turn a sentence around. */
const meaningfulSign = new RegExp(`[\\d${unspaced}]`, 'u');

/** Whether two words are the same but for a recogniser's slip. Opposites often differ in how they begin: in-, de-, un-. */
export function isMisheard(a: string, b: string): boolean {
  const [one, other] = [asDigits(a), asDigits(b)];
  if (one === other) return true;
  const shorter = Math.min(one.length, other.length);
  if (shorter < 4 || one[0] !== other[0] || meaningfulSign.test(one + other)) return false;
  const distance = editDistance(withoutEnd(one, 's'), withoutEnd(other, 's'));
  return distance === 0 || (shorter > 4 && distance === 1);
}

/** Whether one word is another form of the other, or was misheard for it. */
export const isSameWord = (a: string, b: string) =>
  isMisheard(a, b) || (a.length > 2 && b.length > 2 && wordForms(a).some((form) => wordForms(b).includes(form)));
