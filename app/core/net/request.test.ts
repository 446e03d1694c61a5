/*
 * Runs the request layer against a faked network and clock, to pin down where a request goes, with
 * which credential, and what follows a failure. `startCore` takes the stored state and a function
 * that answers requests: an object is a JSON answer, a number a status, `'down'` a failed
 * connection and `'silent'` no answer. It records the requests in `sent`, and the tests import the
 * request layer after it. `outcome` then runs the timers and turns success or failure into a plain
 * object to compare.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from './testCore';

// The clock is faked along with the timers, so `Date.now()` advances with them and tests can
// measure waiting times exactly.
beforeEach(() => void vi.useFakeTimers());

/** A request's outcome, after all its timers have run. */
async function outcome(request: Promise<unknown>) {
  // Both handlers are attached before the timers run, so a request that fails meanwhile is not
  // reported as an unhandled rejection.
  const settled = request.then(
    (answer) => ({ answer }),
    (error) => ({ status: error.status, message: error.message }),
  );
  await vi.runAllTimersAsync();
  return settled;
}

test('each server gets its own credential and nothing of the other', async () => {
  // The answer to `/ask` names the session `new`. The last request of this test names no server
  // and reaches the other one through that session alone.
  const { sent } = await startCore(pairedWithBoth(), ({ path }) => (path === '/ask' ? { session: 'new' } : {}));
  const { apiRequest } = await import('./request');
  const { rememberThreadServer } = await import('./routing/threadServers');
  rememberThreadServer('there', other);
  await apiRequest('GET', '/dashboard');
  await apiRequest('POST', '/reply', { session: 'there', text: 'Hello' });
  await apiRequest('POST', '/ask', { text: 'New' }, { server: other });
  await apiRequest('GET', '/conversation?session=new');
  expect(sent.map(({ to, token, path }) => [to, token, path])).toEqual([
    [home, 'home-token', '/dashboard'],
    [other, 'other-token', '/reply'],
    [other, 'other-token', '/ask'],
    [other, 'other-token', '/conversation?session=new'],
  ]);
  // A server without a pairing is refused before anything is sent, so the count below stays at 4.
  expect(await outcome(apiRequest('GET', '/me', undefined, { server: 'https://stranger.test' }))).toEqual({
    status: 401,
    message: 'stranger.test · needs pairing',
  });
  expect(sent).toHaveLength(4);
});

test('a failed GET is sent once more after 800 ms, a POST never', async () => {
  // The request is already in `sent` when it is answered, so a length of 1 means the first try,
  // which fails.
  const { sent } = await startCore(pairedWithBoth(), () => (sent.length === 1 ? 'down' : { ok: true }));
  const { apiRequest } = await import('./request');
  const got = apiRequest('GET', '/dashboard');
  // Nothing may happen at 799 ms, and the second try must come with the next one.
  await vi.advanceTimersByTimeAsync(799);
  expect(sent).toHaveLength(1);
  await vi.advanceTimersByTimeAsync(1);
  expect(await got).toEqual({ ok: true });
  // Emptying the list also makes the POST count as a first try, so that it fails too.
  sent.length = 0;
  expect(await outcome(apiRequest('POST', '/reply', {}))).toEqual({
    status: 0,
    message: 'Could not reach home.test',
  });
  expect(sent).toHaveLength(1);
});

