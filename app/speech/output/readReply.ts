import type { Id } from '~/lib/data/fields';
import { speech } from '~/speech/store/speech';

/** A reply that is read aloud, as the player's record shows it. */
export interface ReadReply {
  session: string;
  id?: Id;
  sentences: readonly string[];
  /** The index of the sentence that the voice is at. */
  at: number;
}

/** The reply on record, if it has a sentence. */
export function findReply(text: string): ReadReply | null {
  const { session = '', turn, sentences = [], offsets = [], pos = 0 } = speech.state.get().now ?? {};
  const onRecord = offsets.findLastIndex((offset) => offset <= pos);
  // A reply may say the same twice. The record is a second or two old.
  const [at] = sentences
    .flatMap((sentence, index) => (sentence === text ? index : []))
    .toSorted((one, other) => Math.abs(one - onRecord) - Math.abs(other - onRecord));
  return at === undefined ? null : { session, id: turn?.id, sentences, at };
}
