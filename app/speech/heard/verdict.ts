import { addWords } from '~/speech/dictation/spokenEditing';
import { splitWords } from './readHeard';
import { afterYes, goesOnAfterNo, loopCommands, spokenReply } from './spokenCommands';

/** What the app asks about: the words as they were heard, what they may have meant, and a tidied version if it offers one. */
interface AskedWords {
  words: string;
  gist?: string;
  tidy?: string;
}

/** What the user wants of them. */
export type Verdict =
  /** They go out as they were heard, once nothing else speaks against it. */
  | { kind: 'right' }
  /** One of the two versions goes out. */
  | { kind: 'tidied' | 'own' }
  /** They go; with "again", the user says something else. */
  | { kind: 'again' | 'cancel' }
  /** They stay unsent; "end" also closes the microphone. */
  | { kind: 'wait' | 'end' }
  /**
   * The user has gone on, as in "Yes, and the charts too" and "No, for six". Unless that is sure, the words may also be a
   * message of their own, a refusal such as "No, not like that", or meant for somebody else.
   */
  | { kind: 'more'; words: string; isTidied: boolean; isSure: boolean }
  /** The answer is the message said anew. */
  | { kind: 'anew' };

/** Whether an answer holds at least half of a text's words, so that it can take the text's place. */
function repeats(answer: string, text: string): boolean {
  const said = new Set(splitWords(answer));
  const words = splitWords(text);
  return words.length > 0 && words.filter((word) => said.has(word)).length * 2 >= words.length;
}

/** Reads the answer to "Did you mean …?" or "Send this one?". */
export function verdictOn({ words, gist = '', tidy = '' }: AskedWords, answer: string): Verdict {
  const commands = [...loopCommands, 'yes', 'agreed', 'send', 'no', 'wait', 'again'] as const;
  switch (tidy ? spokenReply(answer, 'mine', ...commands) : spokenReply(answer, ...commands)) {
    case 'yes':
    case 'agreed':
    case 'send':
      return { kind: tidy ? 'tidied' : 'right' };
    case 'mine':
      return { kind: 'own' };
    case 'no':
      return { kind: tidy ? 'own' : 'again' };
    case 'cancel':
      return { kind: tidy ? 'cancel' : 'again' };
    case 'again':
      return { kind: 'again' };
    case 'stop':
    case 'leave':
      return { kind: 'end' };
    case 'wait':
      return { kind: 'wait' };
    case null: {
      const isNo = goesOnAfterNo(answer);
      const more = isNo ? answer : afterYes(answer);
      if (more) {
        const isTidied = !isNo && tidy !== '';
        return { kind: 'more', words: addWords(isTidied ? tidy : words, more), isTidied, isSure: !isNo };
      }
      if ([words, gist, tidy].some((text) => repeats(answer, text))) return { kind: 'anew' };
      return { kind: 'more', words: addWords(words, answer), isTidied: false, isSure: false };
    }
  }
}
