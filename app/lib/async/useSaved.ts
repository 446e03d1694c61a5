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

/** What is shown of a setting's value for one key. */
interface Shown<T> {
  pending?: { value: T };
  error?: Error;
  /** It stands in for `loaded` only until that changes. */
  confirmed?: { value: T; replaces: T };
}

interface SavedOptions<T> {
  /** Of what the setting is, such as a server. What is saved for one never shows as the value of another. */
  key?: string | number;
  onFailure?: (error: Error, value: T) => void;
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
  { key = '', onFailure }: SavedOptions<NoInfer<T>> = {},
): Saved<T> {
  const [all, setAll] = useState<ReadonlyMap<string | number, Shown<T>>>(new Map());
  const shown = all.get(key) ?? {};
  const show = (change: Shown<T>) => setAll((before) => new Map(before).set(key, { ...before.get(key), ...change }));
  const begin = useLateFailure();
  if (shown.confirmed && !Object.is(shown.confirmed.replaces, loaded)) show({ confirmed: undefined });

  const turns = useRef(new Map<string | number, { loaded: T; sent: number; confirmed: number }>());
  const latestOf = () => turns.current.get(key) ?? { loaded, sent: 0, confirmed: 0 };
  useEffect(() => {
    turns.current.set(key, { ...(turns.current.get(key) ?? { sent: 0, confirmed: 0 }), loaded });
  }, [key, loaded]);
  const note = (change: { sent: number } | { confirmed: number }) =>
    turns.current.set(key, { ...latestOf(), ...change });

  const set = (value: T) => {
    const turn = latestOf().sent + 1;
    note({ sent: turn });
    show({ pending: { value }, error: undefined });
    const tellLate = begin();
    const before = shown.confirmed ? shown.confirmed.value : loaded;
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
        if (turn > latestOf().confirmed) {
          note({ confirmed: turn });
          show({ confirmed: { value: answer === undefined ? value : answer, replaces: latestOf().loaded } });
        }
        if (turn === latestOf().sent) show({ pending: undefined });
      },
      (thrown) => {
        if (turn !== latestOf().sent) return;
        const error = toError(thrown);
        show({ pending: undefined, error });
        tellLate(error);
        onFailure?.(error, value);
      },
    );
  };

  const { value } = shown.pending ?? shown.confirmed ?? { value: loaded };
  return { value, set, saving: shown.pending !== undefined, error: shown.error };
}
