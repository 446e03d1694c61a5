import { readAloudSince } from '~/core/speech/readAloud';
import { noteHearingResult } from '~/speech/dictation/mic/hearingResults';
import { ownWords } from '~/speech/heard/readHeard';

/** The user's own words of what was heard for a question, without those of the agent that was read aloud meanwhile. */
export function ownAnswer(heard: string, startedAt: number, chips: string[]): string {
  const { words, echo } = ownWords(heard, startedAt, readAloudSince, { permission: false, chips });
  if (echo === 'sure') noteHearingResult('echo');
  return words;
}
