// Measures what the app promises of its speed. A line per figure: name, value, unit, baseline, ratio.
import { rmSync } from 'node:fs';
import { resolve } from 'node:path';
import { gzipSync } from 'node:zlib';
import { chromium } from 'playwright';
import { build, createServer, preview } from 'vite';
import { findChromium } from './chromium.js';

const wanted = process.argv.slice(2);
const outDir = resolve(`node_modules/.bench${process.env.MIVORA_SCRATCH ?? ''}`);
const measured = { configFile: 'vite.config.ts', root: 'tests/bench', logLevel: 'warn' };

const print = ({ name, value, unit, baseline }) => {
  const columns = [name.padEnd(18), value.toFixed(3), unit, baseline.toFixed(3), (value / baseline).toFixed(2)];
  console.log(columns.join('\t'));
};

async function serve(options) {
  const site = await preview({ preview: { port: 0, strictPort: false }, logLevel: 'warn', ...options });
  return { site, address: `http://localhost:${site.httpServer.address().port}` };
}

/** The compressed size in kB of the app's files that have loaded when `selector` paints, without dictionaries and fonts. */
async function bytesUntil(page, address, selector) {
  const sizes = new Map();
  page.on('response', (response) => {
    // A file still in flight when the page closes arrived after the paint.
    const size = response.body().then(
      (body) => gzipSync(body).length,
      () => 0,
    );
    sizes.set(response.url(), size);
  });
  await page.addInitScript((awaited) => {
    const observer = new MutationObserver(() => {
      if (!document.querySelector(awaited)) return;
      observer.disconnect();
      requestAnimationFrame(() => {
        const loaded = performance.getEntriesByType('resource').filter((file) => file.responseEnd > 0);
        window.loadedFirst = [location.href, ...loaded.map((file) => file.name)];
      });
    });
    observer.observe(document, { childList: true, subtree: true });
  }, selector);
  await page.goto(address);
  const loaded = await page.waitForFunction(() => window.loadedFirst).then((urls) => urls.jsonValue());
  const { origin } = new URL(address);
  const counted = [...new Set(loaded)].filter(
    (url) => url.startsWith(origin) && !/\.(woff2?|png|svg)$|dictionary/.test(url),
  );
  const bytes = await Promise.all(counted.map((url) => sizes.get(url) ?? 0));
  await page.close();
  return bytes.reduce((sum, size) => sum + size, 0) / 1000;
}

/** What a new user loads before the welcome screen shows. */
async function firstBytes(browser, address) {
  const value = await bytesUntil(await browser.newPage(), address, '.welcome');
  return { name: 'first.bytes', value, unit: 'kB', baseline: 150 };
}

/** What a paired device with an empty cache loads before the messages of a conversation opened by its URL show. */
async function threadBytes(browser, address) {
  const modules = await createServer({
    logLevel: 'warn',
    server: { middlewareMode: true, ws: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  });
  const { StandIn } = await modules.ssrLoadModule('/tests/server/StandIn.ts');
  const { numberedMessages, sampleThread } = await modules.ssrLoadModule('/tests/server/fixtures.ts');
  const thread = sampleThread('Tides', numberedMessages(20));
  const server = await new StandIn().add(thread).start(0);
  try {
    const pairing = await browser.newPage();
    // A device in daily use has seen the release notes.
    await pairing.addInitScript(() => localStorage.setItem('mivora.whatsNewSeen', '9999'));
    await pairing.goto(`${address}/pairing?${new URLSearchParams({ server: server.base, code: server.code })}`);
    await pairing.waitForURL(`${address}/`);
    const page = await browser.newPage({ storageState: await pairing.context().storageState() });
    await pairing.close();
    const value = await bytesUntil(page, `${address}/t/${thread.row.session}`, '[data-mid]');
    return { name: 'thread.bytes', value, unit: 'kB', baseline: 350 };
  } finally {
    await server.stop();
    await modules.close();
  }
}

async function printSizes(browser, measures) {
  if (!measures.length) return;
  await build({ logLevel: 'warn' });
  const { site, address } = await serve({});
  for (const measure of measures) print(await measure(browser, address));
  await site.close();
}

const browser = await chromium.launch({ executablePath: findChromium() });
try {
  const isWanted = (name) => !wanted.length || wanted.includes(name);
  await printSizes(
    browser,
    [firstBytes, threadBytes].filter(({ name }) => isWanted(name)),
  );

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
