import type { Language } from '~/i18n/languages';
import { joinWords, wordLetter } from '~/lib/text';
import { withoutRecommended } from '~/speech/answers/matchLabel';
import { spokenTokens, turningWords } from '~/speech/answers/spokenWords';
import { type Choice, choiceOf, nothingOffered, type Offered } from './offered';
import { type SpokenCommand, spokenCommand } from './spokenCommands';
import { spokenReply } from './spokenReply';

const scriptWithoutBlanks = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]/u;

/** The words of a text in any language, as they are compared. */
export function splitWords(text: string): string[] {
  const plain = text.toLowerCase().replace(/['’]/g, '');
  if (!scriptWithoutBlanks.test(plain)) return plain.match(/[\p{L}\p{N}]+/gu) ?? [];
  // Firefox has it since version 125. Without it, each letter counts as a word.
  if (!Intl.Segmenter) return plain.match(/[\p{L}\p{N}]/gu) ?? [];
  const segments = new Intl.Segmenter('ja', { granularity: 'word' }).segment(plain);
  return [...segments].flatMap(({ segment, isWordLike }) => (isWordLike ? segment : []));
}

/** How many words differ between a phrase and the run of a text that comes closest to it. */
function misheardWords(phrase: string[], text: string[]): number {
  // The run may begin and end anywhere in the text.
  let above = Array.from({ length: text.length + 1 }, () => 0);
  for (const [row, word] of phrase.entries()) {
    const counts = [row + 1];
    for (const [column, read] of text.entries()) {
      const substitute = (above[column] ?? 0) + (word === read ? 0 : 1);
      counts.push(Math.min(substitute, (above[column + 1] ?? 0) + 1, (counts[column] ?? 0) + 1));
    }
    above = counts;
  }
  return Math.min(...above);
}

/** "Yes, update the tide charts" answers "Shall I update the tide charts?" */
const answersFirst = ([first = '', second]: string[], text: string[]) =>
  spokenCommand(first, 'yes', 'no') !== null && !text.some((word, at) => word === first && text[at + 1] === second);

const sentencesOf = (text: string) => text.trim().split(/(?<=[.!?…])\s+|(?<=[。！？])/u);

/** The fewest words that count as an echo, unless they are a whole sentence. */
const echoWords = 4;

/**
 * How many of a phrase's first sentences are this text, or a part of it, that the microphone has picked up while it was read
 * aloud. Up to one word in six may be misheard.
 */
function echoedSentences(phrase: readonly string[], read: string, minWords: number): number {
  const text = splitWords(read);
  let echo: string[] = [];
  let misheard = 0;
  let count = 0;
  for (const sentence of phrase.map(splitWords)) {
    const longer = [...echo, ...sentence];
    const errors = misheardWords(longer, text);
    if (errors - misheard > sentence.length / 6) break;
    echo = longer;
    misheard = errors;
    count += 1;
  }
  const isSentence = () => sentencesOf(read).some((sentence) => splitWords(sentence).join() === echo.join());
  const isLong = echo.length >= minWords && !answersFirst(echo, text);
  return isLong || (echo.length > 0 && isSentence()) ? count : 0;
}

/** What remains of a phrase without the echo that it begins with. */
function withoutEcho(heard: string, texts: readonly string[], minWords = echoWords): string {
  const phrase = sentencesOf(heard);
  const echoed = Math.max(0, ...texts.map((text) => echoedSentences(phrase, text, minWords)));
  return echoed ? phrase.slice(echoed).reduce(joinWords, '') : heard;
}

/** Whether all of a phrase is an echo of one of these texts. */
export const isEcho = (heard: string, texts: readonly string[], minWords = 3): boolean =>
  heard !== '' && withoutEcho(heard, texts, Math.max(3, minWords)) === '';

const turning = new Set([...turningWords].flatMap(splitWords));

/** "Don't delete the old files" answers "Shall I delete the old files?", though a single word differs. */
const contradicts = (heard: string, texts: readonly string[]) =>
  splitWords(heard).some((word) => turning.has(word) && !texts.some((text) => splitWords(text).includes(word)));

/** Somebody may also repeat what they have just heard. */
const repeatedWithinMs = 3_000;

/** "Merge it?" may be repeated, but "Merge it." answers that. */
function mayRepeat(words: string, texts: readonly string[]): boolean {
  const echo = words.slice(0, words.length - withoutEcho(words, texts).length);
  return splitWords(echo).length >= echoWords || /[?？]/.test(echo);
}

export interface OwnWords {
  /** Empty when all of it was an echo. */
  words: string;
  /** "maybe": some of the words may be an echo, so they aren't sent by themselves. */
  echo?: 'sure' | 'maybe';
}

/**
 * What the user said of a phrase that began at a time. The microphone also picks up what is read aloud, in whichever chat.
 * Everything that listens for the user's words asks this.
 */
export function ownWords(
  heard: string,
  speechAt: number,
  readAloudSince: (at: number) => readonly string[],
  offered: Offered = nothingOffered,
): OwnWords {
  const words = heard.trim();
  if (spokenCommand(words, 'yes', 'no') || isNameOfOffer(words, offered)) return { words };
  const sounding = readAloudSince(speechAt);
  const own = withoutEcho(words, sounding);
  if (own !== words && !contradicts(words, [...sounding, own])) return { words: own, echo: own ? undefined : 'sure' };
  // Without marks, nobody can tell where the echo ends.
  const start = splitWords(words).slice(0, echoWords).join(' ');
  const isDoubtful =
    isEcho(start, sounding, echoWords) ||
    withoutEcho(words, sounding, 2) !== words ||
    mayRepeat(words, readAloudSince(speechAt - repeatedWithinMs));
  return { words, echo: isDoubtful ? 'maybe' : undefined };
}

const marks = '[^\\p{L}\\p{N}]*';

/** A phrase without a line that it begins with, or the second half of it. The line is found without marks, too. */
function withoutLine(heard: string, line: string): string {
  const words = splitWords(line).map((word) => `${[...word].join("['’]?")}(?!${wordLetter})${marks}`);
  const pattern = words.map((word, at) => (at < Math.floor(words.length / 2) ? `(?:${word})?` : word)).join('');
  return heard.replace(new RegExp(`^${marks}${pattern}`, 'iu'), '');
}

/** What the user said of a phrase into which the microphone may have picked up short lines of the app itself. */
export const withoutLines = (heard: string, lines: readonly string[], offered: Offered): string =>
  isNameOfOffer(heard, offered) ? heard : lines.reduce(withoutLine, heard);

/** What a heard phrase is. */
export type Heard<Command = SpokenCommand> =
  /** The microphone picked up what is being read aloud. */
  | { kind: 'echo' }
  /** It steered the song that plays. */
  | { kind: 'song' }
  | { kind: 'command'; command: Command }
  | { kind: 'choice'; choice: Choice }
  /** A yes or no to a permission, which needs a tap. */
  | { kind: 'permission' }
  | { kind: 'text' };

interface HeardContext<Command> {
  /** What was open when the user began to speak. */
  offered: Offered;
  /** The commands that make sense now. */
  commands: readonly Command[];
  /** The app asks something or counts down, and the commands answer it. */
  isReply?: boolean;
  language: Language;
  /** The microphone has picked the words up from what is read aloud. */
  isEcho?: boolean;
  /** There are words already that these may go on with. */
  hasBegun: boolean;
  /** Runs words as a command for the playing song; false when they are none. */
  runSongCommand(words: string, onlyForSong: boolean): boolean;
}

const sameWords = (one: string, other: string) => spokenTokens(one).join(' ') === spokenTokens(other).join(' ');

/** Whether the words are the very name of something offered. Then they are no command, even if they sound like one. */
const isNameOfOffer = (words: string, { question, chips }: Offered) =>
  [...(question?.options.map(({ label }) => withoutRecommended(label)) ?? []), ...chips].some((name) =>
    sameWords(name, words),
  );

/** Whether words are a yes or no to a permission. Only a tap can give that. */
export const answersPermission = (words: string, { permission }: Offered): boolean =>
  permission && spokenCommand(words, 'yes', 'no') !== null;

/**
 * Decides what a heard phrase is. Dictation, hands-free and every spoken question go by this. Words choose, command or edit
 * only where they can mean nothing else, and choose only from what was open as the user began to speak.
 */
export function readHeard<Command extends SpokenCommand>(
  words: string,
  context: HeardContext<Command>,
): Heard<Command> {
  const { offered, commands, isReply, language } = context;
  // The reply that was read aloud often names what it offers.
  const choice = choiceOf(words, offered, language);
  if (choice && isNameOfOffer(words, offered)) return { kind: 'choice', choice };
  const command = (isReply ? spokenReply : spokenCommand)(words, ...commands);
  if (!command && context.isEcho) return { kind: 'echo' };
  const mayAnswer = choice !== null || offered.question !== undefined || offered.permission;
  if (context.runSongCommand(words, !mayAnswer && !context.hasBegun)) return { kind: 'song' };
  if (command) return { kind: 'command', command };
  if (answersPermission(words, offered)) return { kind: 'permission' };
  return choice ? { kind: 'choice', choice } : { kind: 'text' };
}
