import { withoutEnd } from '~/lib/text';
import { numberWords } from './wordTables';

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
