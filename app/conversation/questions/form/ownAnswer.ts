import { readAloudSince } from '~/core/speech/readAloud';
import { ownWords } from '~/speech/heard/readHeard';

/**
 * The user's own words of what was heard for a question, without those of the agent that was read aloud meanwhile. If that is all
 * of it, it may be the answer all the same, and nothing sends itself there.
 */
export function ownAnswer(heard: string, startedAt: number, chips: string[]): string {
  const { words } = ownWords(heard, startedAt, readAloudSince, { permission: false, chips });
  return words || heard.trim();
}
