import type { Language } from '~/i18n/languages';
import { wholeWords, withoutEnd, wordLetter } from '~/lib/text';

const marks: Record<string, string> = {
  'new paragraph': '\n\n',
  'new line': '\n',
  comma: ',',
  'full stop': '.',
  period: '.',
  'question mark': '?',
  'exclamation mark': '!',
  'exclamation point': '!',
};

/** Words for marks that mean something else in a language. */
const everydayWords: Partial<Record<Language, string>> = { sv: 'period', it: 'comma' };

/** "Remove question mark" needs its last words, "which file should I remove question mark" doesn't. */
const notAsked = String.raw`(?<!(?:should|do|did)\s+(?:I|we|you)\s+\S+(?=\s+question))`;
/** No mark can stand after these, because they need another word: "add a new line", "use comma". */
const leadsOn = [
  'an?|the|another|each|every|my|our|your|their|trailing|leading|missing|extra|brand|whole',
  String.raw`the\s+(?:first|second|last|only|wrong)|or|as|instead\s+of|what\s+(?:is|does)|what['’]s`,
  `(?:use|uses|using|add|insert|remove|delete|replace|change|put)${notAsked}`,
].join('|');

/** Words after which some marks can't stand, though others can: "split by comma", but "who are you going with question mark". */
const leadsOnTo: Record<string, string> = {
  comma: 'by|with',
  'new line': 'by|with|no',
  period: [
    String.raw`this|any|which|per|its|his|her|(?:in|for|over|during)\s+that|(?:an?|the|what)\s+time`,
    'trial|grace|notice|billing|retention|probation|probationary|transition|reporting|accounting|rental|warranty',
    'retry|refresh|polling|difficult',
    String.raw`growth|cooling[\s-]+off|(?:\d|two|three|four|five|six|ten|twelve)[\s-]*(?:hour|day|week|month|year)`,
    String.raw`(?:an?|the)\s+(?:\S+\s+)?(?:short|long|brief|limited|certain|same|whole|next|waiting|holiday|exam)`,
  ].join('|'),
};

/** Finds the words that are marks. A message can't begin with one. */
function markPattern(language: Language, opensMessage: boolean): RegExp {
  const words = Object.keys(marks).filter((word) => word !== everydayWords[language]);
  const named = words.map((word) => {
    const before = [leadsOn, leadsOnTo[word]].filter(Boolean).join('|');
    // "Is it in the Edo period question mark"
    const after = word === 'period' ? String.raw`(?!\s+(?:comma|question mark|exclamation))` : '';
    return String.raw`(?<!(?<!${wordLetter})(?:${before})\s+)${word}${after}`;
  });
  const start = opensMessage ? '(?<!^)' : '';
  return wholeWords(String.raw`${start}(${named.join('|')})(?![\s-]+(?:separated|delimited)|["”]|[-'’.]\p{L})`);
}

/**
 * "Period" is an everyday word. It is a mark by itself and at the end, though not in "the Edo period", and elsewhere only
 * beside other spoken marks.
 */
const spokenPeriod = /(?:^|[.,!?])\s*[Pp]eriod[.,!?]|(?<![Tt]he \p{Lu}\p{Ll}+ )[Pp]eriod\P{L}*$/u;

/** Marks of the recogniser, which a spoken one replaces. */
const closing = ' ,?!;:…';

/** Writes spoken punctuation as marks, and begins a sentence after one with a capital. */
export function spokenPunctuation(text: string, language: Language, opensMessage = false): string {
  const [first = '', ...parts] = text.split(markPattern(language, opensMessage));
  const isOnlyPeriods = parts.every((word, at) => at % 2 || word.toLowerCase() === 'period');
  if (isOnlyPeriods && !spokenPeriod.test(text)) return text;
  let written = '';
  let words = first;
  for (let at = 0; at < parts.length; at += 2) {
    const word = parts[at] ?? '';
    const mark = marks[word.toLowerCase()] ?? '';
    const isBreak = mark.startsWith('\n');
    // In "at 5 p.m. question mark" the full stop belongs to the word before.
    const endsSentence = mark === '.' || /^\p{Lu}/u.test(word);
    written += withoutEnd(words, isBreak ? ' ,' : endsSentence ? `${closing}.` : closing) + mark;
    words = (parts[at + 1] ?? '').replace(/^\s*[.,?!;:…]+(?=\s|$)/, '');
    if (isBreak) words = words.trimStart();
    if (mark !== ',') words = words.replace(/^\s*\p{Ll}/u, (start) => start.toUpperCase());
  }
  return written + words;
}

const writtenMark = /[.,!?;:…](?=\s|$)|[。、，！？；：]/;
/** Whether the recogniser has written marks of its own. */
export const hasWrittenMarks = (text: string) => writtenMark.test(text);
