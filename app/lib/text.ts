/** Runs of white space become one blank, the ends are trimmed. */
export const collapseSpaces = (text: string) => text.replace(/\s+/g, ' ').trim();

/** The first characters of a text. Half an emoji would be no text, and a server may refuse it. */
export const cut = (text: string, limit: number) => text.slice(0, limit).replace(/[\ud800-\udbff]$/, '');

/** The text, or its first characters and "…" when it is longer than the limit. */
export const clip = (text: string, limit: number) => (text.length > limit ? `${cut(text, limit - 1)}…` : text);

/** For a box whose text has been sent: empties it, unless something else stands there by now. */
export const emptyIfStill = (sent: string) => (now: string) => (now === sent ? '' : now);

/** Trims the given characters from the end. A regular expression would take quadratic time on a long run of them. */
export function withoutEnd(text: string, characters: string): string {
  let end = text.length;
  while (end > 0 && characters.includes(text.charAt(end - 1))) end -= 1;
  return text.slice(0, end);
}

/** Scripts without blanks between their words, for a class of a regular expression with the flag "u". */
export const unspaced =
  '\\p{sc=Han}\\p{sc=Hiragana}\\p{sc=Katakana}ー\\p{sc=Thai}\\p{sc=Lao}\\p{sc=Khmer}\\p{sc=Myanmar}';
/** A letter or digit of a word that has blanks around it, in any language. `\w` and `\b` know only English letters. */
export const wordLetter = `(?:[^\\P{L}${unspaced}]|[\\p{M}\\p{N}])`;
/** Finds any of some words, given as a pattern, where they aren't parts of others. */
export const wholeWords = (words: string, flags = 'iu') =>
  new RegExp(`(?<!${wordLetter})(?:${words})(?!${wordLetter})`, flags);

const inWord = new RegExp(wordLetter, 'u');
const isInWord = (character = '') => inWord.test(character);
/** Whether a text is cut within a word at an offset. */
export const isInsideWord = (text: string, at: number) => isInWord(text[at - 1]) && isInWord(text[at]);
const unspacedLetter = new RegExp(`[${unspaced}]`, 'u');
/** Chinese and Japanese marks, which bring their own space. */
export const wideMarks =
  '\\u3001\\u3002\\u3008-\\u3011\\u3014-\\u301b\\uff01-\\uff0f\\uff1a-\\uff20\\uff3b-\\uff3d\\uff5b-\\uff64';
const wideMark = new RegExp(`[${wideMarks}]`);

/** Whether two characters stand together without a blank, as in Chinese and Japanese. A Latin name has one beside it. */
export const areJoined = (one = '', other = '') =>
  wideMark.test(one) || wideMark.test(other) || (unspacedLetter.test(one) && unspacedLetter.test(other));

/** Joins two texts with the blank that they need. */
export const joinWords = (one: string, other: string) =>
  one && other && !areJoined(one.at(-1), other[0]) ? `${one} ${other}` : one + other;

/** The marks that end a sentence, in any language. */
const sentenceEnds = '.!?…。！？．।؟۔';
const closingMarks = ' \t\n"\'”“’»«)）」』';

export const endsSentence = (text: string) => [...sentenceEnds].includes(withoutEnd(text, closingMarks).slice(-1));
/** A text without the marks that end its last sentence. */
export const withoutSentenceEnd = (text: string) => withoutEnd(text, `${sentenceEnds} `);

/** Private characters mark the links of a reply. */
export const outsideAddress = `\\s<>\\[\\]\`"“”„«»—\\ue000-\\uf8ff${wideMarks}`;
/** A part of an address in running text. It may hold letters of any language, and brackets in pairs. */
export const addressPattern = `(?:[^()${outsideAddress}]|\\([^()${outsideAddress}]*\\))`;
/** Marks of the sentence that an address may seem to end with. Some stand within one, too: "/Bose–Einstein". */
export const sentenceMarks = ".,;:!?'’…*–؟،؛";
/** A web address in running text. What follows it in the sentence isn't a part of it. */
export const webAddressPattern = `https?://${addressPattern}*(?:[^()${sentenceMarks}${outsideAddress}]|\\([^()${outsideAddress}]*\\))`;

