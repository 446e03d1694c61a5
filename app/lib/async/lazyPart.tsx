import { type ComponentType, createElement, lazy, Suspense, useState } from 'react';
import { createStore } from '~/lib/store';
import { loadCode } from './loadCode';

function WhenLoaded<Props extends object>({ code, props }: { code: () => ComponentType<Props>; props: Props }) {
  // Once loaded it renders at once: `lazy` would show nothing for another 300 ms.
  const [Part] = useState(code);
  return (
    <Suspense>
      <Part {...props} />
    </Suspense>
  );
}

/**
 * A component whose code loads when it first renders, with nothing in its place meanwhile. `load` fetches the code
 * earlier, `isLoaded` tells whether it is here, and a screen that has the component anyway hands it over with `provide`.
 */
export function lazyPart<Props extends object>(bring: () => Promise<ComponentType<Props>>) {
  const isLoaded = createStore(false);
  let here: ComponentType<Props> | undefined;
  const provide = (part: ComponentType<Props>) => {
    here = part;
    isLoaded.set(true);
  };
  const load = async () => {
    if (!here) provide(await bring());
  };
  const awaited = lazy(() => loadCode(async () => ({ default: await bring() })));
  const code = () => here ?? awaited;
  return Object.assign((props: Props) => createElement(WhenLoaded<Props>, { code, props }), {
    load,
    isLoaded,
    provide,
  });
}

export type LazyPart<Props extends object> = ReturnType<typeof lazyPart<Props>>;
