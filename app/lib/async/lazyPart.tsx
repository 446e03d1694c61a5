import { type ComponentType, createElement, useLayoutEffect } from 'react';
import { createStore, derivedStore, type ReadableStore, useStore } from '~/lib/store';
import { sleep } from '~/lib/time';

export const codeRetryMs = 5_000;
const tries = 6;

/** Loads code, and tries again for a while. Without a network it goes on trying. */
export async function loadCode<Code>(bring: () => Promise<Code>): Promise<Code> {
  for (let failed = 0; ; ) {
    try {
      return await bring();
    } catch (error) {
      if (navigator.onLine) failed += 1;
      if (failed === tries) throw error;
    }
    await sleep(codeRetryMs);
  }
}

/** How many parts of the page are missing because their code can't be loaded. `CodeFailureToast` says so. */
export const missingParts = createStore(0);

/** Call it when code fails that the user waits for, and the returned function once that is over. */
export function noteMissingPart(): () => void {
  missingParts.set((count) => count + 1);
  let isOver = false;
  return () => {
    if (!isOver) missingParts.set((count) => count - 1);
    isOver = true;
  };
}

/** Loads code that belongs on screen. It never gives up: an error would replace the whole page with the error page. */
export async function loadShownCode<Code>(bring: () => Promise<Code>): Promise<Code> {
  for (let found: (() => void) | undefined; ; ) {
    try {
      const code = await bring();
      found?.();
      return code;
    } catch {
      found ??= noteMissingPart();
    }
    await sleep(codeRetryMs);
  }
}

let loadTexts = async (): Promise<unknown> => undefined;

/** Sets how the texts are loaded that later code says. */
export const setTextsOfLateCode = (load: typeof loadTexts) => {
  loadTexts = load;
};

/** Loads code with all that it says. */
export async function loadWithTexts<Code>(bring: () => Promise<Code>): Promise<Code> {
  const [code] = await Promise.all([bring(), loadTexts()]);
  return code;
}

/** Starts something whose code is not part of the first load. Returns a function that stops it, loaded or not. */
export function startLazily(load: () => Promise<() => () => void>): () => void {
  let stopped = false;
  let stop: (() => void) | undefined;
  const attempt = (): Promise<unknown> =>
    load().then(
      (start) => {
        if (!stopped) stop = start();
      },
      () => sleep(codeRetryMs).then(() => stopped || attempt()),
    );
  void attempt();
  return () => {
    stopped = true;
    stop?.();
  };
}

interface WhenLoadedProps<Props> {
  code: ReadableStore<{ Part: ComponentType<Props> } | undefined>;
  load: () => Promise<unknown>;
  props: Props;
}

function WhenLoaded<Props extends object>({ code, load, props }: WhenLoadedProps<Props>) {
  const loaded = useStore(code);
  useLayoutEffect(() => {
    if (!code.get()) void load();
  }, [code, load]);
  return loaded && <loaded.Part {...props} />;
}

/**
 * A component whose code loads when it first renders, with nothing in its place meanwhile. `load` fetches the code
 * earlier, `isLoaded` tells whether it is here, and a screen that has the component anyway hands it over with `provide`.
 * React's own `lazy` would show a part up to 300 ms after its code has come.
 */
export function lazyPart<Props extends object>(bring: () => Promise<ComponentType<Props>>) {
  const code = createStore<{ Part: ComponentType<Props> } | undefined>(undefined);
  const provide = (Part: ComponentType<Props>) => code.set({ Part });
  const load = async () => {
    if (!code.get()) provide(await loadWithTexts(bring));
  };
  let shown: Promise<unknown> | undefined;
  const loadShown = () => {
    shown ??= loadShownCode(load);
    return shown;
  };
  return Object.assign((props: Props) => createElement(WhenLoaded<Props>, { code, load: loadShown, props }), {
    load,
    isLoaded: derivedStore([code], () => code.get() !== undefined),
    provide,
  });
}

export type LazyPart<Props extends object> = ReturnType<typeof lazyPart<Props>>;
