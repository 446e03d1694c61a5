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

/** A phone on the move, in bytes a second. Much is asked for, and arrives, while a screen waits for its server. */
const mobileNetwork = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 200_000 };

/** The compressed size in kB of all that a phone has loaded when the user can see `selector`. */
async function bytesUntil(page, address, selector) {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('Network.emulateNetworkConditions', mobileNetwork);
  const sizes = new Map();
  page.on('response', (response) => {
    // A file still in flight when the page closes arrived after the paint.
    const size = response.body().then(
      (body) => Math.min(body.length, gzipSync(body).length),
      () => 0,
    );
    sizes.set(response.url(), size);
  });
  await page.addInitScript((awaited) => {
    const look = () => {
      // The boot screen may still cover it.
      if (!document.querySelector(awaited)?.checkVisibility({ visibilityProperty: true })) {
        requestAnimationFrame(look);
        return;
      }
      const loaded = performance.getEntriesByType('resource').filter((file) => file.responseEnd > 0);
      window.loadedFirst = [location.href, ...loaded.map((file) => file.name)];
    };
    requestAnimationFrame(look);
  }, selector);
  await page.goto(address);
  const loaded = await page.waitForFunction(() => window.loadedFirst).then((urls) => urls.jsonValue());
  const { origin } = new URL(address);
  const counted = [...new Set(loaded)].filter((url) => url.startsWith(origin));
  const bytes = await Promise.all(counted.map((url) => sizes.get(url) ?? 0));
  await page.close();
  return bytes.reduce((sum, size) => sum + size, 0) / 1000;
}

/** The messages of a long conversation. */
const longThread = 500;

/** Serves conversations from a process of its own, and pairs a device with them. Returns its storage. */
async function pairDevice(browser, address) {
  const modules = await createServer({
    logLevel: 'warn',
    server: { middlewareMode: true, ws: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  });
  const { StandIn } = await modules.ssrLoadModule('/tests/server/StandIn.ts');
  const { numberedMessages, sampleThread } = await modules.ssrLoadModule('/tests/server/fixtures.ts');
  const thread = sampleThread('Tides', numberedMessages(20));
  const long = sampleThread('All tides', numberedMessages(longThread));
  const { log } = long;
  long.log = (range) => log.call(long, { ...range, limit: longThread });
  const server = await new StandIn().add(thread, long).start(0);
  const page = await browser.newPage();
  // A device in daily use has seen the release notes.
  await page.addInitScript(() => localStorage.setItem('mivora.whatsNewSeen', '9999'));
  await page.goto(`${address}/pairing?${new URLSearchParams({ server: server.base, code: server.code })}`);
  await page.waitForURL(`${address}/`);
  const storageState = await page.context().storageState();
  await page.close();
  const stop = async () => {
    await server.stop();
    await modules.close();
  };
  return { storageState, path: `/t/${thread.row.session}`, longPath: `/t/${long.row.session}`, stop };
}

/** What a phone loads before the first words of each screen, with nothing in its cache, in English and in German. */
const screens = {
  'welcome.bytes': { selector: '.welcome', limits: { en: 280, de: 280 } },
  'home.bytes': { selector: '.dash-column > *', paired: true, path: () => '/', limits: { en: 400, de: 400 } },
  'thread.bytes': { selector: '[data-mid]', paired: true, path: (device) => device.path, limits: { en: 475, de: 475 } },
};

/** How many elements the browser styles anew for one letter that is typed in a long conversation. */
async function restyledByKey(browser, address, storageState) {
  const page = await browser.newPage({ storageState, viewport: { width: 390, height: 844 } });
  await page.goto(address);
  await page.waitForFunction((rows) => document.querySelectorAll('[data-mid]').length === rows, longThread);
  await page.getByRole('textbox').pressSequentially('The tide ');
  // What the page does when it has just opened doesn't count.
  await page.waitForTimeout(5_000);
  await browser.startTracing(page, { categories: ['devtools.timeline'] });
  await page.keyboard.press('t');
  await page.waitForTimeout(300);
  const { traceEvents } = JSON.parse(String(await browser.stopTracing()));
  await page.close();
  const passes = traceEvents.filter(({ name }) => name === 'UpdateLayoutTree');
  return passes.reduce((sum, { args }) => sum + (args.elementCount ?? 0), 0);
}

async function printScreens(browser, isWanted) {
  const names = Object.keys(screens).filter(isWanted);
  const restyles = isWanted('key.restyle');
  if (!names.length && !restyles) return;
  await build({ logLevel: 'warn' });
  const { site, address } = await serve({});
  const device = await pairDevice(browser, address);
  for (const name of names) {
    const { selector, paired, path = () => '/', limits } = screens[name];
    for (const [language, baseline] of Object.entries(limits)) {
      const page = await browser.newPage(paired ? { storageState: device.storageState } : {});
      await page.addInitScript((code) => code !== 'en' && localStorage.setItem('mivora.chat.language', code), language);
      const value = await bytesUntil(page, address + path(device), selector);
      print({ name: `${name} ${language}`, value, unit: 'kB', baseline });
    }
  }
  if (restyles) {
    const value = await restyledByKey(browser, address + device.longPath, device.storageState);
    print({ name: 'key.restyle', value, unit: 'elements', baseline: 100 });
  }
  await device.stop();
  await site.close();
}

const browser = await chromium.launch({ executablePath: findChromium() });
try {
  const isWanted = (name) => !wanted.length || wanted.includes(name);
  await printScreens(browser, isWanted);

  await build({ ...measured, build: { outDir, emptyOutDir: true } });
  const { site, address } = await serve({ ...measured, build: { outDir } });
  const page = await browser.newPage({ viewport: { width: 780, height: 844 } });
  page.on('pageerror', (error) => console.error(error));
  await page.goto(address);
  const known = [...Object.keys(screens), 'key.restyle'];
  for (const work of await page.evaluate(() => Object.keys(window.bench))) {
    // "threadWord" prints "thread.word".
    const name = work.replace(/[A-Z]/, (letter) => `.${letter.toLowerCase()}`);
    known.push(name);
    if (isWanted(name)) for (const figure of await page.evaluate((one) => window.bench[one](), work)) print(figure);
  }
  const unknown = wanted.filter((name) => !known.includes(name));
  if (unknown.length) throw new Error(`No figure is called ${unknown.join(' or ')}. There are ${known.join(', ')}.`);
  await site.close();
} finally {
  await browser.close();
  rmSync(outDir, { recursive: true, force: true });
}
