import type { Language } from '~/i18n/languages';
import { withoutRecommended } from '~/speech/answers/matchLabel';
import { spokenTokens } from '~/speech/answers/spokenWords';
import { type Choice, choiceOf, type Offered } from './offered';
import { type SpokenCommand, spokenCommand, spokenReply } from './spokenCommands';

const scriptWithoutBlanks = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]/u;

function plainWords(text: string): string[] {
  const plain = text.toLowerCase().replace(/['’]/g, '');
  if (!scriptWithoutBlanks.test(plain)) return plain.match(/[\p{L}\p{N}]+/gu) ?? [];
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

/**
 * Whether a phrase is one of these texts, or a part of it, that the microphone has picked up while it was read aloud. Up to
 * one word in six may be misheard. Very short phrases never count.
 */
export function isEcho(heard: string, texts: readonly string[], minWords = 3): boolean {
  const phrase = plainWords(heard);
  if (phrase.length < Math.max(3, minWords)) return false;
  return texts
    .map(plainWords)
    .some((text) => misheardWords(phrase, text) <= phrase.length / 6 && !answersFirst(phrase, text));
}

/** How sure it is that the microphone has picked up what is read aloud. */
export type Echo = 'sure' | 'maybe';

/** Somebody may also repeat what they have just heard. */
const repeatedWithinMs = 3_000;

/** Whether a phrase that began at a time is an echo of what was read aloud, in whichever chat. */
export function echoOf(
  heard: string,
  speechAt: number,
  readAloudSince: (at: number) => readonly string[],
  minWords?: number,
): Echo | undefined {
  if (isEcho(heard, readAloudSince(speechAt), minWords)) return 'sure';
  return isEcho(heard, readAloudSince(speechAt - repeatedWithinMs), minWords) ? 'maybe' : undefined;
}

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
  /** What was being read aloud when the speech began. Its echo the user didn't say. */
  readAloud?: readonly string[];
  /** The fewest words that count as an echo. */
  echoWords?: number;
  /** Runs words as a command for the playing song; false when they are none. */
  runSongCommand(words: string): boolean;
}

const sameWords = (one: string, other: string) => spokenTokens(one).join(' ') === spokenTokens(other).join(' ');

/** Whether the words are the very name of something offered. Then they are no command, even if they sound like one. */
const isNameOfOffer = (words: string, { question, chips }: Offered) =>
  [...(question?.options.map(({ label }) => withoutRecommended(label)) ?? []), ...chips].some((name) =>
    sameWords(name, words),
  );

/** Decides what a heard phrase is. Dictation, hands-free and every spoken question go by this. */
export function readHeard<Command extends SpokenCommand>(
  words: string,
  context: HeardContext<Command>,
): Heard<Command> {
  const { offered, commands, isReply, language, readAloud = [], echoWords } = context;
  // The reply that was read aloud often names what it offers.
  const choice = choiceOf(words, offered, language);
  if (choice && isNameOfOffer(words, offered)) return { kind: 'choice', choice };
  const command = (isReply ? spokenReply : spokenCommand)(words, ...commands);
  if (!command && isEcho(words, readAloud, echoWords)) return { kind: 'echo' };
  if (context.runSongCommand(words)) return { kind: 'song' };
  if (command) return { kind: 'command', command };
  if (offered.permission && spokenCommand(words, 'yes', 'no')) return { kind: 'permission' };
  return choice ? { kind: 'choice', choice } : { kind: 'text' };
}
