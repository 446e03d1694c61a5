import type { ReactNode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { afterEach } from 'vitest';

let roots: Root[] = [];

/** Draws something for a browser test; it goes when the test ends. Answers how to draw it anew. */
export async function render(node: ReactNode) {
  const host = document.body.appendChild(document.createElement('div'));
  const root = createRoot(host);
  roots.push(root);
  const draw = (next: ReactNode) =>
    new Promise<void>((drawn) => {
      // Also the effects have run then.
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
