import type { BrowserContextOptions, Page, Request } from 'playwright';
import { onTestFinished, vi } from 'vitest';
import { tabs } from '~/media/page/tabs';
import type { StandIn } from '../../server/StandIn';
import { sampleServer } from '../../server/samples';
import { de, en } from '../../texts';
import { go, openApp, pairingPath, startForTest } from '../driver';
import { addresses } from './addresses';
import { type Check, withoutFaultWords } from './faults';

/** A walk takes about 15 seconds, and several times that on a busy machine. */
export const walkTimeout = { timeout: 300_000 };

/** Agendas, ages and greetings differ by the day and the hour, so every walk takes place at this time. */
const walkTime = new Date(2027, 0, 13, 14, 0);

/** Starts a server whose samples are the same in every run: its clock stands still, and its timers never fire. */
export function startStillServer(create = sampleServer): Promise<StandIn> {
  vi.setSystemTime(walkTime);
  onTestFinished(() => void vi.useRealTimers());
  const server = create();
  server.timers.every = () => () => {};
  server.changes.push(withoutFaultWords);
  return startForTest(server);
}

/** Runs in the page, before its clock is faked. `idle()` resolves once React has nothing left to render. */
function defineIdle(): void {
  const { requestAnimationFrame, requestIdleCallback, setTimeout } = window;
  // Safari has no `requestIdleCallback`.
  const whenIdle = (done: () => void) =>
    requestIdleCallback ? requestIdleCallback(done, { timeout: 1_000 }) : setTimeout(done, 50);
  const idle = () => new Promise<void>((done) => requestAnimationFrame(() => whenIdle(done)));
  Object.assign(window, { idle });
}

/** Runs in the page. The router follows the history, so this moves inside the app, without loading it again. */
function pushAddress(address: string): void {
  const state = { idx: (history.state?.idx ?? 0) + 1, key: crypto.randomUUID() };
  history.pushState(state, '', address);
  dispatchEvent(new PopStateEvent('popstate', { state }));
}

/** Runs in the page, which gives up what was shared with it as soon as the walk leaves the share page. */
function shareFiles(): void {
  const key = 'mivora.share.held';
  const files = [
    { path: '/cache/harbour.jpg', name: 'harbour.jpg', mime: 'image/jpeg', size: 3_400_000 },
    { path: '/cache/tides.pdf', name: 'Tide tables for the whole winter, all harbours.pdf', size: 81_000 },
  ];
  localStorage.setItem(key, JSON.stringify([{ text: 'For the front page: https://harbour.test', files }]));
  dispatchEvent(new StorageEvent('storage', { key }));
}

/** A fault counts once it has outlasted both, so that neither a slow nor a fast machine gives up early. */
const patience = { tries: 10, ms: 10_000 };

/** In case the browser never reports the end of a request, as with one of a frame that was removed. */
const longestAnswerMs = 20_000;

/** Longer than a search waits for more letters, and than React holds back a screen that has just loaded. */
const shortDelaysMs = 500;

type Screen = Pick<BrowserContextOptions, 'viewport' | 'hasTouch'>;

const smallPhone: Screen = { viewport: { width: 360, height: 740 }, hasTouch: true };

/** Moves a small phone, or another device, from screen to screen. */
export class Walk {
  private readonly unanswered = new Set<Request>();
  private sent = 0;

  private constructor(readonly page: Page) {
    page.on('request', (request) => {
      this.sent += 1;
      // The end of a worker's script is not reported to its page.
      if (!request.url().includes('-worker-')) this.unanswered.add(request);
    });
    page.on('requestfinished', (request) => this.unanswered.delete(request));
    page.on('requestfailed', (request) => this.unanswered.delete(request));
    page.on('response', (response) => {
      const isEndless = /event-stream|audio|video/.test(response.headers()['content-type'] ?? '');
      if (isEndless) this.unanswered.delete(response.request());
    });
  }

