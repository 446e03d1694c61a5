import { useEffect, useEffectEvent, useRef } from 'react';
import { unlessRefused } from '~/core/model/apiError';
import { useTranslate } from '~/i18n/runtime';
import { beginChange } from '~/lib/async/lateFailure';
import { type Load, useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { sameJson } from '~/lib/data/records';
import { isUpdate } from '~/lib/store';

/** A value, or what a change makes of it. */
type Shown<T> = T | ((now: T) => T);

export interface Setting<T> {
  /** Undefined until it has loaded, and when loading failed. */
  value: T | undefined;
  /**
   * Shows `shown` at once, then what `send` answers; a failure rolls back. Of several changes that wait, only the last one
   * of each `field` is sent. By default that is what differs in `shown`.
   */
  change: (shown: Shown<T>, send: () => Promise<T>, field?: string) => void;
  /** Takes a value that came from elsewhere. */
  replace: (value: T) => void;
  saving: boolean;
  /** How the value was read. */
  load: Pick<Load<unknown>, 'data' | 'error' | 'loading' | 'reload'>;
  /** Why the newest change was rolled back. */
  error: string | undefined;
}

/**
 * A setting that is read once for each `key`, and that several different calls may change. `read` answers null if there is
 * none. What is being saved for one key never shows as the value of another. With a `name`, it also shows on a page that is
 * opened meanwhile.
 */
export function useSetting<T>(
  read: (signal?: AbortSignal) => Promise<T | null | undefined>,
  key: string | number = 0,
  name?: string,
): Setting<T> {
  const t = useTranslate();
  const readValue = async (signal?: AbortSignal): Promise<{ value?: T }> => ({
    value: (await read(signal)) ?? undefined,
  });
  const load = useLoad([key], readValue);
  const shownKey = useRef<string | number>(undefined);
  useEffect(() => {
    shownKey.current = key;
    return () => {
      shownKey.current = undefined;
    };
  }, [key]);
  const saved = useSaved<T | undefined>(
    load.data?.value,
    async (value) => value,
    unlessRefused(async () => {
      try {
        return (await readValue()).value;
      } catch (error) {
        // The page then says that it doesn't know, with Retry.
        load.reload();
        throw error;
      }
    }),
    {
      key,
      name,
      // The page stays while another of its groups shows, without the row that tells of a failure.
      begin() {
        const { pathname } = location;
        return beginChange(() => location.pathname === pathname && shownKey.current === key);
      },
    },
  );
  return {
    load,
    value: saved.value,
    change(shown, send, field) {
      const next = isUpdate(shown) ? (now?: T) => now && shown(now) : shown;
      saved.set(next, { send, ...(field && { field }) });
    },
    replace: (value) => load.setData({ value }),
    saving: saved.saving,
    error: saved.error && (saved.error.message || t('common.couldNotSave')),
  };
}

export interface PhoneSetting<T> {
  /** Undefined in a browser, and until the phone has answered. */
  value: T | undefined;
  /**
   * Shows `shown` at once, then the status that `send` answers. That rejects if the phone refused, and answers null if
   * there is no more to say of it.
   */
  change: (shown: Shown<T>, send: () => Promise<T | null>, field?: string) => void;
  load: Setting<T>['load'];
  /** Why the phone refused the newest change. */
  error: string | undefined;
}

/** After a failed call, the phone is asked what really holds: it may have made the change all the same. */
async function statusAfter<T>(
  send: () => Promise<T | null>,
  read: () => Promise<T | null>,
  before: T | null,
): Promise<T> {
  let refusal: unknown;
  const status = await send().catch((error) => {
    refusal = error;
    return null;
  });
  const held = status ?? (await read());
  if (held === null || (refusal && sameJson(held, before))) throw refusal ?? new Error('The phone did not answer');
  return held;
}

/**
 * The status of one of the phone's plugins. With `onResume` it is read again whenever the app comes back to the
 * foreground, where the user may have granted a permission; `onResume` says what to show then.
 */
export function usePhoneSetting<T>(
  read: () => Promise<T | null>,
  onResume?: (fresh: T, shown: T | undefined) => T,
): PhoneSetting<T> {
  /** What the phone has said last, without the changes that wait. */
  const held = useRef<T | null>(null);
  const keep = (status: T | null) => {
    held.current = status ?? held.current;
    return status;
  };
  const readNow = async () => keep(await read());
  const { value, change, replace, load, error } = useSetting(readNow);

  const show = useEffectEvent((fresh: T | null) => {
    if (fresh && onResume) replace(onResume(fresh, value));
  });
  const resumed = useEffectEvent(() => onResume && readNow().then(show));
  useEffect(() => {
    const listener = () => void resumed();
    document.addEventListener('resume', listener);
    return () => document.removeEventListener('resume', listener);
  }, []);

  return {
    value,
    load,
    error,
    change: (shown, send, field) =>
      change(shown, () => statusAfter(async () => keep(await send()), readNow, held.current), field),
  };
}
