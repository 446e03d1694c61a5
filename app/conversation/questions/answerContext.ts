import { createContext, useContext, useEffect, useState } from 'react';
import type { Approval } from '~/core/model/messageTypes';
import { onServerBack } from '~/core/net/routing/serverStatus';
import type { AnswerResult, QuestionAnswer } from '~/core/thread/answers';
import type { Id } from '~/lib/data/fields';
import { afterVisible } from '~/lib/dom/visibility';
import { createStore, useStore } from '~/lib/store';

/** Takes the answers to what one thread asks. */
export interface Answerer {
  session: string;
  /** A permission is answered by an option's number, a question by a list of answers. */
  answer(asked: Approval, choice: Id | QuestionAnswer[]): Promise<AnswerResult>;
  /** Closes a question unanswered, and tells the agent why; `typeInstead` focuses the composer afterwards. */
  decline?: (asked: Approval, message: string, typeInstead: boolean) => Promise<AnswerResult>;
}

export const AnswerContext = createContext<Answerer | null>(null);

export function useAnswerer(): Answerer {
  const answerer = useContext(AnswerContext);
  if (!answerer) throw new Error('Nobody takes the answer to this question.');
  return answerer;
}

/** How the last answer went. It outlives its card: a question that changed meanwhile shows in a new one. */
const lastResult = createStore({ session: '', key: '' as Id, error: '' });
const noResult = lastResult.get();

/** By then, a server that is back has said what it asks. */
const askedAnewMs = 6_000;

/** Sends a card's answers, one at a time, and returns the error for the question with that key. */
export function useAnswering(key: Id) {
  const [sending] = useState(() => createStore(false));
  const { session } = useAnswerer();
  const isOwn = (result: typeof noResult) => result.session === session && result.key === key;
  const error = useStore(lastResult, (result) => (isOwn(result) ? result.error : ''));

  // A server that is back, and still asks, has not had the answer. Its card goes on without a word.
  useEffect(() => {
    if (!error) return;
    const clear = () =>
      lastResult.set((result) => (result.session === session && result.key === key ? noResult : result));
    let cancel = () => {};
    const stop = onServerBack(() => {
      cancel = afterVisible(askedAnewMs, clear);
    });
    return () => {
      stop();
      cancel();
    };
  }, [error, session, key]);

  /** Resolves to whether it succeeded; false also while another answer is being sent. */
  const run = async (send: () => Promise<AnswerResult>): Promise<boolean> => {
    if (sending.get()) return false;
    lastResult.set(noResult);
    sending.set(true);
    const result = await send();
    lastResult.set({ session, key: result.key, error: result.error });
    sending.set(false);
    return !result.error;
  };
  return { busy: useStore(sending), isBusy: sending.get, error, run };
}
