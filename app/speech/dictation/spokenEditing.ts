import type { Language } from '~/i18n/languages';
import { areJoined, collapseSpaces, endsSentence, joinWords, wholeWords, withoutEnd } from '~/lib/text';
import { type SpokenCommand, spokenCommand } from '~/speech/heard/spokenCommands';
import { spokenReply } from '~/speech/heard/spokenReply';
import { hasWrittenMarks, spokenPunctuation } from './spokenMarks';

const blanks = ' \t';

/** A text with dictated words added at its end. */
export function joinDictated(text: string, words: string): string {
  if (!text.trim()) return words;
  const before = withoutEnd(text, blanks);
  if (before.endsWith('\n') || /^[,.?!:;\n]/.test(words)) return before + words;
  // Who has typed a blank wants it, also where the language needs none.
  return before === text ? joinWords(text, words) : `${before} ${words}`;
}

/** Words with others that the user has added to them, which begin a sentence of their own after one that has ended. */
export const addWords = (words: string, more: string) =>
  joinDictated(words, endsSentence(words) ? more.charAt(0).toUpperCase() + more.slice(1) : more);

/** The words with the blanks that they need at a place in a text, and the range that they then replace. */
export function insertDictated(text: string, words: string, { from, to }: { from: number; to: number }) {
  const before = text.slice(0, from);
  const joined = joinDictated(before, words);
  // The user may be typing behind a blank, so it stays.
  const start = joined.startsWith(before) ? from : before.trim() ? withoutEnd(before, blanks).length : 0;
  const isClose = /^(?:$|[\s.,!?;:)])/.test(text.slice(to)) || areJoined(words.at(-1), text[to]);
  return { from: start, to, words: joined.slice(start) + (isClose ? '' : ' ') };
}

/** Heard words in the form in which they are compared with the editing words. */
const normalizeCommand = (heard: string) =>
  collapseSpaces(
    heard
      .toLowerCase()
      .replace(/[.,!?]+/g, '')
      .replaceAll('’', "'"),
  );

/** An edit of what was dictated. The words for it are text where nothing was dictated that it could mean. */
export type SpokenEdit = { kind: 'clear' | 'undo' } | { kind: 'delete'; phrase: string };

/** "Delete the report", "delete them" and "delete main.ts" speak of things, and not of words in the box. */
const namesThing = new RegExp(
  String.raw`^(?:${[
    'it|them|this|that|these|those|an?|the|all|any|both|each|every|some|no',
    'my|your|his|her|its|our|their|everything|anything|whatever',
  ].join('|')})\b|\w[./\\]\w`,
  'i',
);

export function spokenEdit(heard: string): SpokenEdit | null {
  const command = normalizeCommand(heard);
  if (/^(?:clear(?: all| it| everything)?|delete (?:all|everything))$/.test(command)) return { kind: 'clear' };
  if (/^(?:undo(?: that)?|delete (?:that|last)|scratch that|never ?mind)$/.test(command)) return { kind: 'undo' };
  const [, phrase] = /^delete\s+(.+?)[.,!?\s]*$/is.exec(heard.trim()) ?? [];
  return phrase && !namesThing.test(phrase) ? { kind: 'delete', phrase } : null;
}

/** Where a phrase stands in a text, in whole words. */
export function placesOf(text: string, phrase: string) {
  const words = phrase.replace(/[\\^$.*+?()[\]{}|/]/g, String.raw`\$&`).replace(/\s+/g, String.raw`\s+`);
  return [...text.matchAll(wholeWords(words, 'giu'))].map(({ 0: match, index }) => ({
    from: index,
    to: index + match.length,
  }));
}

/** The last place of a phrase that was spoken, which a test tells of each place in the text. */
export function lastSpoken(text: string, phrase: string, isSpoken: (at: number) => boolean) {
  const last = placesOf(text, phrase).findLast(({ from, to }) => isSpoken(from) && isSpoken(to - 1));
  // Its mark goes along.
  const hasMark = last && /[.,!?]/.test(text[last.to] ?? '') && isSpoken(last.to);
  return hasMark ? { ...last, to: last.to + 1 } : last;
}

