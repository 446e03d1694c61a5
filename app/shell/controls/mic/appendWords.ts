import { joinWords } from '~/lib/text';

/** Appends dictated words to a field's text. */
export function appendWords(text: string, words: string): string {
  if (!text.trim()) return words;
  return /\s$/.test(text) ? text + words : joinWords(text, words);
}
