import { useRef, useState } from 'react';
import { type ChangeReport, useLateFailure } from './lateFailure';
import { toError } from './toError';

export interface Action {
  /** The name of the running action, such as "save" or "revoke:42"; undefined while none runs. */
  running: string | undefined;
  /** Some action is running. */
  busy: boolean;
  /** Why the last action failed. */
  error: Error | undefined;
  /** The success message of the last action, if it set one. */
  note: string | undefined;
  /**
   * Runs `job` unless another is running. Resolves to whether it ran and succeeded; never rejects. Who has left when it
   * fails reads what was pressed, after `tried` where that says too little, such as the name of what is deleted.
   */
  run: (name: string, job: () => Promise<unknown>, tried?: string) => Promise<boolean>;
  /** Shows a success message in place of the last outcome; without a text, clears both note and error. */
  setNote: (text?: string) => void;
  /** Shows a failure that was not thrown, such as a validation message. */
  setError: (text: string) => void;
}

/**
 * Runs one user action at a time, and keeps which one is running and how the last one went. Who has left when it fails is
 * told wherever they are, unless the action is `quiet`: it only reads or plays something.
 */
export function useAction({ quiet = false }: { quiet?: boolean } = {}): Action {
  const [running, setRunning] = useState<string>();
  const [outcome, setOutcome] = useState<{ note?: string; error?: Error }>({});
  // State would let a second press through that comes before the next render.
  const locked = useRef(false);
  const begin = useLateFailure();
  const report = useRef<ChangeReport>(undefined);
  const hasFailed = useRef(false);

  const fail = (error: Error) => {
    setOutcome({ error });
    hasFailed.current = true;
    report.current?.failed(error);
  };
  const run = async (name: string, job: () => Promise<unknown>, tried?: string) => {
    if (locked.current) return false;
    locked.current = true;
    setRunning(name);
    setOutcome({});
    hasFailed.current = false;
    report.current = quiet ? undefined : begin(tried, name);
    let succeeded = true;
    try {
      await job();
      if (!hasFailed.current) report.current?.worked();
    } catch (thrown) {
      succeeded = false;
      const error = toError(thrown);
      if (error.name !== 'AbortError') fail(error);
    }
    locked.current = false;
    setRunning(undefined);
    return succeeded;
  };

  return {
    running,
    busy: running !== undefined,
    error: outcome.error,
    note: outcome.note,
    run,
    setNote: (note) => setOutcome({ note }),
    setError: (text) => fail(new Error(text)),
  };
}
