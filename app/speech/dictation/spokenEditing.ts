import type { Language } from '~/i18n/languages';
import { collapseSpaces, withoutEnd } from '~/lib/text';
import { spokenCommand } from '~/speech/heard/spokenCommands';

const blanks = ' \t';

/** A text with dictated words added at its end. */
export function joinDictated(text: string, words: string): string {
  if (!text.trim()) return words;
  const before = withoutEnd(text, blanks);
  return before.endsWith('\n') || /^[,.?!:;\n]/.test(words) ? before + words : `${before} ${words}`;
}

/** Words with others that the user has added to them, which begin a sentence of their own after one that has ended. */
export const addWords = (words: string, more: string) =>
  joinDictated(words, /[.!?…]\s*$/.test(words) ? more.charAt(0).toUpperCase() + more.slice(1) : more);

/** The words with the blanks that they need at a place in a text, and the range that they then replace. */
export function insertDictated(text: string, words: string, { from, to }: { from: number; to: number }) {
  const before = text.slice(0, from);
  const start = before.trim() ? withoutEnd(before, blanks).length : 0;
  const gap = /^(?:$|[\s.,!?;:)])/.test(text.slice(to)) ? '' : ' ';
  return { from: start, to, words: joinDictated(before, words).slice(start) + gap };
}

/** Heard words in the form in which they are compared with the editing words. */
const normalizeCommand = (heard: string) =>
  collapseSpaces(
    heard
      .toLowerCase()
      .replace(/[.,!?]+/g, '')
      .replaceAll('’', "'"),
  );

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

/** What makes a mark the subject of a sentence: "add a new line", "the trailing comma", "comma separated". */
const beforeNoun = String.raw`(?<!\b(?:an?|the|another|each|every|my|our|your|their|trailing|leading|missing|extra)\s+)`;
const afterNoun = String.raw`(?![\s-]+(?:as\s+(?:an?\s+|the\s+)?)?(?:separat|delimit|character|symbol|icon|key|button)\w*)`;
/** "Split it by comma", "insert new line after each row". */
const beforeThing = String.raw`(?<!\b(?:by|add|insert|remove|delete|replace|the\s+(?:first|second|last|only|wrong))\s+)`;
const things = ['comma', 'new line', 'new paragraph'];
/** "This period" and "the trial period", which may also end a sentence. */
const beforeTime = String.raw`(?<!\b(?:${[
  'this|that|its|his|her|any|which|what|same|whole|entire|long|short|brief|last|next|previous|current',
  'trial|test|grace|notice|waiting|time|billing|retention|probation|probationary|transition|reporting|accounting',
  'payment|rental|holiday|warranty|review|exam|cooling[\\s-]+off',
].join('|')})\s+)`;

/**
 * Marks that the recogniser has written itself. It has already turned the spoken ones into such marks, so the words for
 * them that are left are words, unless they stand alone.
 */
const writtenMark = String.raw`(?:[.,!?;:…](?=\s|$)|[。、，！？；：])`;
const hasWrittenMarks = (text: string) => new RegExp(writtenMark).test(text);

/** Finds the marks that were spoken, with the blanks before them and the recogniser's own marks around them. */
function markPattern(language: Language, isMarked: boolean): RegExp {
  const words = Object.keys(marks).filter((word) => word !== everydayWords[language]);
  if (isMarked)
    return new RegExp(String.raw`(?:^|,|(?<=${writtenMark}))\s*\b(${words.join('|')})\s*(?:${writtenMark}|$)`, 'i');
  const named = words
    .filter((word) => word !== 'period')
    .map((word) => (things.includes(word) ? beforeThing + word : word));
  // "The trial period ends on Friday": a period in mid-sentence is a time.
  if (words.includes('period')) named.push(String.raw`${beforeTime}period(?=\s*$|\s+(?:${named.join('|')})\b)`);
  return new RegExp(String.raw`\s*${beforeNoun}\b(${named.join('|')})\b${afterNoun}`, 'i');
}

/** Writes spoken punctuation as marks, and begins a sentence after one with a capital. */
export function spokenPunctuation(text: string, language: Language): string {
  const [first = '', ...parts] = text.split(markPattern(language, hasWrittenMarks(text)));
  let written = first;
  for (let at = 0; at < parts.length; at += 2) {
    const mark = marks[parts[at]?.toLowerCase() ?? ''] ?? '';
    const words = parts[at + 1] ?? '';
    const isBreak = mark.startsWith('\n');
    written =
      (isBreak ? written : withoutEnd(written, '.,')) +
      mark +
      (isBreak ? words.trimStart() : words).replace(/^\s*\p{Ll}/u, (start) =>
        mark === ',' ? start : start.toUpperCase(),
      );
  }
  return written;
}

/** `said` is the heard text, for when there is nothing to edit. A `bare` command, such as "undo", means nothing as text. */
export type VoiceCommand =
  | { kind: 'send' }
  | { kind: 'stop' }
  | { kind: 'clear' | 'undo'; said: string; bare: boolean }
  | { kind: 'delete'; phrase: string; said: string }
  | { kind: 'text'; text: string; send: boolean };

