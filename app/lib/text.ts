/** Runs of white space become one blank, the ends are trimmed. */
export const collapseSpaces = (text: string) => text.replace(/\s+/g, ' ').trim();

/** The text, or its first characters and "…" when it is longer than the limit. */
export const clip = (text: string, limit: number) => (text.length > limit ? `${text.slice(0, limit - 1)}…` : text);

/** Trims the given characters from the end. A regular expression would take quadratic time on a long run of them. */
export function withoutEnd(text: string, characters: string): string {
  let end = text.length;
  while (end > 0 && characters.includes(text.charAt(end - 1))) end -= 1;
  return text.slice(0, end);
}

/** A part of a word, in scripts that have blanks between their words. */
const isInWord = (character = '') => /[^\P{L}\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]|\p{N}/u.test(character);

/** Whether a text holds a phrase, and not only as parts of other words. */
export function holdsPhrase(text: string, phrase: string): boolean {
  for (let at = text.indexOf(phrase); phrase && at >= 0; at = text.indexOf(phrase, at + 1)) {
    const end = at + phrase.length;
    const isCut = (isInWord(text[at - 1]) && isInWord(text[at])) || (isInWord(text[end - 1]) && isInWord(text[end]));
    if (!isCut) return true;
  }
  return false;
}

/** URL-encodes a text. Lone surrogates, which server data may contain, would make `encodeURIComponent` throw. */
export const addressPart = (text: string) => encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\ufffd'));

/**
 * Whether a text from outside names a place in the app. A browser reads "//host" and "/\host" as another site, and
 * skips tabs and line breaks while it does.
 */
export const isAppPath = (text: string) => /^\/(?![\t\n\r]*[/\\])/.test(text);

/** A number with its sign: "+2", "0" or "−2". */
export const signedText = (n: number) => (n < 0 ? `−${-n}` : `${n > 0 ? '+' : ''}${n}`);

/** The parts that are present, joined by " · ". */
export const dotted = (...parts: (string | number | false | undefined)[]) => parts.filter(Boolean).join(' · ');

/** Joins two texts with a blank line; an empty one is left out. */
/** Shows the invisible marks that make a text read in another order than it has, such as "⟨202E⟩". For display only. */
export const showDirectionMarks = (text: string) =>
  text.replace(/[\u202a-\u202e\u2066-\u2069]/g, (mark) => `⟨${mark.charCodeAt(0).toString(16).toUpperCase()}⟩`);

/** Removes such marks from a name that was read for display, before it is edited or sent. */
export const withoutDirectionMarks = (shown: string) => shown.replace(/⟨20(2[A-E]|6[6-9])⟩/g, '');
