import type { Page, Request } from 'playwright';
import { en } from '~/i18n/dictionaries/en';
import { tabs } from '~/media/page/tabs';
import type { StandIn } from '../../server/StandIn';
import { openPaired } from '../driver';
import { addresses } from './addresses';

/** A walk takes about 15 seconds, and several times that on a busy machine. */
export const walkTimeout = { timeout: 300_000 };

/** Opens the app on a small phone. */
export async function openForWalk(server: StandIn, path: string): Promise<Page> {
  // Elements that are still fading in would fail the contrast check.
  const page = await openPaired(server, path, { viewport: { width: 360, height: 740 }, reducedMotion: 'reduce' });
  // Maps and video posters come from other sites, which a test must not depend on.
  await page.route(/^https:/, (route) => route.abort());
  return page;
}

/** Runs in the page. The router follows the history, so this moves inside the app, without loading it again. */
function pushAddress(address: string): void {
  const state = { idx: (history.state?.idx ?? 0) + 1, key: crypto.randomUUID() };
  history.pushState(state, '', address);
  dispatchEvent(new PopStateEvent('popstate', { state }));
}

/** Runs in the page. Resolves once React has nothing left to render. */
const idle = () => new Promise((done) => requestAnimationFrame(() => requestIdleCallback(done, { timeout: 500 })));

/** Some requests are answered only when something happens, so the wait for answers is limited. */
const longestWaitMs = 3_000;

/** Moves a page from screen to screen. */
export class Walk {
  private readonly unanswered = new Set<Request>();

  constructor(private readonly page: Page) {
    page.on('request', (request) => this.unanswered.add(request));
    page.on('response', (response) => this.unanswered.delete(response.request()));
    page.on('requestfailed', (request) => this.unanswered.delete(request));
  }

  /** Goes to an address and waits until its code and data have arrived and are rendered. */
  async to(address: string): Promise<void> {
    await this.page.evaluate(pushAddress, address);
    await this.settle();
  }

  /** Shows each screen in turn, and each tab of the media page, and yields its name. */
  async *everyScreen(except: string[] = []): AsyncGenerator<string> {
    for (const address of addresses.filter((one) => !except.includes(one))) {
      await this.to(address);
      yield address;
      if (address === '/media') yield* this.mediaTabs();
    }
  }

  private async *mediaTabs(): AsyncGenerator<string> {
    // Backwards, to end on the first tab, which the page remembers.
    for (const [name, { label }] of Object.entries(tabs).reverse()) {
      const key = this.page.getByRole('button', { name: String(en[label]), exact: true }).first();
      // A server that fails offers fewer tabs.
      if (!(await key.isVisible())) continue;
      await key.dispatchEvent('click');
      await this.settle();
      yield `/media, ${name}`;
    }
  }

  /** Waits until the page has its answers and has rendered them. */
  async settle(): Promise<void> {
    const deadline = Date.now() + longestWaitMs;
    for (let quietRounds = 0; quietRounds < 2 && Date.now() < deadline; ) {
      await this.page.evaluate(idle);
      quietRounds = this.unanswered.size === 0 ? quietRounds + 1 : 0;
    }
    this.unanswered.clear();
  }
}
