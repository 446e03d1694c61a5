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

const editing = 'use|uses|using|add|insert|remove|delete|replace|change|put';
const describing = 'another|each|trailing|leading|missing|extra';
/** No mark can stand after these, because they need another word: "a comma", "and add new line", "a missing comma". */
const leadsOn = [
  'an?|the|every|my|our|your|their|brand|whole',
  String.raw`the\s+(?:first|second|last|only|wrong)|or|as|instead\s+of|what\s+(?:is|does)|what['’]s`,
  String.raw`(?:^|[.!?\n]\s*|(?:please|and|then)\s+)(?:${editing})`,
  String.raw`(?:an?|the|${editing})\s+(?:${describing})`,
].join('|');
/** Nor after these, if the sentence goes on about the sign: "we should use comma here". */
const mayLeadOn = `${editing}|${describing}|this`;
const aboutSign = 'as|for|instead|after|before|to|with|in|at|from|between|or|not|here|was|is|has';

/** Words after which some marks can't stand, though others can: "split by comma", but "who are you going with question mark". */
const leadsOnTo: Record<string, string> = {
  comma: 'by|with',
  'new line': 'by|with|no',
  period: [
    String.raw`which|per|its|(?:in|for|over|during)\s+(?:this|that|any)|(?:has|had|got|on|in|during)\s+(?:his|her)`,
    String.raw`(?:an?|the|what)\s+time`,
    'trial|grace|notice|billing|retention|probation|probationary|transition|reporting|accounting|rental|warranty',
    'retry|refresh|polling|difficult',
    String.raw`growth|cooling[\s-]+off|(?:\d|two|three|four|five|six|ten|twelve)[\s-]*(?:hour|day|week|month|year)`,
    String.raw`(?:an?|the)\s+(?:\S+\s+)?(?:short|long|brief|limited|certain|same|whole|next|waiting|holiday|exam)`,
  ].join('|'),
};

const notAfter = (words: string) => String.raw`(?<!(?<!${wordLetter})(?:${words})\s+)`;

/** Finds the words that are marks. A message can't begin with one. */
function markPattern(language: Language, opensMessage: boolean): RegExp {
  const words = Object.keys(marks).filter((word) => word !== everydayWords[language]);
  const named = words.map((word) => {
    const before = [leadsOn, leadsOnTo[word]].filter(Boolean).join('|');
    // "Is it in the Edo period question mark"
    const after = word === 'period' ? String.raw`(?!\s+(?:comma|question mark|exclamation))` : '';
    const isNoSign = String.raw`(?:${notAfter(mayLeadOn)}|(?!${word}\s+(?:${aboutSign})\b))`;
    return notAfter(before) + isNoSign + word + after;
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