/** A text without a range of it, and without the blanks that were needed there. */
export function cutOut(text: string, { from, to }: { from: number; to: number }): string {
  const before = withoutEnd(text.slice(0, from), blanks);
  const after = text.slice(to).replace(/^[ \t]+/, '');
  return before + (before && /^[^\s.,!?]/.test(after) ? ' ' : '') + after;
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
  ['send', /^send(?: (?:it|that)(?: now)?| now| the message| message)?$/],
  // "Delete that" and "clear it" may be meant for the agent.
  ['clear', /^clear$/],
  ['undo', /^(?:undo|scratch that|never ?mind)$/],
] as const;

/** "Okay, send it" is "Send it" after other words. As the first ones it may answer the agent. */
const opening = String.raw`(?:(?:okay|ok|al(?:l )?right|um+|uh+)\b[\s,]*)`;
const openingOfSend = new RegExp(`^${opening}+(?=send\\b)`);
const trailingSend = new RegExp(
  String.raw`^(.+?)([\s,;:–—-]+)(?:(?<=[.!?…]\s+)${opening}+)?send (?:(?:it|that)(?: now)?|now|the message)[.!]?$`,
  'is',
);

/** What a condition begins with. "When are you home" asks. */
const condition = String.raw`if|when(?!\s+(?:are|is|was|were|do|does|did|will|can|could|should)\b)|whenever|once|unless|as soon as|in case`;

const fewWords = String.raw`(?:\s+[^\s,]+){1,4}`;
const clauseStart = String.raw`(?:^(?:(?:and|but|so) )?|,\s*)(?:then )?`;

/** The last words before "send it" that make it a part of the sentence, with or without a comma between them. */
const leadsOn = new RegExp(
  String.raw`(?:^|\s)(?:${[
    'and|or|but|so|to|not|never|cannot|please|kindly|just|also|only|always|still|simply|already|ever|quickly|rather',
    "i|we|they|he|she|can|could|will|would|shall|should|may|might|must|do|does|did|let's|lets|don't|dont",
    String.raw`\S+(?:n't|'ll|'d)|than|click|press|tap|hit|(?<!\bdid\s.*)say|says|said|saying|labell?ed|called|named|titled`,
    // "Run the tests, and if they pass". What is longer is mostly whole: "and when I get home I'll cook dinner".
    String.raw`(?:and|but|then|so)\s+(?:${condition})${fewWords}`,
  ].join('|')})$`,
  'i',
);
const owner = 'an?|the|my|our|your|their|his|her|its|all|some|these|those';
const somebody = String.raw`(?:(?:${owner})\s+)?\S+`;
/** "After that I'm free" is whole. "After they pass" and "after testing it" aren't. */
const ownClause = String.raw`\s+(?!\S+ing\s)${somebody}\s+(?:i|we|you|he|she|it|they|there)['\s]`;
/**
 * "If the tests pass, send it", and "print it, send it", which goes through a list of things to do. After a comma, "but if you want
 * we can meet tomorrow" is whole, and so is "and fix it".
 */
const opensList = new RegExp(
  `(?:${[
    String.raw`${clauseStart}(?:${condition})\b[^,]*(?:,\s*or${fewWords})?`,
    // "If they pass, and nobody objects". What is longer is mostly whole: "If you can come that's great, but no worries".
    String.raw`${clauseStart}(?:${condition})${fewWords},\s*(?:and|but|so)${fewWords}`,
    String.raw`${clauseStart}(?:before|after|until)\b[^,]*(?:,\s*and \S+ (?:it|them))?`,
    String.raw`,\s*(?:and|but|so) (?:before|after|until)(?!${ownClause})${fewWords}`,
    String.raw`(?:${clauseStart}|,\s*(?:but|so) (?:then )?)\S+ (?:it|them)`,
  ].join('|')})$`,
  'i',
);

const asking = '(?:who|whom|whose|what|which|where|why|how|when|if)';
/**
 * Without a pause, "send it" may be what somebody in the sentence does: "did Bob send it", "don't let the intern send it", "find out
 * which clients send it", "our partners send it". In "did you feed the cat send it", nobody does.
 */
const hasSender = new RegExp(
  `(?:${[
    String.raw`(?:^|\b(?:${asking}|(?:what|which)\s+\S+)\s+)(?:did|does|can|could|will|would|should)\s+${somebody}`,
    String.raw`\b${asking}\s+(?:of\s+)?${somebody}`,
    String.raw`\blet\s+(?!.*\bknow\b)(?:(?:${owner})\s+.+|\S+)`,
    String.raw`^(?:${owner})\s+\S+|\b(?:help|have|make)\s+(?:me|us|him|her|them)`,
    String.raw`\b(?:then|who|that|(?<!\b(?:thank|see|love|miss|are|for|with|to)\s)you)`,
    String.raw`\bdid\s+you\s+(?:actually|really|even|finally)`,
  ].join('|')})$`,
  'i',
);
/** "And, um, send it" leads on as "and send it" does. */
const hesitation = /(?:[\s,]+(?:um|uh|er|erm|hmm))+$/i;

/** "Yes, send it" and "Looks good, send it" are answers. */
const approval =
  /^(?:(?:yes|yeah|yep|no|ok|okay|sure|right|great|good|fine|perfect|nice|alright|well|now|thanks|all|it|that|this|is|it's|that's|looks?|sounds?)\b[\s,]*)+$|(?<!\bwhen\b.*)\b(?:ready|done)$/i;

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
  const isOpen = opensList.test(sentence) || leadsOn.test(sentence) || approval.test(sentence);
  return !isOpen && (comma || !hasSender.test(sentence));
}