  /** Pairs with the server, and waits on the About page until the app has stored all that it keeps of it. */
  static async start(server: StandIn, screen: Screen = smallPhone): Promise<Walk> {
    const page = await openApp('about:blank', screen);
    // Maps and video posters come from other sites, which a test must not depend on.
    await page.route(/^https:/, (route) => route.abort());
    await page.context().addInitScript(defineIdle);
    await page.clock.install({ time: walkTime });
    const walk = new Walk(page);
    await go(page, pairingPath(server));
    await page.waitForURL(({ pathname }) => pathname === '/');
    await walk.arrive();
    await walk.skip(10_000);
    await walk.to('/about');
    return walk;
  }

  /** Goes to an address and waits until its code and data have arrived and are rendered. */
  async to(address: string): Promise<void> {
    if (address === '/share') await this.page.evaluate(shareFiles);
    await this.page.evaluate(pushAddress, address);
    await this.arrive();
  }

  /** Presses the last key with this test id, and waits for what it opens. */
  async press(testId: string): Promise<void> {
    await this.page.getByTestId(testId).last().dispatchEvent('click');
    await this.arrive();
  }

  /** Loads the app again, at the present address or at another. */
  async load(address = this.page.url()): Promise<void> {
    await go(this.page, 'about:blank');
    this.unanswered.clear();
    await go(this.page, address);
    await this.page.locator('main').waitFor();
    await this.arrive();
  }

  /** Moves the page's clock on, and waits for the answers to what its timers then send. */
  async skip(ms: number): Promise<void> {
    await this.page.clock.fastForward(ms);
    await this.settle();
  }

  /** Shows each screen in turn, and each tab of the media page, and yields its name. */
  async *screens(shown = addresses): AsyncGenerator<string> {
    for (const address of shown) {
      await this.to(address);
      yield address;
      if (address === '/media') yield* this.mediaTabs();
    }
  }

  /** What the checks still find once the screen has had time to finish loading, retrying and moving. */
  async lastingFaults(screen: string, checks: Check[]): Promise<string[]> {
    const deadline = performance.now() + patience.ms;
    const faults: string[] = [];
    for (const check of checks) {
      let found = await check(this.page);
      for (let tries = 1; found.length > 0 && (tries < patience.tries || performance.now() < deadline); tries++) {
        await this.skip(2_000);
        found = await check(this.page);
      }
      faults.push(...found);
    }
    return faults.map((fault) => `${screen}: ${fault}`);
  }

  /** The lasting faults of all screens, or of those given. */
  async faults(checks: Check[], shown = addresses): Promise<string[]> {
    const faults: string[] = [];
    for await (const screen of this.screens(shown)) faults.push(...(await this.lastingFaults(screen, checks)));
    return faults;
  }

  private async *mediaTabs(): AsyncGenerator<string> {
    // Backwards, to end on the first tab, which the page remembers.
    for (const [name, { label }] of Object.entries(tabs).reverse()) {
      const key = this.page.getByRole('button', { name: new RegExp(`^(${en[label]}|${de[label]})$`) }).first();
      // A server that fails offers fewer tabs. Found and pressed in one step, so that it can't vanish in between.
      const pressed = await key.evaluateAll((keys: HTMLElement[]) => keys.map((one) => one.click()).length);
      if (!pressed) continue;
      await this.arrive();
      yield `/media, ${name}`;
    }
  }

  private async arrive(): Promise<void> {
    await this.settle();
    await this.skip(shortDelaysMs);
  }

  /** Waits until the page has its answers and has rendered them. */
  private async settle(): Promise<void> {
    const deadline = performance.now() + longestAnswerMs;
    for (let quiet = false; !quiet && performance.now() < deadline; ) {
      const answered = this.unanswered.size === 0;
      const sentBefore = this.sent;
      await this.page.evaluate('idle()');
      quiet = answered && this.sent === sentBefore;
    }
    this.unanswered.clear();
  }
}
