import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Page } from 'playwright';

const axePath = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

/** Keys whose label says what they do, while their text shows a value: a title, initials, the chosen place. */
const labelledByAction =
  '.video-link-play, .thread-face, .where-chip, .speech-title, .row-play, .media-row-art, [data-testid$="-play"]';

/** The serious and critical violations that axe finds on the page. */
export async function violations(page: Page): Promise<string[]> {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(readFileSync(axePath, 'utf8'));
  const found = await page.evaluate(async (excepted) => {
    const { axe } = window as unknown as { axe: typeof import('axe-core') };
    const { violations } = await axe.run({ resultTypes: ['violations'], iframes: false, elementRef: true });
    return violations.flatMap(({ id, impact, nodes }) =>
      nodes
        .filter(({ element }) => id !== 'label-content-name-mismatch' || !element?.matches(excepted))
        .slice(0, 3)
        .map(({ html }) => ({ id, impact, at: html })),
    );
  }, labelledByAction);
  return found.filter(({ impact }) => /serious|critical/.test(impact ?? '')).map((one) => JSON.stringify(one));
}
