import { ApiError, errorText } from '~/core/model/apiError';
import { translate } from '~/i18n/runtime';
import { createStore, useStore } from '~/lib/store';
import { sleep } from '~/lib/time';

/** Rejects when the phone takes too long. Unlike a request, a call to the companion never ends by itself. */
export async function withTimeLimit<T>(call: Promise<T>, ms: number): Promise<T> {
  const answered = new AbortController();
  const expire = async () => {
    await sleep(ms, answered.signal);
    throw new ApiError(translate('settings.slowToAnswer', { server: translate('messages.onThisPhone') }), 0);
  };
  try {
    return await Promise.race([call, expire()]);
  } finally {
    answered.abort();
  }
}

const patienceMs = 30_000;
const answerMs = 60_000;
const firstWaitMs = 500;
const longestWaitMs = 4_000;

/** While its service starts, the companion cannot be reached. */
const isStarting = (why: string) => /connection refused|no such file or directory/i.test(why);

const waiting = createStore(0);

/** Whether something waits for the companion to start. */
export const useCompanionStarting = () => useStore(waiting, (calls) => calls > 0);

/**
 * Retries a companion call while it is still starting. `whyNot` extracts an error from a result that looks successful.
 * It waits without end for a call that isn't answered.
 */
export async function untilStarted<T>(ask: () => Promise<T>, whyNot: (answer: T) => string = () => ''): Promise<T> {
  const deadline = Date.now() + patienceMs;
  let isWaiting = false;
  try {
    for (let wait = firstWaitMs; ; wait = Math.min(2 * wait, longestWaitMs)) {
      const [asked] = await Promise.allSettled([ask()]);
      const why = asked.status === 'fulfilled' ? whyNot(asked.value) : errorText(asked.reason);
      if (!isStarting(why) || Date.now() + wait > deadline) {
        if (asked.status === 'rejected') throw asked.reason;
        return asked.value;
      }
      if (!isWaiting) waiting.set((calls) => calls + 1);
      isWaiting = true;
      await sleep(wait);
    }
  } finally {
    if (isWaiting) waiting.set((calls) => calls - 1);
  }
}

/** Asks the companion once it has started, for somebody who waits: it fails when there is no answer. */
export const waitForCompanion = <T>(ask: () => Promise<T>, whyNot?: (answer: T) => string): Promise<T> =>
  untilStarted(() => withTimeLimit(ask(), answerMs), whyNot);
