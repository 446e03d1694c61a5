import { type ComponentType, lazy } from 'react';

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
  const awaited = lazy(load);
  return { load, component: (): ComponentType<Props> => here ?? awaited };
}
