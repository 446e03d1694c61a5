import { useRef, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';
import { useTimedState } from '~/lib/clock';
import { failureMs } from '~/lib/dom/visibility';
import { createStore, useStore } from '~/lib/store';

/**
 * Runs what the keys of a list do, one after the other in the order of the presses, so that a key need not wait for those
 * of other rows. A failure names what it is about, and who has left is told wherever they are.
 */
export function useActionQueue() {
  const t = useTranslate();
  const begin = useLateFailure();
  const last = useRef<Promise<unknown>>(Promise.resolve());
  // A store, because a second press may come before the next render.
  const [queue] = useState(() => createStore<readonly string[]>([]));
  const names = useStore(queue);
  const [failure, setFailure] = useTimedState<{ name: string; error: Error }>(failureMs);

  /** Resolves to whether the job succeeded; to false at once if one of this name is still to come. */
  const run = async (name: string, job: () => Promise<unknown>, tried?: string): Promise<boolean> => {
    if (queue.get().includes(name)) return false;
    queue.set((all) => [...all, name]);
    if (failure?.name === name) setFailure();
    const report = begin(tried, name);
    const turn = last.current.then(job);
    last.current = turn.catch(() => {});
    try {
      await turn;
      report.worked();
      return true;
    } catch (thrown) {
      const error = toError(thrown);
      const text = tried ? t('common.labelled', { label: tried, value: error.message }) : error.message;
      setFailure({ name, error: new Error(text) });
      report.failed(error);
      return false;
    } finally {
      queue.set((all) => all.filter((one) => one !== name));
    }
  };

  return {
    /** Whether the job of this name is under way or still to come. */
    isQueued: (name: string) => names.includes(name),
    busy: names.length > 0,
    /** The names of these jobs. */
    names,
    error: failure?.error,
    forgetError: () => setFailure(),
    run,
  };
}
