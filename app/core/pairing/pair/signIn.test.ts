/*
 * Runs provider sign-in from the server's offer through to a stored pairing or a wait for
 * approval. Each test first calls `startCore` with the stored values and a function that supplies
 * the answers, then imports the modules under test. `signIn` plays the round trip: it starts a
 * sign-in, reads the query of the provider's URL and returns a `finish` that hands back a code
 * with that state. The sign-in left in storage links the two halves, so `finish` depends on what
 * the latest start wrote.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';
import { toBase64Url } from '~/lib/data/base64';
import { sha256 } from '~/lib/data/sha256';

const desk = 'https://desk.test';
/**
 * The `a=1` must survive, because `startSignIn` adds its parameters to the URL's existing query.
 */
const provider = { issuer: 'https://id.test', authorization_endpoint: 'https://id.test/sign-in?a=1', client_id: 'app' };

beforeEach(() => {
  vi.stubGlobal('navigator', { userAgent: 'Firefox/140.0' });
  vi.stubGlobal('location', { href: 'https://app.test/pairing' });
});

test('only a provider whose page is safe to open counts', async () => {
  const unsafe = [
    'javascript:alert(1)//',
    'http://id.test/',
    'data:text/html,x',
    ' javascript:alert(1)',
    '',
    undefined,
  ];
  const safe = ['https://id.test/', 'http://localhost:8080/'];
  const accounts = [...unsafe, ...safe].map((page) => ({ ...provider, authorization_endpoint: page }));
  // The account with an empty `client_id` has a good page but must still be dropped, without
  // spoiling the rest of the list.
  await startCore({}, () => ({ accounts: [...accounts, { ...provider, client_id: '' }], pair_request: true }));
  const { fetchEnrolAccounts, pairRequestOffered } = await import('./signIn');
  expect((await fetchEnrolAccounts(desk)).map((account) => account.authorization_endpoint)).toEqual(safe);
  expect(await pairRequestOffered(desk)).toBe(true);
  expect(await fetchEnrolAccounts('http://desk.test')).toEqual([]);
});

/** Goes to the provider and comes back. */
async function signIn({ keepCurrent = false } = {}) {
  const { finishSignIn, startSignIn } = await import('./signIn');
  const page = new URL(await startSignIn(desk, { ...provider, scopes: '' }, { keepCurrent }));
  const query = Object.fromEntries(page.searchParams);
  return { query, finish: (state = query.state ?? '') => finishSignIn('granted', state) };
}

test('a sign-in creates one pairing and revokes only the pairing it replaced', async () => {
  const old = (token: string, account: string) => ({ token, account, device_id: token, server: { base: desk } });
  const stored = {
    ...pairedWithBoth(),
    'mivora.chat.otherPairings': JSON.stringify([old('same', 'me@id.test'), old('colleague', 'you@id.test')]),
    'mivora.chat.signedOut': '1',
  };
  const { sent, storage } = await startCore(stored, () => ({ ok: true, token: 'new', account: 'me@id.test' }));
  const { query, finish } = await signIn({ keepCurrent: true });
  expect(query).toMatchObject({ a: '1', response_type: 'code', scope: 'openid email profile', prompt: 'login' });
  // Outside the native app, the state is random text, `~`, then the pairing page's address in
  // base64url.
  const [, page = ''] = query.state?.split('~') ?? [];
  expect(Buffer.from(page, 'base64url').toString()).toBe('https://app.test/pairing');

  expect((await finish()).server.base).toBe(desk);
  const posts = sent.filter(({ method }) => method === 'POST');
  expect(posts.map(({ path, token }) => [path, token])).toEqual([
    ['/enrol', ''],
    ['/me/signout', 'same'],
  ]);
  const enrolled = posts[0]?.body as { code_verifier: string } | undefined;
  // The provider got the hash and the server gets the verifier, so the two must match.
  expect(toBase64Url(await sha256(enrolled?.code_verifier ?? ''))).toBe(query.code_challenge);
  const { storedPairings } = await import('~/core/servers/pairings');
  expect(storedPairings().map(({ token }) => token)).toEqual(['home-token', 'new', 'colleague']);
  expect(storage.get('mivora.chat.baseUrl')).toBe(home);
  expect(storage.get('mivora.chat.signedOut')).toBeUndefined();
  // The first `finish` emptied the stored sign-in, so a result can't be used twice.
  await expect(finish()).rejects.toThrow('wasn’t started on this device');
});

test('a result for another sign-in, or one older than 15 minutes, is refused', async () => {
  const { sent } = await startCore({}, () => ({ ok: true, token: 'new' }));
  const refusal = 'wasn’t started on this device';
  await expect((await signIn()).finish('another')).rejects.toThrow(refusal);
  const late = await signIn();
  // One millisecond past the limit of 900,000, which itself still passes. Faking `Date` alone
  // leaves real timers running.
  vi.useFakeTimers({ now: Date.now() + 900_001, toFake: ['Date'] });
  await expect(late.finish()).rejects.toThrow(refusal);
  vi.useRealTimers();
  // The state and age are checked before the code is posted, so a refused result sends nothing.
  expect(sent).toEqual([]);
});

test('a sign-in that needs approval waits for the administrator', async () => {
  // The answer function reads this variable at each request, so later assignments change what the
  // server says.
  let answer: object | number = { ok: false, code: 'not_enrolled', request: { id: 'r1', secret: 's1' } };
  const { sent } = await startCore({}, () => answer);
  const { JoinPending } = await import('./signIn');
  const { readJoinPending, waitForJoin } = await import('./waits');
  const { finish } = await signIn();
  const pending = await finish().catch((error) => error);
  expect(pending).toBeInstanceOf(JoinPending);
  expect(readJoinPending()).toMatchObject({ base: desk, id: 'r1', secret: 's1' });

  answer = { ok: true, status: 'pending' };
  expect(await waitForJoin(pending.join)).toEqual({ status: 'pending' });
  expect(sent.at(-1)).toMatchObject({ path: '/enrol/wait', body: { request: 'r1', secret: 's1' } });
  answer = 502;
  expect(await waitForJoin(pending.join)).toMatchObject({ status: 'error' });
  answer = { ok: true, token: 'new' };
  expect(await waitForJoin(pending.join)).toMatchObject({ status: 'allowed', device: { server: { base: desk } } });
  expect(readJoinPending()).toBeNull();
});
