import { useEffect, useEffectEvent } from 'react';
import { codeRetryMs } from '~/lib/async/lazyModule';
import { createStore, type Store, useStore } from '~/lib/store';
import { useIdlePreload } from '~/shell/start/firstContent';

interface LateModule<Code> {
  loaded: Store<Code | null>;
  load(): Promise<void>;
}

/** Code that every conversation uses, but that its messages need not wait for. */
export function lateModule<Code extends object>(bring: () => Promise<Code>): LateModule<Code> {
  const loaded = createStore<Code | null>(null);
  return { loaded, load: async () => loaded.set(await bring()) };
}

/** Loads the code once the messages show and the browser is idle, or at once when `needed`. Null until then. */
export function useLateModule<Code>({ loaded, load }: LateModule<Code>, needed: boolean, onFailed?: () => void) {
  const fail = useEffectEvent(() => onFailed?.());
  useIdlePreload(load);
  useEffect(() => {
    if (!needed) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const tryLoading = () =>
      load().catch(() => {
        fail();
        timer = setTimeout(tryLoading, codeRetryMs);
      });
    void tryLoading();
    return () => clearTimeout(timer);
  }, [load, needed]);
  return useStore(loaded);
}
