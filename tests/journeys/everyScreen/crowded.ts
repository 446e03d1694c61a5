import { fileURLToPath } from 'node:url';
import { build, type Rolldown } from 'vite';
import { de, en } from '../../texts';
import type { Check } from './faults';
import type * as geometry from './geometry/inPage';

let bundled: Promise<string> | undefined;

/** The code of `geometry/` as one script, which leaves its functions in `window.geometry`. */
async function bundleGeometry(): Promise<string> {
  const entry = fileURLToPath(new URL('./geometry/inPage.ts', import.meta.url));
  const lib = { entry, name: 'window.geometry', formats: ['iife' as const] };
  const built = await build({
    configFile: false,
    logLevel: 'warn',
    publicDir: false,
    resolve: { tsconfigPaths: true },
    build: { write: false, lib },
  });
  const [{ output }] = built as [Rolldown.RolldownOutput];
  return output[0].code;
}

const ownWords = new Set(
  [en, de].flatMap(Object.values<unknown>).flatMap((text) => JSON.stringify(text).match(/\p{L}+/gu)),
);

/** Keys and texts that lie on each other, are cut off or too small, and threads without room: what a finger or an eye can't get at. */
export const crowded: Check = async (page) => {
  bundled ??= bundleGeometry();
  if (!(await page.evaluate(() => 'geometry' in window))) await page.evaluate(await bundled);
  const { faults, broken } = await page.evaluate(() =>
    (window as unknown as { geometry: typeof geometry }).geometry.findFaults(),
  );
  // What users write may break anywhere.
  const brokenWords = broken.filter((word) => ownWords.has(word)).map((word) => `“${word}” is broken in two`);
  return [...faults, ...brokenWords];
};
