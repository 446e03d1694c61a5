import { useEffect, useRef, useState } from 'react';
import { sameJson } from '~/lib/data/records';
import { useLateFailure } from './lateFailure';
import { toError } from './toError';

export interface Saved<T> {
  /** What to show: the change being saved, else what the server last confirmed. */
  value: T;
  /** Shows a new value at once and saves it. */
  set: (value: T) => void;
  saving: boolean;
  /** Why the newest change was rolled back. */
  error: Error | undefined;
}

/**
 * A setting that shows a change at once and rolls it back when saving fails; of overlapping changes the newest wins.
 * `loaded` is the value as read from the server. `save` may resolve to the value that the server really stored.
 * After a failure, `readAgain` may resolve to what the server holds: only the answer may have been lost. Who has left by
 * then is told wherever they are.
 */
export function useSaved<T>(
  loaded: T,
  save: (value: T) => Promise<NoInfer<T>> | Promise<void>,
  readAgain?: (error: Error) => Promise<NoInfer<T> | undefined>,
): Saved<T> {
  const [newest, setNewest] = useState<{ pending?: { value: T }; error?: Error }>({});
  // A confirmed value stands in for `loaded` only until that changes.
  const begin = useLateFailure();
  const [confirmed, setConfirmed] = useState<{ value: T; replaces: T }>();
  if (confirmed && !Object.is(confirmed.replaces, loaded)) setConfirmed(undefined);

  const latest = useRef({ loaded, sent: 0, confirmed: 0 });
  useEffect(() => {
    latest.current.loaded = loaded;
  }, [loaded]);

  const set = (value: T) => {
    const turn = latest.current.sent + 1;
    latest.current.sent = turn;
    setNewest({ pending: { value } });
    const tellLate = begin();
    const before = confirmed ? confirmed.value : loaded;
    const send = async () => {
      try {
        return (await save(value)) as T | undefined;
      } catch (error) {
        const held = await readAgain?.(toError(error)).catch(() => undefined);
        if (held === undefined || sameJson(held, before)) throw error;
        return held;
      }
    };
    send().then(
      (answer) => {
        tellLate();
        // An older change that succeeded is what a newer one rolls back to.
        if (turn > latest.current.confirmed) {
          latest.current.confirmed = turn;
          setConfirmed({ value: answer === undefined ? value : answer, replaces: latest.current.loaded });
        }
        if (turn === latest.current.sent) setNewest({});
      },
      (thrown) => {
        if (turn !== latest.current.sent) return;
        setNewest({ error: toError(thrown) });
        tellLate(toError(thrown));
      },
    );
  };

  const { value } = newest.pending ?? confirmed ?? { value: loaded };
  return { value, set, saving: newest.pending !== undefined, error: newest.error };
}
