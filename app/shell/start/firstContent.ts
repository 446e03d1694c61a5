import { useEffect, useEffectEvent, useLayoutEffect } from 'react';
import { codeRetryMs, type LazyPart, noteMissingPart } from '~/lib/async/lazyPart';
import { createStore, useStore } from '~/lib/store';
import { covered, longestCoverOfSavedMs, useLayoutPending } from './bootCover';

/** A slow or unreachable server must not keep notices and the corner keys away for longer. */
const maxWaitMs = 3_000;
const idleTimeoutMs = 2_000;

const screensLoading = createStore(0);
const contentShown = createStore(false);

/** For a screen that is still fetching its content: code that it does not need is not downloaded meanwhile. */
export function useContentLoading(loading: boolean): void {
  useLayoutEffect(() => {
    if (!loading) return;
    screensLoading.set((count) => count + 1);
    return () => screensLoading.set((count) => count - 1);
  }, [loading]);
}

/** For a screen with content of its own: what it lacks, and whether it shows what was saved meanwhile. */
export function useContentPending({ missing, outdated }: { missing: boolean; outdated: boolean }): void {
  useContentLoading(missing);
  useLayoutPending(missing);
  useLayoutPending(outdated, longestCoverOfSavedMs);
}

/** For the root: whether the user has seen the first screen's content. Once true, it stays true. */
export function useFirstContentShown(hasScreen: boolean): boolean {
  useEffect(() => {
    if (!hasScreen) return;
    // Whatever waits for this would hold up the frame that shows the content.
    const afterPaint = () => requestAnimationFrame(() => setTimeout(() => contentShown.set(true)));
    const check = () => screensLoading.get() === 0 && !covered.get() && afterPaint();
    const timer = setTimeout(() => contentShown.set(true), maxWaitMs);
    const unsubscribe = [screensLoading.subscribe(check), covered.subscribe(check)];
    check();
    return () => {
      clearTimeout(timer);
      for (const stop of unsubscribe) stop();
    };
  }, [hasScreen]);
  return useStore(contentShown);
}

/** Whether the first screen has shown its content, for work that can wait until then. */
export const useContentShown = () => useStore(contentShown);

function whenIdle(work: () => void): () => void {
  if (!globalThis.requestIdleCallback) {
    const timer = setTimeout(work, idleTimeoutMs);
    return () => clearTimeout(timer);
  }
  const request = requestIdleCallback(work, { timeout: idleTimeoutMs });
  return () => cancelIdleCallback(request);
}

/** Downloads code ahead of its use, once the first content shows and the browser is idle. Pass a stable function. */
export function useIdlePreload(load?: () => Promise<unknown>): void {
  const shown = useContentShown();
  // A failed download is tried again when the code is needed.
  useEffect(() => (shown && load ? whenIdle(() => load().catch(() => {})) : undefined), [shown, load]);
}

/**
 * For a part that a screen needs, but that its content need not wait for: loads it once the browser is idle, or at once
 * when `needed`. Returns whether it is here.
 */
export function usePartLater(
  part: Pick<LazyPart<object>, 'load' | 'isLoaded'>,
  needed: boolean,
  onFailed?: () => void,
) {
  const fail = useEffectEvent(() => onFailed?.());
  const { load, isLoaded } = part;
  useIdlePreload(load);
  useEffect(() => {
    if (!needed) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let found: (() => void) | undefined;
    const tryLoading = (): Promise<unknown> =>
      load().then(
        () => found?.(),
        () => {
          found ??= noteMissingPart();
          fail();
          timer = setTimeout(tryLoading, codeRetryMs);
        },
      );
    void tryLoading();
    return () => {
      clearTimeout(timer);
      found?.();
    };
  }, [load, needed]);
  return useStore(isLoaded);
}