// The columns are the case, the failure, the server asked (undefined for the current one), the
// change (undefined for a GET) and how often `/x` must reach the new address. A bare 503 means
// that the change wasn't handled, while after a 502 or a broken connection it may have been.
test.each([
  ['a change that can\u2019t have arrived, at the current server', 503, undefined, { body: {} }, 1],
  ['a read, at another server', 'down', other, undefined, 1],
  ['a change that only sets a value', 'down', other, { body: {}, repeatable: true }, 1],
  ['a change that may have arrived: nobody sends it again', 'down', other, { body: {} }, 0],
  ['a change that may have arrived, behind a proxy', 502, undefined, { body: {} }, 0],
] as const)('a moved server is looked up, and asked again for %s', async (_, failure, server, change, times) => {
  const moved = 'https://moved.test';
  const base = server ?? home;
  // The lookup answers with a trailing slash, which must be gone from the address that is used and
  // reported.
  const { sent, storage } = await startCore(pairedWithBoth({ [base]: 'https://lookup.test/where' }), ({ to }) =>
    to === 'https://lookup.test' ? { url: `${moved}/` } : to === moved ? { ok: true } : failure,
  );
  const { apiRequest } = await import('./request');
  const { rememberThreadServer, threadServer } = await import('./routing/threadServers');
  rememberThreadServer('there', other);
  const { body, ...options } = { body: undefined, ...change };
  // Caught here, so that `outcome` passes on the whole error. Its own handler would keep just
  // status and message, and lose `away`.
  const request = apiRequest(change ? 'POST' : 'GET', '/x', body, { server, ...options }).catch((error) => error);
  const answer = await outcome(request);
  expect(answer).toEqual({ answer: times ? { ok: true } : expect.objectContaining({ away: moved }) });
  expect(sent.filter(({ to, path }) => to === moved && path === '/x')).toHaveLength(times);
  // The move is stored even when the request itself was not sent again.
  expect([...storage.values()].join()).toContain(moved);
  // The thread is held by the other server, so its entry changes in the rows where that one moves
  // and stays when the current one does.
  expect(threadServer('there')).toBe(server ? moved : other);
  // The next request goes straight to the new address with the credential of the old one: the host
  // `home.test` gives `home-token`.
  await apiRequest('GET', '/me', undefined, { server });
  expect(sent.at(-1)).toMatchObject({ to: moved, token: `${new URL(base).host.split('.')[0]}-token` });
});

const refusedBy = (error: object) => () => Response.json(error, { status: 401 });
/**
 * A function, because the body of a response can be read only once.
 */
const webPage = () => new Response('<h1>Garden</h1>', { headers: { 'Content-Type': 'text/html' } });

// The last column says whether the server is looked up elsewhere. A JSON 404 with a reason shows
// that the server itself is there, while a JSON 401 may come from another server that took over
// the address.
test.each([
  ['another site', () => new Response('Gone', { status: 410, headers: { 'Content-Type': 'text/html' } }), true],
  ['a web page', webPage, true],
  ['another server, which refuses the credential', refusedBy({ ok: false, error: 'not signed in' }), true],
  ['the server itself', () => Response.json({ ok: false, error: 'no such thread' }, { status: 404 }), false],
])('a server may have left an address, unless it surely answers there itself: %s', async (_, answer, looks) => {
  const moved = 'https://moved.test';
  const { sent } = await startCore(pairedWithBoth({ [other]: 'https://lookup.test/where' }), ({ to }) => {
    if (to === 'https://lookup.test') return { url: moved };
    return to === moved ? { ok: true } : typeof answer === 'function' ? answer() : answer;
  });
  const { apiRequest } = await import('./request');
  const change = outcome(apiRequest('POST', '/reply', { text: 'Hello' }, { server: other }));
  expect('answer' in (await change)).toBe(looks);
  // The change is sent again without being marked `repeatable`, as these answers show that its own
  // server never got it.
  expect(sent.filter(({ path }) => path === '/reply').map(({ to }) => to)).toEqual(looks ? [other, moved] : [other]);
});

test('what was opened for a server goes to it, also when another one has moved to the address that it left', async () => {
  const moved = 'https://moved.test';
  const { sent } = await startCore(pairedWithBoth({ [other]: 'https://lookup.test/where' }), ({ to }) =>
    to === 'https://lookup.test' ? { url: home } : to === other ? 'down' : {},
  );
  const { holdServer } = await import('./routing/byServer');
  const { applyServerMoved } = await import('./routing/moved');
  const { apiRequest } = await import('./request');
  // `holdServer` returns a function that finds the server later. Both are made before the moves
  // and called after them.
  const opened = [home, other].map(holdServer);
  // The current server has to leave its address first. The failing request below then triggers the
  // lookup that finds the other server at that address.
  await applyServerMoved(home, moved);
  await outcome(apiRequest('GET', '/me', undefined, { server: other }));
  sent.length = 0;
  for (const find of opened) await apiRequest('POST', '/presets', {}, { server: find() });
  // The same address now goes with the other token, so a credential belongs to the pairing and not
  // to the address.
  expect(sent.map(({ to, token }) => [to, token])).toEqual([
    [moved, 'home-token'],
    [home, 'other-token'],
  ]);
});

