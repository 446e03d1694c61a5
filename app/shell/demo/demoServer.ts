import { refreshFeatures } from '~/core/net/features/features';
import { enterDemoMode } from '~/core/servers/serverBase';
import { clearAllCaches } from '~/core/sessions/cachedLists';
import { isRecord } from '~/lib/data/records';
import { sleep } from '~/lib/time';
import { answerDemoRequest } from './answerDemoRequest';
import { DemoThreads } from './DemoThreads';
import { loadDemoTexts } from './demoTexts';

const answerMs = 120;

let threads: Promise<DemoThreads> | undefined;

function readBody(body: unknown): Record<string, unknown> {
  try {
    const read: unknown = JSON.parse(String(body));
    return isRecord(read) ? read : {};
  } catch {
    return {};
  }
}

/** Answers a request as a server would, after a short pause. */
export async function fetchFromDemo(url: string, { method = 'GET', body, signal }: RequestInit): Promise<Response> {
  signal?.throwIfAborted();
  await sleep(answerMs, signal ?? undefined);
  signal?.throwIfAborted();
  threads ??= loadDemoTexts().then((texts) => new DemoThreads(texts));
  return answerDemoRequest(await threads, {
    method: method.toUpperCase(),
    url: new URL(url),
    body: readBody(body),
    signal,
  });
}

/** Switches the page to the demo server, with empty caches. */
export function enterDemo(): void {
  void clearAllCaches();
  // The user may have chosen another language since the last time.
  threads = undefined;
  enterDemoMode();
  // The first screen needs them, so that nothing shows and then goes.
  void refreshFeatures(true);
}
