import { useState } from 'react';
import type { AnswerResult } from '~/core/thread/answers';
import { createStore, useStore } from '~/lib/store';

/** How the last answer went. It outlives its card: a question that changed meanwhile shows in a new one. */
const lastResult = createStore<AnswerResult>({ error: '', key: '' });

/** Sends a card's answers, one at a time, and returns the error for the question with that key. */
export function useAnswering(key: string) {
  const [sending] = useState(() => createStore(false));
  const error = useStore(lastResult, (result) => (result.key === key ? result.error : ''));

  /** Resolves to whether it succeeded; false also while another answer is being sent. */
  const run = async (send: () => Promise<AnswerResult>): Promise<boolean> => {
    if (sending.get()) return false;
    lastResult.set({ error: '', key: '' });
    sending.set(true);
    const result = await send();
    lastResult.set(result);
    sending.set(false);
    return !result.error;
  };
  return { busy: useStore(sending), isBusy: sending.get, error, run };
}