test('concurrent failures share one lookup and all follow the move; a fruitless lookup is not repeated for 20 s', async () => {
  const lookup = 'https://lookup.test';
  // At first the lookup names the address that is down, which makes it fruitless.
  let place = home;
  const { sent } = await startCore(pairedWithBoth({ [home]: lookup }), ({ to }) => {
    if (to === lookup) return { url: place };
    return to === home ? 'down' : { ok: true };
  });
  const { apiRequest } = await import('./request');
  const askAfter = async (ms: number) => {
    vi.advanceTimersByTime(ms);
    // Both requests start together, so they fail together and would cause two lookups if they
    // didn't share one.
    const outcomes = await Promise.all(
      ['/a', '/b'].map((path) => outcome(apiRequest('POST', path, {}, { repeatable: true }))),
    );
    return [sent.filter(({ to }) => to === lookup).length, ...outcomes.map((one) => 'answer' in one)];
  };
  // `sent` is never emptied here, so the first number counts all lookups so far. It is still 1
  // after 19,999 ms.
  expect([await askAfter(0), await askAfter(19_999)]).toEqual(Array(2).fill([1, false, false]));
  place = 'https://moved.test';
  // One more millisecond completes the 20 s: a second lookup runs, finds the new address, and both
  // requests succeed.
  expect(await askAfter(1)).toEqual([2, true, true]);
});

// The two rows lie on either side of the limit: from 5,000 ms on, a failure counts as slowness and
// not as an unreachable server.
test.each([
  [4_999, 'Could not reach home.test'],
  [5_000, 'home.test is slow to answer. Try again in a moment'],
])('a request that fails after %i ms says: %s', async (ms, message) => {
  await startCore(pairedWithBoth());
  // `setTimeout` hands its third argument to `fail`, so the request is rejected with that error
  // after `ms`.
  vi.stubGlobal('fetch', () => new Promise((_, fail) => setTimeout(fail, ms, new TypeError('Failed to fetch'))));
  const { apiRequest } = await import('./request');
  expect(await outcome(apiRequest('POST', '/reply', {}))).toEqual({ status: 0, message });
});

test('a server that moves on, and back again, is found each time', async () => {
  let place = '';
  await startCore(pairedWithBoth({ [other]: 'https://lookup.test/where' }), ({ to }) =>
    to === 'https://lookup.test' ? { url: place } : to === place ? { ok: true } : 'down',
  );
  const { apiRequest } = await import('./request');
  // The loop assigns to the outer `place`, which the answers read, so the server moves before each
  // request. The requests keep naming its first address, also in the last round, when nothing
  // answers there any more.
  for (place of ['https://moved.test', other, 'https://again.test']) {
    expect(await outcome(apiRequest('GET', '/me', undefined, { server: other }))).toEqual({ answer: { ok: true } });
  }
});

test('a list narrowed to the current server stays so when that server moves', async () => {
  const moved = 'https://moved.test';
  // The stored view names the server by its address, so a move has to rewrite it, or the list
  // would be narrowed to an address that the server has left.
  const { storage } = await startCore(
    { ...pairedWithBoth(), 'mivora.chat.chatsView': JSON.stringify({ server: home }) },
    () => ({}),
  );
  const { applyServerMoved } = await import('./routing/moved');
  await applyServerMoved(home, moved);
  expect(storage.get('mivora.chat.chatsView')).toBe(JSON.stringify({ server: moved }));
});

test('a request that fails while the user switches servers is not sent to the other one', async () => {
  const { sent } = await startCore(pairedWithBoth({ [home]: 'https://lookup.test/where' }), ({ to }) =>
    to === 'https://lookup.test' ? { url: 'https://moved.test' } : 'down',
  );
  const { apiRequest } = await import('./request');
  const { switchPairing } = await import('~/core/servers/pairings');
  const { readCurrentPairing } = await import('~/core/servers/pairingStore');
  // Not awaited yet, so that the switch below happens while the request is still failing.
  const failing = outcome(apiRequest('POST', '/reply', { text: 'For home alone' }));
  await switchPairing(other);
  expect(await failing).toMatchObject({ status: 0 });
  // Sending the text again to whichever server is current by then would hand it to the wrong one.
  expect(sent.filter(({ path }) => path === '/reply').map(({ to }) => to)).toEqual([home]);
  expect(readCurrentPairing()?.server.base).toBe(other);
});

