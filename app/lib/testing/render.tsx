import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach } from 'vitest';

let roots: Root[] = [];

/** Renders for a browser test, and unmounts when the test ends. Returns a re-render function. */
export async function render(node: ReactNode) {
  const host = document.body.appendChild(document.createElement('div'));
  const root = createRoot(host);
  roots.push(root);
  const draw = (next: ReactNode) =>
    new Promise<void>((drawn) => {
      // This also waits for the effects to run.
      flushSync(() => root.render(next));
      requestAnimationFrame(() => setTimeout(drawn));
    });
  await draw(node);
  return draw;
}

afterEach(() => {
  for (const root of roots) root.unmount();
  roots = [];
  document.body.replaceChildren();
});
