/** What a field holds after words were dictated into it. */
export function appendWords(text: string, words: string): string {
  if (!text.trim()) return words;
  return /\s$/.test(text) ? text + words : `${text} ${words}`;
}
