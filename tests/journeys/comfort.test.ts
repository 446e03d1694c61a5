import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { expect, test } from 'vitest';
import { longTalk, permission, sampleThread } from '../server/samples';
import { go, openApp, openPaired, type Page, startServer, threadPath } from './traveller';

const axeSource = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/** What axe holds for serious on the page as it stands. */
async function faults(page: Page): Promise<string[]> {
  await page.evaluate(axeSource);
  const found = await page.evaluate(async () => {
    const { axe } = window as unknown as typeof import('axe-core') & { axe: typeof import('axe-core') };
    return (await axe.run()).violations.map(({ id, impact, nodes }) => ({ id, impact, at: nodes[0]?.html }));
  });
  return found.filter(({ impact }) => /serious|critical/.test(impact ?? '')).map((fault) => JSON.stringify(fault));
}

test('text size, language and scheme hold from the first paint', async () => {
  const page = await openApp('/', { colorScheme: 'light' });
  await page.evaluate(() => {
    localStorage.setItem('mivora.chat.textSize2', 'huge');
    localStorage.setItem('mivora.chat.language', 'de');
  });
  // The app itself never comes: what shows is the page as it is first drawn.
  await page.route('**/*.js', () => {});
  await page.reload({ waitUntil: 'commit' });
  await page.waitForFunction(() => performance.getEntriesByName('first-contentful-paint').length > 0);
  const first = await page.evaluate(() => {
    const { lang } = document.documentElement;
    const style = getComputedStyle(document.documentElement);
    return { lang, size: style.fontSize, background: style.backgroundColor };
  });
  expect(first).toEqual({ lang: 'de', size: '23px', background: 'rgb(246, 248, 245)' });
});

test('the road can be walked with the keyboard alone', async () => {
  const thread = sampleThread('Tides', longTalk(4));
  const server = await startServer([thread]);
  const page = await openPaired(server);
  const reach = async (name: string) => {
    for (let steps = 0; steps < 40; steps += 1) {
      await page.keyboard.press('Tab');
      const label = await page.evaluate(() => {
        const at = document.activeElement;
        return at?.getAttribute('aria-label') ?? at?.textContent ?? '';
      });
      if (label.includes(name)) return;
    }
    throw new Error(`Tab does not reach “${name}”.`);
  };

  await page.getByText('Tides').waitFor();
  await reach('Tides');
  await page.keyboard.press('Enter');
  await page.getByText('Message 4').waitFor();
  thread.ask(permission);
  await page.locator('.ask-dock').getByRole('button', { name: 'No' }).waitFor();
  await reach('No');
  await page.keyboard.press('Enter');
  await expect.poll(() => server.seen('/session/answer').length).toBe(1);
  await reach('Say something back');
  await page.keyboard.type('Good');
  await page.keyboard.press('Control+Enter');
  await page.getByText('You said: Good').waitFor();
});

test.each(['light', 'dark'] as const)('axe finds nothing serious in the %s scheme', async (colorScheme) => {
  const thread = sampleThread('Tides', longTalk(6));
  thread.ask(permission);
  const server = await startServer([thread]);
  // What is still fading in would count as too faint.
  const options = { colorScheme, reducedMotion: 'reduce' } as const;
  const fresh = await openApp('/', options);
  await fresh.locator('.welcome').waitFor();
  expect(await faults(fresh)).toEqual([]);
  await go(fresh, '/pairing');
  await fresh.getByRole('button', { name: 'Pair', exact: true }).waitFor();
  expect(await faults(fresh)).toEqual([]);

  const page = await openPaired(server, '/threads', options);
  await page.getByText('Tides').waitFor();
  expect(await faults(page)).toEqual([]);
  await go(page, threadPath(thread));
  await page.locator('.ask-dock').getByRole('button', { name: 'No' }).waitFor();
  expect(await faults(page)).toEqual([]);
});
