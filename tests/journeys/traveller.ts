import { type Browser, type BrowserContextOptions, chromium, type Page } from 'playwright';
import { afterAll, afterEach, beforeAll, expect, inject } from 'vitest';
import { findChromium } from '../../scripts/chromium.js';
import { StandIn, type StandInOptions } from '../server/StandIn';
import { longTalk, sampleThread } from '../server/samples';
import type { SampleThread } from '../server/threads';

export type { Page };

let browser: Browser;
const servers = new Set<StandIn>();
const troubles: string[] = [];

/** What the browser says when a server is away or refuses; the journeys bring both about on purpose. */
const expected = /Failed to load resource|net::ERR|ERR_INCOMPLETE/;

beforeAll(async () => {
  browser = await chromium.launch({ executablePath: findChromium() });
});

afterAll(() => browser?.close());

afterEach(async () => {
  for (const context of browser.contexts()) await context.close();
  for (const server of servers) await server.stop();
  servers.clear();
  const seen = troubles.splice(0);
  expect(seen).toEqual([]);
});

/** A server of its own for one journey. */
export async function startServer(threads: SampleThread[] = [], options: StandInOptions = {}): Promise<StandIn> {
  const server = await new StandIn(options).add(...threads).start();
  servers.add(server);
  return server;
}

const address = (path: string) => new URL(path, inject('site')).href;

/** A phone that has never seen the app. */
export async function openApp(path = '/', options: BrowserContextOptions = {}): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, locale: 'en-GB', ...options });
  const page = await context.newPage();
  page.setDefaultTimeout(8_000);
  page.on('pageerror', (error) => troubles.push(String(error.stack ?? error)));
  page.on('console', (line) => line.type() === 'error' && !expected.test(line.text()) && troubles.push(line.text()));
  await page.goto(address(path));
  return page;
}

export const go = (page: Page, path: string) => page.goto(address(path));

export const pairingPath = ({ base, code }: Pick<StandIn, 'base' | 'code'>) =>
  `/pairing?${new URLSearchParams({ server: base, code })}`;

/** A phone that is paired with a server, and shows one of its threads when a thread is named. */
export async function openPaired(server: StandIn, path = '/', options: BrowserContextOptions = {}): Promise<Page> {
  const page = await openApp(pairingPath(server), options);
  await page.waitForURL(address('/'));
  if (path !== '/') await go(page, path);
  return page;
}

export const threadPath = ({ row }: SampleThread) => `/t/${row.session}`;

/** A conversation of four messages, the only one of its server, open on a phone. */
export async function openConversation() {
  const thread = sampleThread('Tides', longTalk(4));
  const server = await startServer([thread]);
  const page = await openPaired(server, threadPath(thread));
  await page.getByText('Message 4').waitFor();
  return { thread, server, page };
}

/** Writes into the open conversation, and sends it by the keyboard. */
export async function say(page: Page, text: string): Promise<void> {
  const box = page.getByRole('textbox');
  await box.fill(text);
  await box.press('Control+Enter');
}
