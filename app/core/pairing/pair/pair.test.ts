/*
 * Pairs with fake servers by code and checks which pairings are stored afterwards, in which order,
 * and which server gets which credential. A test first hands startCore its storage and a function
 * that answers requests, and imports the code under test after that. Many cases concern identity:
 * when a server that answers is a new one, when it is one already paired, and when the user has to
 * decide. In the last tests, pairing fails and must leave a usable message.
 */
import { expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

// The device name is made from this: it matches Linux among the platforms and Firefox among the
// browsers, which gives "Linux (Firefox)" in the requests below.
vi.stubGlobal('navigator', { userAgent: 'X11; Linux x86_64 Firefox/140.0' });

const desk = 'https://desk.test';
/**
 * The given fields come last, so a test can replace the token or add an identity.
 */
const answer = (fields: object = {}) => ({ ok: true, token: 'desk-token', device_id: 'd1', ...fields });

/** The servers of the stored pairings, the current one first. */
const storedBases = async () =>
  (await import('~/core/servers/pairings')).listPairings().map(({ server }) => server.base);

test('a code creates a pairing, and the previous server stays paired', async () => {
  const welcome = { title: 'Hello', text: 'Mind the step.' };
  // The empty address leaves the one that was typed in use. The lookup is plain http, so the one
  // from the link is stored instead, and the picture below is dropped for the same reason.
  const server = { name: 'Desk', base: '', lookup: 'http://find.test' };
  const { sent, storage } = await startCore({ ...pairedWithBoth(), 'mivora.chat.demo': '1' }, () =>
    answer({ server, server_id: 'desk-1', welcome, picture: 'http://desk.test/me.png' }),
  );
  const { pairWithCode } = await import('./pair');
  // A name without a scheme is tried as plain http, which is refused outside the user's own
  // network. That happens before anything is sent, so the code is not used up.
  const paired = await pairWithCode({ server: 'desk.test', code: ' ABCD ', lookup: 'https://find.test' }).catch(String);
  expect(paired).toMatch('Plain http only works on your own network');
  expect(sent).toEqual([]);

  // The slash after the address and the spaces around the code must not reach the server or the
  // storage.
  expect(await pairWithCode({ server: `${desk}/`, code: ' ABCD ', lookup: 'https://find.test' })).toMatchObject({
    name: 'Linux (Firefox)',
    server: { name: 'Desk', base: desk, id: 'desk-1', lookup: 'https://find.test' },
    picture: undefined,
  });
  const body = { code: 'ABCD', device: 'Linux (Firefox)' };
  // The token is empty: a server that is being paired gets no credential of the ones paired
  // before.
  expect(sent[0]).toEqual({ to: desk, method: 'POST', path: '/pair', token: '', body });
  expect(await storedBases()).toEqual([desk, home, other]);
  // Pairing with a real server also ends the demo.
  expect(storage.get('mivora.chat.demo')).toBeUndefined();
  expect(JSON.parse(storage.get('mivora.chat.welcome') ?? '')).toEqual({ base: desk, ...welcome });
});

test('a pairing replaces only an older one of the same user', async () => {
  let account = 'a@desk.test';
  let token = 'first';
  await startCore(pairedWithBoth(), () => answer({ account, token }));
  const { pairWithCode } = await import('./pair');
  const { storedPairings } = await import('~/core/servers/pairings');
  const { readCurrentPairing } = await import('~/core/servers/pairingStore');
  const tokens = () => storedPairings().map((pairing) => pairing.token);
  await pairWithCode({ server: desk, code: 'ABCD' });
  [account, token] = ['b@desk.test', 'second'];
  // Another user of the same server, so the first pairing stays. It is the current server itself,
  // and keepCurrent doesn't keep the new pairing from coming first.
  await pairWithCode({ server: desk, code: 'ABCD' }, '', { keepCurrent: true });
  expect(tokens()).toEqual(['second', 'first', 'home-token', 'other-token']);
  // The same user as the first, despite the capital letter and the space: "third" replaces
  // "first", and "second" stays.
  [account, token] = ['A@desk.test ', 'third'];
  await pairWithCode({ server: desk, code: 'ABCD' });
  expect(tokens()).toEqual(['third', 'second', 'home-token', 'other-token']);

  [account, token] = ['', 'fourth'];
  // This one is at another server, so keepCurrent holds: "third" stays current and "fourth" comes
  // right after it.
  await pairWithCode({ server: 'https://boat.test', code: 'ABCD' }, '', { keepCurrent: true });
  expect(readCurrentPairing()?.token).toBe('third');
  expect(tokens()).toEqual(['third', 'fourth', 'second', 'home-token', 'other-token']);
});

const lan = 'http://192.168.1.5:8781';
const vpn = 'http://100.64.0.9:8781';
const phone = 'http://127.0.0.1:8781';

// Each row has the address that was typed, the one that the server names for itself, and the one
// that is stored. The named one wins if a server answers there. It loses if nothing answers, if
// the answer is a 404, if it would replace https with plain http, or if either address is the
// device's own.
test.each([
  [lan, 'https://new.test/', 'https://new.test'],
  [lan, vpn, vpn],
  [lan, 'https://away.test', lan],
  [lan, 'https://site.test', lan],
  [lan, 'http://localhost:8781', lan],
  [desk, lan, desk],
  [phone, lan, phone],
])('a server that was paired at %s and calls itself %s is reached at %s', async (server, base, reached) => {
  // Here "down" means no answer at all, and a number is the HTTP status. Hosts that aren't listed
  // answer as a server would.
  const others: Record<string, 'down' | number> = { 'https://away.test': 'down', 'https://site.test': 404 };
  // Another server is already paired at localhost. One on the network that calls itself localhost
  // must neither replace it nor raise a claim to be it.
  const local = 'http://localhost:8781';
  const stored = { 'mivora.chat.otherPairings': JSON.stringify([{ token: 'local-token', server: { base: local } }]) };
  await startCore(stored, ({ to }) => others[to] ?? answer({ server: { base } }));
  const { pairWithCode } = await import('./pair');
  const paired = await pairWithCode({ server, code: 'ABCD' });
  expect([paired.server.base, paired.claim]).toEqual([reached, undefined]);
  expect(await storedBases()).toEqual([reached, local]);
});

const lookup = 'https://find.test';

// Each row has what the new server shares with the paired one, the address and id that it names,
// and the address that it gets once the user agrees. Where it names home's address, it stays at
// desk, since nothing answers at home.
test.each([
  ['address and id', { base: home }, 'home-1', desk],
  ['address', { base: home }, undefined, desk],
  ['id', { base: 'https://new.test' }, 'home-1', 'https://new.test'],
])(
  'a new server with a paired one’s %s stays apart, until the user says that they are one',
  async (_, server, id, newBase) => {
    const stored = { token: 'home-token', server: { base: home, id: 'home-1', name: 'Home', lookup } };
    const { sent } = await startCore(
      { ...pairedWithBoth(), 'mivora.chat.device': JSON.stringify(stored) },
      ({ to }) => {
        // The paired server's own lookup points to the new one, which makes the two look even more
        // alike.
        if (to === lookup) return { url: desk };
        return to === home ? 'down' : answer({ server, server_id: id });
      },
    );
    const { pairWithCode } = await import('./pair');
    const { apiRequest } = await import('~/core/net/request');
    const { storedPairings } = await import('~/core/servers/pairings');
    const pairings = () => storedPairings().map(({ token, server }) => [token, server.base, server.id]);
    const { claim } = await pairWithCode({ server: desk, code: 'ABCD' });
    // Home is down, so this request could lead the app through the lookup to desk. The next check
    // proves that no credential went anywhere but home before the user agreed.
    await apiRequest('GET', '/me', undefined, { server: home }).catch(() => {});
    expect(sent.filter(({ to, token }) => token && to !== home).map(({ token }) => token)).toEqual([]);
    const others = ['other-token', other, undefined];
    // Until then, the new pairing has the typed address and no id, even where the answer named
    // others.
    expect(pairings()).toEqual([['desk-token', desk, undefined], ['home-token', home, 'home-1'], others]);

    expect(claim).toMatchObject({ known: { server: { name: 'Home' } }, newBase });
    await claim?.accept();
    // Accepting merges the two: the old credential is gone, and the new pairing takes the named
    // id.
    expect(pairings()).toEqual([['desk-token', newBase, id], others]);
    // Whatever still asks for the old address now reaches the new server, with the new credential.
    await apiRequest('GET', '/me', undefined, { server: home });
    expect(sent.at(-1)).toMatchObject({ to: newBase, token: 'desk-token' });
  },
);

test('a server that gives the same credential again is the paired one, at another address', async () => {
  const stored = { token: 'desk-token', server: { base: home, id: 'home-1', name: 'Home' } };
  await startCore({ ...pairedWithBoth(), 'mivora.chat.device': JSON.stringify(stored) }, () =>
    answer({ server_id: 'home-1' }),
  );
  const { pairWithCode } = await import('./pair');
  const { storedPairings } = await import('~/core/servers/pairings');
  // The second round pairs the server again at the address it already has, which must not add a
  // second entry.
  for (const options of [{ keepCurrent: true }, {}]) {
    expect(await pairWithCode({ server: desk, code: 'ABCD' }, '', options)).not.toHaveProperty('claim');
    expect(storedPairings().map(({ token, server }) => [token, server.base])).toEqual([
      ['desk-token', desk],
      ['other-token', other],
    ]);
  }
});

const moved = 'https://moved.test';

// Both ways leave the paired server at the new address with its credential. In the second, the
// user's address is saved first, and then the account is asked for there.
test.each([
  ['has moved', async () => (await import('~/core/net/routing/moved')).applyServerMoved(home, moved)],
  [
    'was found at another one that the user typed',
    async () => {
      await (await import('~/core/servers/pairings')).saveServerAddress(moved);
      await (await import('~/core/api/account/account')).fetchMe(moved);
    },
  ],
])('a server that %s stays paired, and a new one at its old address gets its own requests', async (_, leave) => {
  const { sent } = await startCore(pairedWithBoth(), () => answer());
  const { apiRequest } = await import('~/core/net/request');
  const { switchPairing } = await import('~/core/servers/pairings');
  const { pairWithCode } = await import('./pair');
  await leave();
  await pairWithCode({ server: home, code: 'ABCD' });
  // The old address now means the new server. Were it still redirected, the request would go to
  // the moved one.
  await apiRequest('GET', '/music', undefined, { server: home });
  expect(sent.at(-1)).toMatchObject({ to: home, token: 'desk-token' });
  await switchPairing(moved);
  await apiRequest('GET', '/music');
  expect(sent.at(-1)).toMatchObject({ to: moved, token: 'home-token' });
});

// Run with and without keepCurrent, because the new server takes over the address in both cases
// but becomes the current one only without it.
test.each([{}, { keepCurrent: true }])(
  'a new server at the address that another one has left takes nothing from it, and that one is found: %o',
  async (options) => {
    const stored = { token: 'home-token', server: { base: home, id: 'home-1', name: 'Home', lookup } };
    const { sent } = await startCore(
      { ...pairedWithBoth(), 'mivora.chat.device': JSON.stringify(stored) },
      ({ to }) => {
        if (to === lookup) return { url: moved };
        // Names under .invalid never resolve, so nothing answers there, and the old server has to
        // be found through its lookup.
        return to.endsWith('.invalid') ? 'down' : answer({ server_id: 'new-1' });
      },
    );
    const { holdServer, linkedServer, serverKeyAt } = await import('~/core/net/routing/byServer');
    const { keepForm, readUnfinished } = await import('~/core/pairing/unfinished');
    const { apiRequest } = await import('~/core/net/request');
    const { pairWithCode } = await import('./pair');
    // Both are taken before the address changes hands. They have to go on meaning the old server,
    // though the plain address will mean the new one.
    const find = holdServer(home);
    const inLink = serverKeyAt(home);
    keepForm(home, 'preset', { text: 'For home' });

    // The ids differ, new-1 and home-1, so the shared address alone doesn't make the user decide.
    expect(await pairWithCode({ server: home, code: 'ABCD' }, '', options)).not.toHaveProperty('claim');
    // A form that was begun for the old server must not turn up at the new one.
    expect(readUnfinished(home).forms).toEqual({});
    await apiRequest('GET', '/me', undefined, { server: find() });
    expect(sent.at(-1)).toMatchObject({ to: moved, token: 'home-token' });
    expect(readUnfinished(find()).forms).toEqual({ preset: { text: 'For home' } });
    await apiRequest('GET', '/me', undefined, { server: home });
    expect(sent.at(-1)).toMatchObject({ to: home, token: 'desk-token' });
    // The key from before leads to the old server's new address, a key made now to the new server,
    // and an address that was not involved to itself.
    expect([inLink, serverKeyAt(home), other].map(linkedServer)).toEqual([moved, home, other]);
    const bases = options.keepCurrent ? [moved, home, other] : [home, moved, other];
    expect(await storedBases()).toEqual(bases);
  },
);

test('a server that claims to be two paired ones is neither', async () => {
  // The id belongs to one paired server and the address in the answer to the other. As they
  // contradict each other, no claim is made and all three stay apart.
  const stored = { token: 'home-token', server: { base: home, id: 'home-1' } };
  await startCore({ ...pairedWithBoth(), 'mivora.chat.device': JSON.stringify(stored) }, () =>
    answer({ server: { base: other }, server_id: 'home-1' }),
  );
  const { pairWithCode } = await import('./pair');
  expect((await pairWithCode({ server: desk, code: 'ABCD' })).claim).toBeUndefined();
  expect(await storedBases()).toEqual([desk, home, other]);
});

// Each row has an answer and the error that it leads to. Status 0 means that nothing answered. A
// refusal inside a successful response keeps status 200 and the server's own words, and an answer
// that is ok but has no token counts as not understood.
test.each([
  ['down', { status: 0, message: `Could not reach ${desk}` }],
  [404, { status: 404, code: '' }],
  [
    { ok: false, error: 'no more', code: 'used' },
    { status: 200, message: 'no more', code: 'used' },
  ],
  [{ ok: true }, { status: 200, message: 'The server’s answer could not be understood' }],
] as const)('an answer of %j pairs nothing', async (reply, error) => {
  await startCore({}, () => reply);
  const { pairWithCode } = await import('./pair');
  const failure = await pairWithCode({ server: desk, code: 'ABCD' }).catch((failed) => failed);
  expect(failure).toMatchObject(error);
  expect(await storedBases()).toEqual([]);
});

// Each row has the page's protocol, the server and the message. Browsers block plain http requests
// from an https page, so the message gives that reason. They exempt localhost, and neither an
// https server nor an http page is affected, so those get the plain message.
test.each([
  ['https:', 'http://desk.tail.ts.net:8781', /browsers keep such pages from plain http/],
  ['https:', 'http://desk', /browsers keep such pages from plain http/],
  ['https:', 'http://localhost:8781', /^Could not reach \S+$/],
  ['https:', desk, /^Could not reach \S+$/],
  ['http:', 'http://192.168.1.5', /^Could not reach \S+$/],
])('a page that came over %s and gets no answer from %s says why', async (protocol, server, why) => {
  vi.stubGlobal('location', new URL(`${protocol}//app.test`));
  await startCore({ 'mivora.chat.baseUrl': desk }, () => 'down');
  const { pairWithCode } = await import('./pair');
  await expect(pairWithCode({ server, code: 'ABCD' })).rejects.toThrow(why);
  vi.stubGlobal('location', undefined);
});