test('no credential leaves over plain http to a public host', async () => {
  const { sent } = await startCore({
    'mivora.chat.baseUrl': 'http://example.com:8781',
    'mivora.chat.device': JSON.stringify({ token: 'secret', server: { base: 'http://example.com:8781' } }),
  });
  const { apiRequest } = await import('./request');
  // The trail sends its lines to the server's log by itself, so it is tried here along with an
  // ordinary request.
  const { addTrail } = await import('~/core/native/mediaTrail');
  addTrail('tap');
  expect(await outcome(apiRequest('GET', '/dashboard'))).toMatchObject({ status: 0 });
  expect(sent).toEqual([]);
});

// A known code such as `off_network` has its own wording, which replaces the server's text.
// Without one the server's text is shown as it is, and `stale` makes a failure even of `ok: true`.
test.each([
  [{ ok: false, code: 'off_network', error: 'no' }, 'This device only works on the home network.'],
  [{ ok: false, error: 'Not now' }, 'Not now'],
  [{ ok: true, stale: true }, 'a newer change was made elsewhere'],
])('an answer of status 200 can be a failure: %o', async (answer, message) => {
  await startCore(pairedWithBoth(), () => answer);
  const { apiRequest } = await import('./request');
  expect(await outcome(apiRequest('POST', '/session/archive', { session: 't' }))).toEqual({ status: 200, message });
});

test('service and error names such as "constructor" are handled safely', async () => {
  // Plain objects inherit a `constructor`, so looking up such a name in one finds a function
  // instead of nothing.
  const services = [{ id: 'constructor', routes: ['/music'], allowed: true }];
  await startCore({ ...pairedWithBoth(), [`mivora.services.${home}`]: JSON.stringify({ services }) }, () => ({
    ok: false,
    code: 'constructor',
    error: 'Not now',
  }));
  const { apiRequest } = await import('./request');
  expect(await outcome(apiRequest('GET', '/music'))).toEqual({ status: 200, message: 'Not now' });
});

/** Music comes from the other server, which answers until it is `away`. The home server knows it by an address. */
async function startMusic(base = other) {
  // An object, so that a test can change `away` and the answers below see it.
  const state = { away: false };
  const services = [{ id: 'music', routes: ['/music', '/podcasts'], server: { base } }];
  const stored = {
    ...pairedWithBoth(),
    [`mivora.services.${home}`]: JSON.stringify({ services }),
    'mivora.chat.movedServers': JSON.stringify({ 'https://left.test': other }),
  };
  const core = await startCore(stored, ({ to }) => (to === other && state.away ? 'down' : {}));
  const { get, post, rawAnswer, whereChosen, whereShown } = await import('~/core/net/call');
  /** Which servers were asked, and whether one has answered. */
  const asked = async (request: () => Promise<unknown>) => {
    // Emptied first, so that the result names just the servers of this one request.
    core.sent.length = 0;
    const ended = await outcome(request());
    // The set merges a repeated try: requests to the other server twice and then to the home
    // server give `[other, home, true]`.
    return [...new Set(core.sent.map(({ to }) => to)), 'answer' in ended];
  };
  return {
    state,
    read: (path: string) => asked(() => get(path, rawAnswer)),
    // A change to something on the page goes to the server that it was shown from, and `add` below
    // goes to the one chosen for the service.
    change: () => asked(() => post('/music', {}, rawAnswer, whereShown)),
    add: () => asked(() => post('/music', {}, rawAnswer, whereChosen)),
  };
}

test('a service comes from its server, also when that is known by an address that it has left', async () => {
  expect(await (await startMusic('https://left.test')).read('/music')).toEqual([other, true]);
});

test('what a service has given to a page stays with its server, also while that is away', async () => {
  const { state, read, change, add } = await startMusic();
  // `/musicians` merely starts with the same letters as the route `/music`, so it is no part of
  // the service.
  expect(await read('/musicians')).toEqual([home, true]);
  expect(await read('/music')).toEqual([other, true]);
  state.away = true;
  // The page already has things from the other server, so even reads fail rather than mix in those
  // of the current one. `/podcasts` belongs to the same service and was not read before.
  for (const request of [() => read('/music'), () => read('/podcasts'), change, add]) {
    expect(await request()).toEqual([other, false]);
  }
  state.away = false;
  expect(await change()).toEqual([other, true]);
});

