import type { Language } from '~/i18n/languages';
import { areJoined, collapseSpaces, endsSentence, joinWords, withoutEnd } from '~/lib/text';
import { spokenCommand, spokenReply } from '~/speech/heard/spokenCommands';

const blanks = ' \t';

/** A text with dictated words added at its end. */
export function joinDictated(text: string, words: string): string {
  if (!text.trim()) return words;
  const before = withoutEnd(text, blanks);
  return before.endsWith('\n') || /^[,.?!:;\n]/.test(words) ? before + words : joinWords(before, words);
}

/** Words with others that the user has added to them, which begin a sentence of their own after one that has ended. */
export const addWords = (words: string, more: string) =>
  joinDictated(words, endsSentence(words) ? more.charAt(0).toUpperCase() + more.slice(1) : more);

/** The words with the blanks that they need at a place in a text, and the range that they then replace. */
export function insertDictated(text: string, words: string, { from, to }: { from: number; to: number }) {
  const before = text.slice(0, from);
  const start = before.trim() ? withoutEnd(before, blanks).length : 0;
  const isClose = /^(?:$|[\s.,!?;:)])/.test(text.slice(to)) || areJoined(words.at(-1), text[to]);
  return { from: start, to, words: joinDictated(before, words).slice(start) + (isClose ? '' : ' ') };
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

/** What makes a mark the subject of a sentence: "add a new line", "remove question mark", "use comma". */
const beforeNoun = String.raw`(?<!\b(?:${[
  'an?|the|another|each|every|my|our|your|their|trailing|leading|missing|extra',
  'by|with|or|use|add|insert|remove|delete|replace|the\\s+(?:first|second|last|only|wrong)',
].join('|')})\s+)`;
/** "A two week period" and "trial period" are times. */
const beforeTime = String.raw`(?<!\b(?:${[
  String.raw`(?:an?|the|this|that|its|his|her|my|our|your|their|any|which|what|same)(?:\s+\S+){0,3}`,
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
  const named = words.map((word) => (word === 'period' ? beforeTime + word : word));
  return new RegExp(String.raw`\s*${beforeNoun}\b(${named.join('|')})\b`, 'i');
}

/**
 * Writes spoken punctuation as marks, and begins a sentence after one with a capital.
 *
 * Where the recogniser writes no marks, "comma" may be a mark or a word. Who speaks marks also speaks the one at the end of
 * the sentence. So they count in a phrase that ends with such a mark, or that is nothing but marks. In all others they are
 * words, as in "use comma instead of semicolon" and "a brand new line of shoes".
 */
export function spokenPunctuation(text: string, language: Language): string {
  const isMarked = hasWrittenMarks(text);
  const [first = '', ...parts] = text.split(markPattern(language, isMarked));
  const markOf = (word = '') => marks[word.toLowerCase()] ?? '';
  const isOnlyMarks = [first, ...parts].every((part, at) => at % 2 || !part.trim());
  const endsInMark = !parts.at(-1)?.trim() && /[.?!]/.test(markOf(parts.at(-2)));
  if (!isMarked && !isOnlyMarks && !endsInMark) return text;
  let written = first;
  for (let at = 0; at < parts.length; at += 2) {
    const mark = markOf(parts[at]);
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

/**
 * `said` is the heard text, for when there is nothing that the command could change or send. A `bare` command, such as
 * "undo", means nothing as text.
 */
export type VoiceCommand =
  | { kind: 'stop' | 'cancel' | 'wait' }
  | { kind: 'send' | 'clear' | 'undo'; said: string; bare: boolean }
  | { kind: 'text'; text: string; send: boolean };

const editPatterns = [
  ['send', /^send(?: it| that| now| the message| message)?$/],
  // "Delete that" and "clear it" may be meant for the agent.
  ['clear', /^clear$/],
  ['undo', /^(?:undo|scratch that|never ?mind)$/],
] as const;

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
const condition = /\b(?:if|when|whenever|once|before|after|until|unless|as soon as|in case)\b/i;
/**
 * Without a pause, "send it" may be what somebody in the sentence does: "did Bob send it", "don't let the intern send it",
 * "find out which clients send it", "our partners send it".
 */
const hasSender = new RegExp(
  String.raw`\b(?:${[
    'can|could|will|would|shall|should|may|might|must|does|did|let|have|make|help|saw|watched|heard',
    'who|whom|whose|what|which|where|why|how|that|an?|the|my|our|your|their|his|her|its|all|some|these|those',
  ].join('|')})\b`,
  'i',
);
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
  return !isOpen && (comma || !hasSender.test(sentence));
}

/** Whether there is a message yet that words could go on with, and whether it counts down to its sending. */
export type MessageStage = 'blank' | 'begun' | 'counting';

/**
 * What a stretch of dictation asks for. Whatever may be meant as text is text. A countdown can also be answered: "No, cancel."
 * And no message begins with a mark: "Comma." is a word then.
 */
export function parseVoiceCommand(heard: string, language: Language, stage: MessageStage = 'begun'): VoiceCommand {
  const command = normalizeCommand(heard);
  const written = spokenPunctuation(heard.trim(), language);
  const said = stage === 'blank' && !/[\p{L}\p{N}]/u.test(written) ? heard.trim() : written;
  const [edit] = editPatterns.find(([, phrases]) => phrases.test(command)) ?? [];
  if (edit) return { kind: edit, said, bare: edit !== 'send' || command === 'send' };
  const ended = spokenCommand(heard, 'stop', 'cancel');
  if (ended) return { kind: ended };
  const reply = stage === 'counting' && spokenReply(heard, 'stop', 'cancel', 'again', 'wait', 'send');
  if (reply === 'again' || reply === 'send') return { kind: reply === 'send' ? 'send' : 'undo', said, bare: false };
  if (reply) return { kind: reply };

  const [, before = '', gap = ''] = trailingSend.exec(heard.trim()) ?? [];
  const message = spokenPunctuation(before, language);
  const isAfterMark = hasWrittenMarks(before.slice(-1) + gap);
  return message && (isAfterMark || !hasWrittenMarks(heard)) && isWhole(message, gap.includes(','), language)
    ? { kind: 'text', text: message, send: true }
    : { kind: 'text', text: said, send: false };
}
