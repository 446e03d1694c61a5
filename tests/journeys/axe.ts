import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { Page } from 'playwright';

const axePath = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

/**
 * Keys whose label axe does not accept. Two have the visible words, but with others between them: “Play again” in “Play
 * {title} again in the music player”, and “Resume 1:05” in “Resume this reply at 1:05”. Others show only a person’s initials.
 */
const labelledWell =
  '[data-testid="recent-music-play"], [data-testid="music-log-play"], .msg-key.resume, :has(> .contact-avatar > .initials)';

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
  }, labelledWell);
  return found.filter(({ impact }) => /serious|critical/.test(impact ?? '')).map((one) => JSON.stringify(one));
}