test('the current server stands in for reads of a page that has nothing else, and gets its changes, but nothing new', async () => {
  const { state, read, change, add } = await startMusic();
  state.away = true;
  // Nothing has been read yet, so the change goes to the service's own server and fails.
  expect(await change()).toEqual([other, false]);
  // The read tries the service's server first and then falls back. The query must not keep the
  // path from matching its route.
  expect(await read('/music?now=1')).toEqual([other, home, true]);
  expect(await change()).toEqual([home, true]);
  expect(await add()).toEqual([other, false]);
  state.away = false;
  expect(await change()).toEqual([home, true]);
  expect(await read('/music')).toEqual([other, true]);
  expect(await change()).toEqual([other, true]);
});

test('a page keeps its things when another server becomes the current one, until the next page opens', async () => {
  const { read, change } = await startMusic();
  const { notePageOpened, serviceServerFor } = await import('./routing/serviceServers');
  await read('/org');
  const { switchPairing } = await import('~/core/servers/pairings');
  await switchPairing(other);
  expect([serviceServerFor('/org'), serviceServerFor('/org', 'shown')]).toEqual([home, home]);
  // Started on the old page and finished on the next one, to test an answer that arrives late.
  const late = read('/org');
  notePageOpened();
  await late;
  // Choosing a server starts afresh with the new page, while what is shown still belongs to the
  // home server, which gave it.
  expect([serviceServerFor('/org'), serviceServerFor('/org', 'shown')]).toEqual([null, home]);
  expect(await change()).toEqual([other, true]);
});

test('a request without an answer ends in time, and is sent only once', async () => {
  const { sent } = await startCore(pairedWithBoth(), () => 'silent');
  const { apiRequest } = await import('./request');
  const endsAfter = async (method: string, path: string, limitMs?: number) => {
    sent.length = 0;
    const since = Date.now();
    const ended = apiRequest(method, path, method === 'POST' ? {} : undefined, { limitMs }).catch((error) => error);
    // Runs one timer at a time until none is left, so the clock stops at the one that ended the
    // request.
    while (vi.getTimerCount()) await vi.advanceTimersToNextTimerAsync();
    expect(await ended).toMatchObject({ status: 0, message: 'home.test is slow to answer. Try again in a moment' });
    // Unlike a GET that fails at once, one that ran out of time is not tried again.
    expect(sent).toHaveLength(1);
    return Date.now() - since;
  };
  // The default limit is 20 s for a GET and 30 s for a POST, and `limitMs` overrides it.
  expect(await endsAfter('GET', '/me')).toBe(20_000);
  expect(await endsAfter('POST', '/rename')).toBe(30_000);
  expect(await endsAfter('GET', '/me', 5_000)).toBe(5_000);
});

// A 503 with a JSON reason shows that the server runs and merely can't do this one thing, so it
// must not count as offline.
test.each([
  ['a proxy, which gives no reason', () => new Response('<h1>Unavailable</h1>', { status: 503 }), 'offline'],
  ['the server itself', () => Response.json({ ok: false, error: 'no speech-to-text' }, { status: 503 }), null],
])('two answers of status 503 by %s', async (_, reply, status) => {
  await startCore(pairedWithBoth(), reply);
  const { apiRequest } = await import('./request');
  const { serverStatus } = await import('./routing/serverStatus');
  for (let at = 0; at < 2; at++) await outcome(apiRequest('POST', '/transcribe', {}));
  expect(serverStatus(home)).toBe(status);
});

/** A response whose connection breaks before its end. */
const cutOff = () =>
  new Response(
    new ReadableStream({
      start(stream) {
        // The response itself arrives with status 200, and reading its body is what fails.
        stream.enqueue(new TextEncoder().encode('{"sessions": ['));
        stream.error(new TypeError('network error'));
      },
    }),
  );

