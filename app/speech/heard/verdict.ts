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
   * The user has gone on with `more`, as in "Yes, and the charts too" and "No, for six". Unless that is sure, it may also be a
   * message of its own, a refusal such as "No, not like that", or meant for somebody else.
   */
  | { kind: 'more'; more: string; words: string; isTidied: boolean; isSure: boolean }
  /** The answer is the message said anew. */
  | { kind: 'anew' };

/** Whether an answer holds at least this share of a text's words. */
function repeats(answer: string, text: string, share: number): boolean {
  const said = new Set(splitWords(answer));
  const words = splitWords(text);
  return words.length > 0 && words.filter((word) => said.has(word)).length >= words.length * share;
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
        const leaving = isTidied ? tidy : words;
        const isSame = repeats(more, leaving, 1) && repeats(leaving, more, 1);
        if (!isNo && isSame) return { kind: isTidied ? 'tidied' : 'right' };
        // "Yes, call Bob at five" says all that the app has asked.
        const isWhole = !isNo && repeats(more, tidy || gist, 1);
        return { kind: 'more', more, words: isWhole ? more : addWords(leaving, more), isTidied, isSure: !isNo };
      }
      // Then it can take the text's place.
      if ([words, gist, tidy].some((text) => repeats(answer, text, 0.5))) return { kind: 'anew' };
      return { kind: 'more', more: answer, words: addWords(words, answer), isTidied: false, isSure: false };
    }
  }
}