/** Decodes a part of an address. What can't be decoded stays as it is. */
export function decoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** Letters that don't come apart into a plain one and a mark. */
const plainLetters: Record<string, string> = { ß: 'ss', ø: 'o', ł: 'l', đ: 'd', æ: 'ae', œ: 'oe' };

/**
 * A text as it is compared in searches: without capitals and accents, wide letters as plain ones, "ß" as "ss". All
 * apostrophes are one sign, and all hyphens and dashes, since few keyboards have those that texts are set with.
 */
export const searchFold = (text: string) =>
  text
    .normalize('NFKD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replace(/[‘’ʼ`]/g, "'")
    .replace(/[ßøłđæœ−\p{Pd}]/gu, (sign) => plainLetters[sign] ?? '-');

/**
 * The words of a query, without quotes around them and marks at their ends: phones write a full stop for two blanks. A mark
 * may stand apart, as in French, but a query may also be only one.
 */
export const searchWords = (query: string) =>
  searchFold(` ${query}`)
    .split(/(?<!^\s)[.,;:!?"'\p{Pi}\p{Pf}\p{Pe}。、؟،।۔]*(?:\s+|$)["'\p{Pi}\p{Pf}\p{Ps}]*/u)
    .filter(Boolean);

/** Returns a test for texts that hold all words of a query. */
export function searchTest(query: string): (...texts: (string | null | undefined)[]) => boolean {
  const words = searchWords(query);
  return (...texts) => {
    const text = words.length ? searchFold(texts.filter(Boolean).join('\n')) : '';
    return words.every((word) => text.includes(word));
  };
}

/** Whether a text holds a phrase, and not only as parts of other words. */
export function holdsPhrase(text: string, phrase: string): boolean {
  for (let at = text.indexOf(phrase); phrase && at >= 0; at = text.indexOf(phrase, at + 1)) {
    if (!isInsideWord(text, at) && !isInsideWord(text, at + phrase.length)) return true;
  }
  return false;
}

/**
 * URL-encodes a text as browsers write it in an address. Lone surrogates, which server data may contain, would make
 * `encodeURIComponent` throw.
 */
export const addressPart = (text: string) =>
  encodeURIComponent(text.replace(/\p{Surrogate}/gu, '\ufffd')).replaceAll("'", '%27');

/**
 * Whether a text from outside names a place in the app. A browser reads "//host" and "/\host" as another site, and
 * skips tabs and line breaks while it does.
 */
export const isAppPath = (text: string) => /^\/(?![\t\n\r]*[/\\])/.test(text);

/** A number with its sign: "+2", "0" or "−2". */
export const signedText = (n: number) => (n < 0 ? `−${-n}` : `${n > 0 ? '+' : ''}${n}`);

/** The parts that are present, joined by " · ". */
export const dotted = (...parts: (string | number | false | undefined)[]) => parts.filter(Boolean).join(' · ');

/** Shows the invisible marks that make a text read in another order than it has, such as "⟨202E⟩". For display only. */
export const showDirectionMarks = (text: string) =>
  text.replace(/[\u202a-\u202e\u2066-\u2069]/g, (mark) => `⟨${mark.charCodeAt(0).toString(16).toUpperCase()}⟩`);

/** Removes such marks from a name that was read for display, before it is edited or sent. */
export const withoutDirectionMarks = (shown: string) => shown.replace(/⟨20(2[A-E]|6[6-9])⟩/g, '');

/** A number that tells a text from others, for where the text itself is too long or too private to be kept. */
export function hashOf(text: string): number {
  let hash = text.length;
  for (let at = 0; at < text.length; at += 1) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) | 0;
  return hash;
}
