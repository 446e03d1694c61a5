/*
 * Tests patterns first and word counts after, on a copy with its spaces collapsed, so that
 * splitting at single blanks counts the words.
 */
import { collapseSpaces } from '~/lib/text';

const shortestMessy = 12;

const filler =
  /\b(?:u+m+|u+h+|e+r+m*|a+h+m*|hm{2,}|you know|i mean|sort of|kind of|basically|ok(?:ay)? so|(?:like|actually|well|so),)\b/i;
const repeat = /\b(\w+(?: \w+){0,2}) \1\b/i;
const selfCorrection = /\w ?(?:--|—|\.\.\.|…) ?\w|\b(?:no wait|sorry,? i mean|scratch that|rather)\b/i;

/** Whether a text reads like raw speech: fillers, repeats, second thoughts, or no punctuation. */
export function looksMessy(given: string): boolean {
  const text = collapseSpaces(given);
  if (text.length < shortestMessy) return false;
  if ([filler, repeat, selfCorrection].some((sign) => sign.test(text))) return true;
  const words = text.split(' ').length;
  if (words >= 8 && !/[.!?,;:]/.test(text)) return true;
  const first = text.charAt(0);
  // A digit or sign equals its own upper case, so "8 is fine then" does not count as a lowercase
  // start.
  return words >= 4 && first !== first.toUpperCase();
}