/**
 * Whether there is a message yet that words could go on with. "counting": hands-free counts down to its sending. "unsent": the
 * app has just said that it was not sent. "held": it waits for another reason, such as the user's own no.
 */
export type MessageStage = 'blank' | 'begun' | 'counting' | 'unsent' | 'held';

const toCount = ['stop', 'cancel', 'again', 'wait', 'no'] as const;
const toUnsent = [...toCount, 'send', 'retry'] as const;
/** How else people answer what the app does or says: "No, cancel." A countdown can be held, but not cut short. */
const replies: Partial<Record<MessageStage, readonly SpokenCommand[]>> = {
  counting: toCount,
  unsent: toUnsent,
  held: toUnsent,
};

/**
 * What a stretch of dictation asks for. Whatever may be meant as text is text. And no message begins with a mark: "Comma." is a
 * word then.
 */
export function parseVoiceCommand(heard: string, language: Language, stage: MessageStage = 'begun'): VoiceCommand {
  const normalized = normalizeCommand(heard);
  const command = stage === 'blank' ? normalized : normalized.replace(openingOfSend, '');
  const said = spokenPunctuation(heard.trim(), language, stage === 'blank');
  const [edit] = editPatterns.find(([, phrases]) => phrases.test(command)) ?? [];
  if (edit) return { kind: edit, said, bare: edit !== 'send' || command === 'send' };
  const answer = spokenCommand(heard, 'stop', 'cancel', 'sendKey') ?? spokenReply(heard, ...(replies[stage] ?? []));
  // After "Hold on", "Okay" lets the message go.
  const isResumed = stage === 'held' && spokenCommand(heard, 'yes') !== null;
  // Where nothing has failed, "try again" asks for other words.
  const reply = isResumed ? 'send' : answer === 'retry' && stage === 'held' ? 'cancel' : answer;
  switch (reply) {
    case 'stop':
    case 'cancel':
      return { kind: reply };
    case 'no':
    case 'wait':
      return { kind: 'wait' };
    case 'again':
      return { kind: 'undo', said, bare: false };
    case 'send':
    case 'retry':
    case 'sendKey':
      return { kind: 'send', said, bare: reply === 'sendKey' };
  }

  const [, before = '', gap = ''] = trailingSend.exec(heard.trim()) ?? [];
  const message = spokenPunctuation(before, language, stage === 'blank');
  const isAfterMark = hasWrittenMarks(message.slice(-1) + gap);
  return message && (isAfterMark || !hasWrittenMarks(heard)) && isWhole(message, gap.includes(','), language)
    ? { kind: 'text', text: message, send: true }
    : { kind: 'text', text: said, send: false };
}