// An empty body is read as an empty object. A list is valid JSON but not an answer, so it is
// refused like a web page. The status is 0, as it is unclear whether the change took effect.
test.each([
  ['a cut-off answer', cutOff, false],
  ['a web page', () => new Response('<!doctype html>'), false],
  ['a list', () => Response.json([]), false],
  ['nothing', () => new Response(''), true],
])('a change answered with %s', async (_, reply, isRead) => {
  await startCore(pairedWithBoth(), reply);
  const { apiRequest } = await import('./request');
  const unclear = { status: 0, message: 'The server’s answer could not be understood' };
  expect(await outcome(apiRequest('POST', '/reply', {}))).toEqual(isRead ? { answer: {} } : unclear);
});

test.each([
  ['that breaks off', cutOff],
  ['in whose place a network shows its own page', webPage],
])('an answer %s counts as lost, so that a read of it is worth another try', async (_, reply) => {
  await startCore(pairedWithBoth(), reply);
  const { apiRequest } = await import('./request');
  // `away` names the server whose answer was lost, here still at its known address.
  await expect(apiRequest('GET', '/contacts')).rejects.toMatchObject({ away: home });
});

test('a request for one server goes past services and chosen servers, and follows that server', async () => {
  const services = [{ id: 'music', routes: ['/music'], server: { base: other } }];
  const moved = 'https://moved.test';
  const { sent } = await startCore({
    ...pairedWithBoth(),
    [`mivora.services.${home}`]: JSON.stringify({ services }),
  });
  const { apiRequest } = await import('./request');
  const { applyServerMoved } = await import('./routing/moved');
  const { switchPairing } = await import('~/core/servers/pairings');
  // It keeps naming the old address, also after the move and the switch below.
  const ask = () => apiRequest('GET', '/music', undefined, { server: home });
  await ask();
  await applyServerMoved(home, moved);
  await ask();
  await switchPairing(other);
  await ask();
  expect(sent.map(({ to, token }) => [to, token])).toEqual([
    [home, 'home-token'],
    [moved, 'home-token'],
    [moved, 'home-token'],
  ]);
});

test('the current server can hand over its music, and nothing that grants or decides', async () => {
  // `/` and the empty route could cover every path if they were taken as prefixes, and `/shell`
  // and `/pair` would cover the paths below them that are tried here.
  const routes = ['/ask', '/shell', '/pair', '/', '', '/music'];
  const services = [{ id: 'all', routes, server: { base: other } }];
  const { sent } = await startCore({ ...pairedWithBoth(), [`mivora.services.${home}`]: JSON.stringify({ services }) });
  const { apiRequest } = await import('./request');
  for (const path of ['/ask', '/shell/signin', '/pair/approve', '/music']) {
    await apiRequest('POST', path, {}, { service: 'chosen' });
  }
  expect(sent.filter(({ to }) => to === other).map(({ path }) => path)).toEqual(['/music']);
});

test('the current server is asked at the address that the user typed, also by its own', async () => {
  const typed = 'https://typed.test';
  // The typed address differs from the one stored in the pairing. A request that names the latter
  // still means the current server, so it goes to the typed one with that pairing's token.
  const { sent } = await startCore({ ...pairedWithBoth(), 'mivora.chat.baseUrl': typed });
  const { apiRequest } = await import('./request');
  await apiRequest('GET', '/me', undefined, { server: home });
  expect(sent.map(({ to, token }) => [to, token])).toEqual([[typed, 'home-token']]);
});

test.each([
  ['the header of any answer', '/sessions/state', new Date(86_400_000), {}],
  ['the dashboard, where another site’s page can’t read that header', '/dashboard', undefined, { at: 86_400 }],
])('a server’s time is taken from %s', async (_, path, header, answer) => {
  // The device's clock is an hour ahead of the server's: 90,000 s against 86,400 s. The dashboard
  // gives seconds, which have to be multiplied by 1,000.
  vi.setSystemTime(90_000_000);
  const headers = new Headers(header && { Date: header.toUTCString() });
  await startCore(pairedWithBoth(), () => new Response(JSON.stringify(answer), { headers }));
  const { apiRequest } = await import('./request');
  const { serverTimeAt } = await import('./routing/serverClock');
  await apiRequest('GET', path, undefined, { server: other });
  // The home server was not asked, so its time is still that of the device.
  expect([home, other].map(serverTimeAt)).toEqual([90_000_000, 86_400_000]);
});
