import type { Language } from '~/i18n/languages';
import { withoutRecommended } from '~/speech/answers/matchLabel';
import { spokenTokens } from '~/speech/answers/spokenWords';
import { type Choice, choiceOf, type Offered } from './offered';
import { type SpokenCommand, spokenCommand } from './spokenCommands';

const echoShare = 0.7;

const plainWords = (text: string): string[] =>
  text
    .toLowerCase()
    .replace(/['’]/g, '')
    .match(/[\p{L}\p{N}]+/gu) ?? [];

const wordPairs = (words: string[]) => words.slice(1).map((word, at) => `${words[at]} ${word}`);

/** Whether the microphone picked up one of these texts as it was read aloud. Very short phrases never count. */
export function isEcho(heard: string, replies: readonly string[], minWords = 3): boolean {
  const words = plainWords(heard);
  if (words.length < Math.max(3, minWords)) return false;
  const pairs = wordPairs(words);
  return replies.some((reply) => {
    const read = new Set(wordPairs(plainWords(reply)));
    return pairs.filter((pair) => read.has(pair)).length / pairs.length >= echoShare;
  });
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
  language: Language;
  /** Texts that may be playing, whose echo the user didn't say. */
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
  const { offered, commands, language, readAloud = [], echoWords } = context;
  // The reply that was read aloud often names what it offers.
  const choice = choiceOf(words, offered, language);
  if (choice && isNameOfOffer(words, offered)) return { kind: 'choice', choice };
  const command = spokenCommand(words, ...commands);
  if (!command && isEcho(words, readAloud, echoWords)) return { kind: 'echo' };
  if (context.runSongCommand(words)) return { kind: 'song' };
  if (command) return { kind: 'command', command };
  if (offered.permission && spokenCommand(words, 'yes', 'no')) return { kind: 'permission' };
  return choice ? { kind: 'choice', choice } : { kind: 'text' };
}
