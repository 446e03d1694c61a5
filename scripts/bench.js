// Measures what the app promises of its speed. A line per figure: name, value, unit, baseline, ratio.
import { rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { gzipSync } from 'node:zlib';
import { chromium } from 'playwright';
import { build, preview } from 'vite';
import { findChromium } from './chromium.js';

const wanted = process.argv.slice(2);
const outDir = resolve('node_modules/.bench');
const measured = { configFile: 'vite.config.ts', root: 'tests/bench', logLevel: 'warn' };

const print = ({ name, value, unit, baseline }) => {
  const columns = [name.padEnd(18), value.toFixed(3), unit, baseline.toFixed(3), (value / baseline).toFixed(2)];
  console.log(columns.join('\t'));
};

async function serve(options) {
  const site = await preview({ preview: { port: 0, strictPort: false }, logLevel: 'warn', ...options });
  return { site, address: `http://localhost:${site.httpServer.address().port}` };
}

/** What is loaded before the welcome screen paints, compressed: the dictionaries and the fonts apart. */
async function firstBytes(browser) {
  await build({ logLevel: 'warn' });
  const { site, address } = await serve({});
  const page = await browser.newPage();
  const sizes = new Map();
  page.on('response', (answer) => {
    // What is still on its way when the page closes came after the paint.
    const size = answer.body().then(
      (body) => gzipSync(body).length,
      () => 0,
    );
    sizes.set(answer.url(), size);
  });
  await page.addInitScript(() => {
    const watch = new MutationObserver(() => {
      if (!document.querySelector('.welcome')) return;
      watch.disconnect();
      requestAnimationFrame(() => {
        const loaded = performance.getEntriesByType('resource').filter((file) => file.responseEnd > 0);
        window.loadedFirst = [location.href, ...loaded.map((file) => file.name)];
      });
    });
    watch.observe(document, { childList: true, subtree: true });
  });
  await page.goto(address);
  const loaded = await page.waitForFunction(() => window.loadedFirst).then((urls) => urls.jsonValue());
  const counted = loaded.filter((url) => !/\.(woff2?|png|svg)$|dictionary/.test(url));
  const bytes = await Promise.all(counted.map((url) => sizes.get(url) ?? 0));
  await page.close();
  await site.close();
  return { name: 'first.bytes', value: bytes.reduce((sum, size) => sum + size, 0) / 1000, unit: 'kB', baseline: 150 };
}

const browser = await chromium.launch({ executablePath: findChromium() });
try {
  const isWanted = (name) => !wanted.length || wanted.includes(name);
  if (isWanted('firstBytes')) print(await firstBytes(browser));

  await build({ ...measured, build: { outDir, emptyOutDir: true } });
  const { site, address } = await serve({ ...measured, build: { outDir } });
  const page = await browser.newPage({ viewport: { width: 780, height: 844 } });
  page.on('pageerror', (error) => console.error(error));
  await page.goto(address);
  for (const name of await page.evaluate(() => Object.keys(window.bench))) {
    if (isWanted(name)) for (const figure of await page.evaluate((one) => window.bench[one](), name)) print(figure);
  }
  await site.close();
} finally {
  await browser.close();
  rmSync(outDir, { recursive: true, force: true });
}
