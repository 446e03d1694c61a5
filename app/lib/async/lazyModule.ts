import { type ComponentType, lazy } from 'react';

/**
 * A component whose code comes when it is first drawn, or before that by `load`. What `component` answers is drawn at
 * once when the code is there: React's own `lazy` waits for it all the same, and shows what it has waited for 300 ms
 * later.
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