const sendPattern = /^send(?: it| that| now| the message| message)?$/;
const editPatterns = [
  ['clear', /^(?:clear(?: all| it| everything)?|delete (?:all|everything))$/],
  ['undo', /^(?:undo(?: that)?|delete (?:that|last)|scratch that|never ?mind)$/],
] as const;
const barePattern = /^(?:clear|undo|scratch that|never ?mind)$/;

const trailingSend = /^(.+?)([\s,;:–—-]+)send (?:it|that|now|the message)[.!]?$/is;

/** The last words before "send it" that make it a part of the sentence, with or without a comma between them. */
const leadsOn = new RegExp(
  String.raw`(?:^|\s)(?:${[
    'and|or|but|then|so|to|not|never|cannot|please|kindly|just|also|only|always|still|simply|first|finally|now|who|that',
    "i|we|they|he|she|can|could|will|would|shall|should|may|might|must|do|does|did|let's|lets|don't|dont",
    String.raw`\S+(?:n't|'ll|'d)|than|click|press|tap|hit|says?|said|saying|labell?ed|called|named|titled`,
    // "Print it, send it" goes through a list of things to do.
    String.raw`\S+\s+(?:it|them)`,
    String.raw`(?<!\b(?:thank|see|love|miss|are|for|with|to)\s)you`,
  ].join('|')})$`,
  'i',
);
/** "Did Bob send it", "let me send it". */
const hasSender =
  /(?:^|\s)(?:can|could|will|would|shall|should|may|might|must|does|did|let|saw|watched|heard|(?<!\S\s)(?:have|make|help))\s\S+$/i;
const condition = /\b(?:if|when|whenever|once|before|after|until|unless|as soon as|in case)\b/i;
/** "Find out which clients send it" */
const question = /\b(?:who|whom|whose|what|which|where|why|how|that)\b/i;
/** "And, um, send it" leads on as "and send it" does. */
const hesitation = /(?:[\s,]+(?:um|uh|er|erm|hmm))+$/i;

/** "Yes, send it" and "Looks good, send it" are answers. */
const approval =
  /^(?:(?:yes|yeah|yep|no|ok|okay|sure|right|great|good|fine|perfect|nice|alright|well|now|thanks|all|it|that|this|is|it's|that's|looks?|sounds?)\b[\s,]*)+$|\b(?:ready|done)$/i;

/** Whether a message is complete, so that "send it" after it is a command. */
function isWhole(text: string, comma: boolean, language: Language): boolean {
  const sentence =
    text
      .split(/[.?!…\n]+/)
      .at(-1)
      ?.replaceAll('’', "'")
      .replace(hesitation, '')
      .trim() ?? '';
  if (!sentence) return true;
  // "Drück auf Send it": in another language the words may be a name. "Tomorrow send it" is one thought.
  if ((language !== 'en' && !comma) || !/\s/.test(sentence)) return false;
  const isOpen = [condition, leadsOn, approval].some((pattern) => pattern.test(sentence));
  return !isOpen && (comma || !(hasSender.test(sentence) || question.test(sentence)));
}

/** What a stretch of dictation asks for. Whatever is no command is text. */
export function parseVoiceCommand(heard: string, language: Language): VoiceCommand {
  const command = normalizeCommand(heard);
  if (sendPattern.test(command)) return { kind: 'send' };
  const said = spokenPunctuation(heard.trim(), language);
  const edit = editPatterns.find(([, phrases]) => phrases.test(command));
  if (edit) return { kind: edit[0], said, bare: barePattern.test(command) };
  if (spokenCommand(heard, 'stop', 'cancel')) return { kind: 'stop' };
  const phrase = /^delete\s+(.*[^\s.,!?])/is.exec(heard.trim())?.[1];
  if (phrase) return { kind: 'delete', phrase, said };

  const [, before = '', gap = ''] = trailingSend.exec(heard.trim()) ?? [];
  const message = spokenPunctuation(before, language);
  const isAfterMark = hasWrittenMarks(before.slice(-1) + gap);
  return message && (isAfterMark || !hasWrittenMarks(heard)) && isWhole(message, gap.includes(','), language)
    ? { kind: 'text', text: message, send: true }
    : { kind: 'text', text: said, send: false };
}

const asPattern = (word: string) => word.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&').replace(/['’]/g, "['’]");

/** A text without the last occurrence of a phrase; null when the phrase is not in it. */
export function deleteLastPhrase(text: string, phrase: string): string | null {
  const words = phrase.split(/[\s.,!?]+/).filter(Boolean);
  // "Delete it" and "delete the old branch" speak of something else than the words.
  if (!words[0] || /^(?:it|them|this|that|these|those|the|an?|all|my|our|your|his|her|their)$/i.test(words[0]))
    return null;
  const wholeWords = `(?<![\\p{L}\\p{N}_])${words.map(asPattern).join('[\\s.,!?]+')}(?![\\p{L}\\p{N}_])[.,!?]?`;
  const last = [...text.matchAll(new RegExp(wholeWords, 'giu'))].at(-1);
  if (!last) return null;
  const before = withoutEnd(text.slice(0, last.index), blanks);
  const after = text.slice(last.index + last[0].length).replace(/^[ \t]+/, '');
  return `${before} ${after}`.replace(/^ | $/g, '').replace(/ +(?=[,.!?])/g, '');
}
