import { type ComponentType, lazy } from 'react';
import { sleep } from '~/lib/time';

export const codeRetryMs = 5_000;
const tries = 6;

/**
 * Loads code, and tries again for a while: an error would replace a working page with the error page. Without a network
 * it goes on trying.
 */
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

/** A component whose code loads on first render. */
export const lazyCode = <Props extends object>(bring: () => Promise<{ default: ComponentType<Props> }>) =>
  lazy(() => loadCode(bring));

/**
 * A component that loads on first render, or earlier through `load`. Unlike React's `lazy`, it renders synchronously
 * once loaded, avoiding Suspense's 300 ms delay.
 */
export function lazyModule<Props extends object>(bring: () => Promise<ComponentType<Props>>) {
  let here: ComponentType<Props> | undefined;
  const load = async () => {
    here = await bring();
    return { default: here };
  };
  const awaited = lazyCode(load);
  /** For a screen that always needs the component, and has it in its own code. */
  const provide = (component: ComponentType<Props>) => {
    here = component;
  };
  return { load, provide, component: (): ComponentType<Props> => here ?? awaited };
}
