import { phraseFinder } from '~/speech/answers/wholePhrase';
import { addWords } from '~/speech/dictation/spokenEditing';
import { splitWords } from './readHeard';
import { loopCommands, spokenNo } from './spokenCommands';
import { afterYes, goesOnAfterNo, judgementIn, spokenReply } from './spokenReply';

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
  | { kind: 'more'; more: string; words: string; isSure: boolean }
  /** The answer is the message said anew. */
  | { kind: 'anew' };

/** Whether an answer holds at least this share of a text's words. */
function repeats(answer: string, text: string, share: number): boolean {
  const said = new Set(splitWords(answer));
  const words = splitWords(text);
  return words.length > 0 && words.filter((word) => said.has(word)).length >= words.length * share;
}

/** Other refusals of a tidied text, such as "That's not right", don't say that the user's own words are. */
const findPlainNo = phraseFinder({
  no: `${spokenNo}, nope, nah, nee, nej då, nä, nan, 不, 不用, 不用了, 不要, いや, いえ, いいえ結構です, いいえ大丈夫です`,
});

/** Reads the answer to "Did you mean …?" or "Send this one?". */
export function verdictOn({ words, gist = '', tidy = '' }: AskedWords, answer: string): Verdict {
  const isAnew = [words, gist, tidy].some((text) => repeats(answer, text, 0.5));
  const commands = [...loopCommands, 'yes', 'agreed', 'send', 'no', 'wait', 'again'] as const;
  const reply = tidy ? spokenReply(answer, 'mine', ...commands) : spokenReply(answer, ...commands);
  // "That was wrong" may be the message.
  switch (isAnew && judgementIn(answer) ? null : reply) {
    case 'yes':
    case 'agreed':
    case 'send':
      return { kind: tidy ? 'tidied' : 'right' };
    case 'mine':
      return { kind: 'own' };
    case 'no':
      if (!tidy) return { kind: 'again' };
      return { kind: findPlainNo(answer, ['no']) ? 'own' : 'wait' };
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
        const leaving = (!isNo && tidy) || words;
        const isSame = repeats(more, leaving, 1) && repeats(leaving, more, 1);
        if (!isNo && isSame) return { kind: tidy ? 'tidied' : 'right' };
        // "Yes, call Bob at five" says all that the app has asked.
        const isWhole = !isNo && repeats(more, tidy || gist, 1);
        // A remark about the tidied text, such as "Yes, it reads nicely", must not reach the other person.
        return { kind: 'more', more, words: isWhole ? more : addWords(leaving, more), isSure: !isNo && !tidy };
      }
      // Then it can take the text's place.
      if (isAnew) return { kind: 'anew' };
      return { kind: 'more', more: answer, words: addWords(words, answer), isSure: false };
    }
  }
}
