import { type ComponentType, createElement, Suspense, useState } from 'react';
import { lazyModule } from './lazyModule';

function WhenLoaded<Props extends object>({ code, props }: { code: () => ComponentType<Props>; props: Props }) {
  const [Part] = useState(code);
  return (
    <Suspense>
      <Part {...props} />
    </Suspense>
  );
}

export type LazyPart<Props extends object> = ReturnType<typeof lazyPart<Props>>;

/** A component whose code loads on first use, with nothing in its place meanwhile; `load` fetches it earlier. */
export function lazyPart<Props extends object>(bring: () => Promise<ComponentType<Props>>) {
  const { component: code, load, provide } = lazyModule(bring);
  return Object.assign((props: Props) => createElement(WhenLoaded<Props>, { code, props }), { load, provide });
}
