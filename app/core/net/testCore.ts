import { vi } from 'vitest';

/** The current server and another paired one, each with the only credential that it may ever see. */
export const home = 'https://home.test';
export const other = 'https://other.test';
const tokens: Record<string, string> = { [home]: 'home-token', [other]: 'other-token' };

interface Sent {
  to: string;
  method: string;
  path: string;
  token: string;
  body?: unknown;
}

type Reply = object | number | 'down' | 'silent';

const pairing = (base: string, lookup?: string) => ({ token: tokens[base], server: { base, lookup } });

/** What is stored on a device that is paired with both. */
export const pairedWithBoth = (lookup: Record<string, string> = {}) => ({
  'mivora.chat.baseUrl': home,
  'mivora.chat.device': JSON.stringify(pairing(home, lookup[home])),
  'mivora.chat.otherPairings': JSON.stringify([pairing(other, lookup[other])]),
});

/** An XMLHttpRequest that sends its file with the fake `fetch`. */
class FakeUpload {
  upload: { onprogress?: (event: object) => void; onload?: () => void } = {};
  status = 0;
  statusText = '';
  response?: Blob;
  onload?: () => void;
  onerror?: () => void;
  onabort?: () => void;
  onloadend?: () => void;
  private type = '';
  private request = { method: '', url: '', headers: new Headers() };

  open = (method: string, url: string) => void Object.assign(this.request, { method, url });
  setRequestHeader = (name: string, value: string) => this.request.headers.set(name, value);
  getResponseHeader = () => this.type;
  abort = () => this.onabort?.();

  async send(file: Blob) {
    try {
      this.upload.onprogress?.({ lengthComputable: true, loaded: file.size / 2, total: file.size });
      this.upload.onload?.();
      const response = await fetch(this.request.url, this.request);
      this.type = response.headers.get('Content-Type') ?? '';
      Object.assign(this, { status: response.status, response: await response.blob() });
      this.onload?.();
    } catch {
      this.onerror?.();
    }
    this.onloadend?.();
  }
}

/** Never the fake one of a test. */
const nextTurn = globalThis.setImmediate;
/** Reading an answer and storing it takes several. */
const turnsToRest = 20;

/**
 * Starts a fresh core with its own storage. `answer` fakes the servers: an object is sent as JSON, a number as a status
 * and a Response as is; 'down' fails to connect and 'silent' never responds. `sent` has all requests but the reports to
 * the servers' logs, which also tell of earlier failures; they are in `logged`.
 */
export async function startCore(stored: Record<string, string>, answer: (sent: Sent) => Reply = () => ({})) {
  const storage = new Map(Object.entries(stored));
  const sent: Sent[] = [];
  const logged: Sent[] = [];
  const area = {
    getItem: (key: string) => storage.get(key) ?? null,
    setItem: vi.fn((key: string, text: string) => storage.set(key, text)),
    removeItem: (key: string) => storage.delete(key),
  };
  // Its own keys are those that are stored, as in a browser.
  const listed = {
    ownKeys: () => [...storage.keys()],
    getOwnPropertyDescriptor: () => ({ enumerable: true, configurable: true }),
  };
  // The last test's core gets no more answers, and comes to rest before it could meet this one's servers and storage.
  vi.stubGlobal('fetch', () => new Promise(() => {}));
  for (let turn = 0; turn < turnsToRest; turn += 1) await new Promise((done) => nextTurn(done));
  vi.resetModules();
  await (await import('~/i18n/testing/texts')).loadTexts();
  vi.stubGlobal('localStorage', new Proxy(area, listed));
  vi.stubGlobal('fetch', async (url: string, init: RequestInit = {}) => {
    const { origin, pathname, search } = new URL(url);
    const token = new Headers(init.headers).get('Authorization')?.replace('Bearer ', '') ?? '';
    const body = typeof init.body === 'string' ? JSON.parse(init.body) : undefined;
    const request = { to: origin, method: init.method ?? 'GET', path: pathname + search, token, body };
    (pathname === '/device/log' ? logged : sent).push(request);
    const reply = answer(request);
    if (reply === 'silent') {
      // Only Chromium would reject with the reason of the signal.
      const aborted = new DOMException('Fetch is aborted', 'AbortError');
      return new Promise((_, fail) => init.signal?.addEventListener('abort', () => fail(aborted)));
    }
    if (reply instanceof Response) return reply;
    if (reply === 'down') throw new TypeError('Failed to fetch');
    return typeof reply === 'number' ? new Response('', { status: reply }) : Response.json(reply);
  });
  vi.stubGlobal('XMLHttpRequest', FakeUpload);
  const { wireCore } = await import('~/core/wire');
  wireCore();
  return { storage, sent, logged };
}
