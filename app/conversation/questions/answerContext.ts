import { createContext, useContext } from 'react';
import type { AnswerResult, QuestionAnswer } from '~/core/thread/answers';
import type { Approval } from '~/core/thread/messageTypes';

/** Takes the answers to what one thread asks. */
export interface Answerer {
  session: string;
  /** A permission is answered by an option's number, a question by a list of answers. */
  answer: (asked: Approval, choice: number | QuestionAnswer[]) => Promise<AnswerResult>;
  /** Closes a question unanswered, and tells the agent why; `typeInstead` focuses the composer afterwards. */
  decline?: (asked: Approval, message: string, typeInstead: boolean) => Promise<AnswerResult>;
}

export const AnswerContext = createContext<Answerer | null>(null);

export function useAnswerer(): Answerer {
  const answerer = useContext(AnswerContext);
  if (!answerer) throw new Error('Nobody takes the answer to this question.');
  return answerer;
}
