import { useEffect, useState } from 'react';
import { isRecord, sameJson } from '~/lib/data/records';
import { createStore, isUpdate, useStore } from '~/lib/store';
import { type ChangeReport, useLateFailure } from './lateFailure';
import { toError } from './toError';

export interface Saved<T> {
  /** What to show: what the server last confirmed, with the changes that are being saved. */
  value: T;
  /** Shows a change at once and saves it. */
  set: (next: T | ((now: T) => T), how?: SetOptions<T>) => void;
  saving: boolean;
  /** Why a change was rolled back. */
  error: Error | undefined;
}

interface SetOptions<T> {
  /** Saves this change, in place of the setting's own `save`. */
  send?: () => Promise<T> | Promise<void>;
  /** What it changes. By default, the fields in which the new value differs. */
  field?: string;
}

interface Change<T> {
  /** One that waits gives way to another of the same field. */
  field?: string;
  apply: (now: T) => T;
  send: () => Promise<T> | Promise<void>;
  report: ChangeReport;
}

/** What is known of a setting's value for one key. */
interface Kept<T> {
  /** In the order in which they are sent. The first one is on its way. */
  changes: Change<T>[];
  refused?: { error: Error; field?: string };
  /** It stands in for `loaded` only until that changes. */
  confirmed?: { value: T; replaces: T };
}

interface SavedOptions {
  /** Of what the setting is, such as a server. What is saved for one never shows as the value of another. */
  key?: string | number;
  /** Tells the setting from all others of the app. A page that opens while it is being saved then shows the change, too. */
  name?: string;
  /** Called when a change begins. What it returns is told how that went. */
  begin?: () => ChangeReport;
}

/** A new value as a change of only those fields in which it differs, so that it takes back no other change. */
function asChange<T>(before: T, value: T): Pick<Change<T>, 'field' | 'apply'> {
  if (!isRecord(before) || !isRecord(value) || Array.isArray(value)) return { field: '', apply: () => value };
  const names = Object.keys({ ...before, ...value }).filter((name) => !sameJson(before[name], value[name]));
  const changed = Object.fromEntries(names.map((name) => [name, value[name]]));
  return { field: names.join(), apply: (now) => (isRecord(now) ? { ...now, ...changed } : value) };
}

const nothingKept: { changes: [] } = { changes: [] };

const emptyState = <T>() => ({
  all: createStore<ReadonlyMap<string | number, Kept<T>>>(new Map()),
  /** What was loaded last, by key. */
  latest: new Map<string | number, T>(),
});

/** The settings that are being saved, by name. */
const underWay = new Map<string, unknown>();

/**
 * A setting that shows a change at once and rolls it back when saving fails. Changes leave one after the other; a newer one
 * takes the place of one that waits, if both change the same. `loaded` is the value as read from the server. `save` may
 * resolve to the value that the server really stored. After a failure, `readAgain` may resolve to what the server holds:
 * only the answer may have been lost. Who has left by then is told wherever they are.
 */
export function useSaved<T>(
  loaded: T,
  save: (value: T) => Promise<NoInfer<T>> | Promise<void>,
  readAgain?: (error: Error) => Promise<NoInfer<T> | undefined>,
  { key = '', name = '', begin }: SavedOptions = {},
): Saved<T> {
  const [state] = useState(() => (underWay.get(name) as ReturnType<typeof emptyState<T>>) ?? emptyState<T>());
  const { all, latest } = state;
  const read = (): Kept<T> => all.get().get(key) ?? nothingKept;
  const keep = (change: Partial<Kept<T>>) => all.set((now) => new Map(now).set(key, { ...read(), ...change }));
  const beginHere = useLateFailure();

  // biome-ignore lint/correctness/useExhaustiveDependencies: only what was loaded ends what stands in for it
  useEffect(() => {
    latest.set(key, loaded);
    const { confirmed } = read();
    if (confirmed && !Object.is(confirmed.replaces, loaded)) keep({ confirmed: undefined });
  }, [key, loaded]);
  const baseOf = ({ confirmed }: Kept<T>, now: T) =>
    confirmed && Object.is(confirmed.replaces, now) ? confirmed.value : now;
  const lastLoaded = () => (latest.has(key) ? (latest.get(key) as T) : loaded);

  const send = async ({ send: request, apply }: Change<T>): Promise<T> => {
    const before = baseOf(read(), lastLoaded());
    try {
      const answer = (await request()) as T | undefined;
      return answer === undefined ? apply(baseOf(read(), lastLoaded())) : answer;
    } catch (error) {
      const held = await readAgain?.(toError(error)).catch(() => undefined);
      if (held === undefined || sameJson(held, before)) throw error;
      return held;
    }
  };
  const sendAll = async () => {
    if (name) underWay.set(name, state);
    for (let [change] = read().changes; change; [change] = read().changes) {
      const sent = change;
      const rest = () => read().changes.filter((one) => one !== sent);
      try {
        const value = await send(sent);
        sent.report.worked();
        const { refused } = read();
        // What was refused has been changed once more since.
        const isOver = refused?.field === sent.field;
        keep({
          changes: rest(),
          confirmed: { value, replaces: lastLoaded() },
          refused: isOver ? undefined : refused,
        });
      } catch (thrown) {
        const error = toError(thrown);
        keep({ changes: rest(), refused: { error, field: sent.field } });
        sent.report.failed(error);
      }
    }
    underWay.delete(name);
  };

  const kept: Kept<T> = useStore(all, (now) => now.get(key)) ?? nothingKept;
  const withChanges = (now: Kept<T>, base: T) =>
    now.changes.reduce((value, { apply }) => apply(value), baseOf(now, base));
  return {
    value: withChanges(kept, loaded),
    set(next, how = {}) {
      const before = read();
      const shown = withChanges(before, lastLoaded());
      const value = isUpdate(next) ? next(shown) : next;
      const change: Change<T> = {
        ...(isUpdate(next) ? { apply: next } : asChange(shown, value)),
        send: () => save(value),
        report: (begin ?? beginHere)(),
        ...how,
      };
      const [first, ...waiting] = before.changes;
      const others = waiting.filter(({ field }) => field === undefined || field !== change.field);
      keep({ changes: [...(first ? [first] : []), ...others, change], refused: undefined });
      if (!first) void sendAll();
    },
    saving: kept.changes.length > 0,
    error: kept.refused?.error,
  };
}
