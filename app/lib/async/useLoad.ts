import { useEffect, useEffectEvent, useState } from 'react';
import { toError } from './toError';
import { whenWorthRetry } from './worthRetry';

type KeyPart = string | number | boolean | null | undefined;

interface LoadOptions<T> {
  /** Waits until the key has stayed the same for this long, as for a search box. A reload does not wait. */
  debounceMs?: number;
  /**
   * Keeps the previous key's data on screen until the new key's has arrived. For a search, choose "briefly": hits for
   * other words also go when that takes long or fails, or when the new key is null.
   */
  keepPrevious?: boolean | 'briefly';
  /** Why the data is incomplete, if it is. It is loaded again when that may help, as it is after a failure. */
  lacks?: (data: T) => Error | undefined;
}

export interface Load<T> {
  /** Undefined until the first answer. It stays during a reload, and when a reload fails. */
  data: T | undefined;
  /** Why the last request failed. It stays during a reload, and with it the key that asked for that. */
  error: Error | undefined;
  loading: boolean;
  reload: () => void;
  /** Replaces the data, such as with the answer to a change. A request in flight is dropped: it would be older. */
  setData: (next: T | ((data: T) => T)) => void;
}

interface State<T> {
  key: string | null;
  data?: T;
  error?: Error;
  /** The request that is wanted now; a new object starts a new one. */
  request?: LoadRequest;
}

interface LoadRequest {
  debounced: boolean;
  /** It repeats an earlier one, and shows nothing of that. */
  quiet?: boolean;
  /** Until it is answered, the data is the previous key's, kept only briefly. */
  passing?: boolean;
}

/** How long "briefly" is, from the start of the new request. */
const briefMs = 1_000;

const isUpdater = <T>(next: T | ((data: T) => T)): next is (data: T) => T => typeof next === 'function';

function stateFor<T>(key: string | null, keepPrevious: LoadOptions<T>['keepPrevious'], previous?: T): State<T> {
  const passing = keepPrevious === 'briefly';
  if (key === null) return { key, data: keepPrevious && !passing ? previous : undefined };
  return { key, data: keepPrevious ? previous : undefined, request: { debounced: true, passing } };
}

/**
 * Loads data on mount and whenever `key` changes; the key names everything that `load` depends on, and null loads
 * nothing. The previous request is aborted, and its late answer dropped.
 */
export function useLoad<T>(
  key: string | readonly KeyPart[] | null,
  load: (signal: AbortSignal) => Promise<T>,
  { debounceMs = 0, keepPrevious = false, lacks }: LoadOptions<T> = {},
): Load<T> {
  const wanted = key === null ? null : JSON.stringify(key);
  const [stored, setState] = useState(() => stateFor<T>(wanted, keepPrevious));
  const state = stored.key === wanted ? stored : stateFor(wanted, keepPrevious, stored.data);
  if (state !== stored) setState(state);

  const { request } = state;
  const send = useEffectEvent(async (signal: AbortSignal) => load(signal));
  useEffect(() => {
    if (!request) return;
    const controller = new AbortController();
    let settled = false;
    const settle = (result: { data: T } | { error: Error }) => {
      if (controller.signal.aborted) return;
      settled = true;
      setState((now) =>
        now.request === request ? { key: now.key, data: request.passing ? undefined : now.data, ...result } : now,
      );
    };
    const start = () =>
      void send(controller.signal).then(
        (data) => settle({ data }),
        (thrown) => settle({ error: toError(thrown) }),
      );
    const waitMs = request.debounced ? debounceMs : 0;
    const timer = waitMs > 0 ? setTimeout(start, waitMs) : undefined;
    if (timer === undefined) start();
    const dropData = () => setState((now) => (now.request === request ? { ...now, data: undefined } : now));
    const dropTimer = request.passing ? setTimeout(dropData, waitMs + briefMs) : undefined;
    return () => {
      clearTimeout(timer);
      clearTimeout(dropTimer);
      if (!settled) controller.abort();
    };
  }, [request, debounceMs]);

  const failure = state.error ?? (state.data && lacks?.(state.data));
  useEffect(() => {
    if (!failure || request) return;
    return whenWorthRetry(failure, () =>
      setState((now) => (now.request ? now : { ...now, request: { debounced: false, quiet: true } })),
    );
  }, [failure, request]);

  return {
    data: state.data,
    error: state.error,
    loading: request !== undefined && !request.quiet,
    reload: () =>
      setState((now) =>
        now.key === null ? now : { ...now, request: { debounced: false, passing: now.request?.passing } },
      ),
    setData: (next) =>
      setState((now) => {
        // An action that began under another key must not write into this one's data.
        if (now.key !== wanted) return now;
        if (!isUpdater(next)) return { key: now.key, data: next };
        return now.data === undefined ? now : { key: now.key, data: next(now.data) };
      }),
  };
}
