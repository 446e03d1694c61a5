import { demoServerBase } from '~/core/buildSettings';
import { clearAllCaches } from '~/core/cache/lists';
import { enterDemoMode } from '~/core/pairing/serverBase';
import { isRecord } from '~/lib/data/records';
import { sleep } from '~/lib/time';
import { answerDemoRequest } from './answerDemoRequest';
import { DemoThreads } from './DemoThreads';

const answerMs = 120;

let installed = false;

function readBody(body: unknown): Record<string, unknown> {
  try {
    const read: unknown = JSON.parse(String(body));
    return isRecord(read) ? read : {};
  } catch {
    return {};
  }
}

/** Intercepts `fetch` calls to the demo's URL; all other requests go to the network. */
export function installDemoServer(): void {
  if (installed || typeof window === 'undefined') return;
  installed = true;
  const threads = new DemoThreads();
  const send = window.fetch;
  window.fetch = async (input, init) => {
    const asked = input instanceof Request ? input : undefined;
    const address = asked?.url ?? String(input);
    if (!address.startsWith(demoServerBase)) return send(input, init);
    const signal = init?.signal ?? asked?.signal;
    signal?.throwIfAborted();
    await sleep(answerMs, signal ?? undefined);
    signal?.throwIfAborted();
    const method = (init?.method ?? asked?.method ?? 'GET').toUpperCase();
    return answerDemoRequest(threads, { method, url: new URL(address), body: readBody(init?.body), signal });
  };
}

/** Switches the page to the demo server, with empty caches. */
export function enterDemo(): void {
  void clearAllCaches();
  installDemoServer();
  enterDemoMode();
}
