import { unlessRefused } from '~/core/net/apiError';
import { useTranslate } from '~/i18n/runtime';
import { type Load, useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';

export interface Setting<T> {
  /** Undefined until it has loaded, and when loading failed. */
  value: T | undefined;
  /** Shows `shown` at once, then what `send` answers; a failure rolls back. The newest change wins. */
  change: (shown: T, send: () => Promise<T>) => void;
  /** Takes a value that came from elsewhere. */
  replace: (value: T) => void;
  saving: boolean;
  /** How the value was read. */
  load: Pick<Load<unknown>, 'data' | 'error' | 'loading' | 'reload'>;
  /** Why the newest change was rolled back. */
  error: string | undefined;
}

/** A value, with the call that saves it while it is a change. */
interface Entry<T> {
  value?: T;
  send?: () => Promise<T>;
}

const notLoaded = {};

/** A setting that is read once, and that several different calls may change. `read` answers null if there is none. */
export function useSetting<T>(read: (signal?: AbortSignal) => Promise<T | null | undefined>): Setting<T> {
  const t = useTranslate();
  const readEntry = async (signal?: AbortSignal): Promise<Entry<T>> => ({ value: (await read(signal)) ?? undefined });
  const load = useLoad('setting', readEntry);
  const saved = useSaved<Entry<T>>(
    load.data ?? notLoaded,
    async ({ send }) => ({ value: await send?.() }),
    unlessRefused(() =>
      readEntry().catch((error) => {
        // The page then says that it doesn't know, with Retry.
        load.reload();
        throw error;
      }),
    ),
  );
  return {
    load,
    value: saved.value.value,
    change: (value, send) => saved.set({ value, send }),
    replace: (value) => load.setData({ value }),
    saving: saved.saving,
    error: saved.error && (saved.error.message || t('common.couldNotSave')),
  };
}
