import { expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

vi.stubGlobal('navigator', { userAgent: 'X11; Linux x86_64 Firefox/140.0' });

const desk = 'https://desk.test';
const answer = (fields: object = {}) => ({ ok: true, token: 'desk-token', device_id: 'd1', ...fields });

/** The servers of the stored pairings, the current one first. */
const stored = async () => (await import('~/core/pairing/pairings')).listPairings().map(({ server }) => server.base);

test('a code creates a pairing, and the previous server stays paired', async () => {
  const welcome = { title: 'Hello', text: 'Mind the step.' };
  const server = { name: 'Desk', base: '', lookup: 'http://find.test' };
  const { sent, storage } = await startCore({ ...pairedWithBoth(), 'mivora.chat.demo': '1' }, () =>
    answer({ server, server_id: 'desk-1', welcome, picture: 'http://desk.test/me.png' }),
  );
  const { pairWithCode } = await import('./pair');
  const paired = await pairWithCode({ server: 'desk.test', code: ' ABCD ', lookup: 'https://find.test' }).catch(String);
  expect(paired).toMatch('Plain http only works on your own network');
  expect(sent).toEqual([]);

  expect(await pairWithCode({ server: `${desk}/`, code: ' ABCD ', lookup: 'https://find.test' })).toMatchObject({
    name: 'Linux (Firefox)',
    server: { name: 'Desk', base: desk, id: 'desk-1', lookup: 'https://find.test' },
    picture: undefined,
  });
  const body = { code: 'ABCD', device: 'Linux (Firefox)' };
  expect(sent[0]).toEqual({ to: desk, method: 'POST', path: '/pair', token: '', body });
  expect(await stored()).toEqual([desk, home, other]);
  expect(storage.get('mivora.chat.demo')).toBeUndefined();
  expect(JSON.parse(storage.get('mivora.chat.welcome') ?? '')).toEqual({ base: desk, ...welcome });
});

test('a pairing replaces only an older one of the same user', async () => {
  let account = 'a@desk.test';
  let token = 'first';
  await startCore(pairedWithBoth(), () => answer({ account, token }));
  const { pairWithCode } = await import('./pair');
  const { readCurrentPairing, storedPairings } = await import('~/core/pairing/pairings');
  const tokens = () => storedPairings().map((pairing) => pairing.token);
  await pairWithCode({ server: desk, code: 'ABCD' });
  [account, token] = ['b@desk.test', 'second'];
  await pairWithCode({ server: desk, code: 'ABCD' }, '', { keepCurrent: true });
  expect(tokens()).toEqual(['second', 'first', 'home-token', 'other-token']);
  [account, token] = ['A@desk.test ', 'third'];
  await pairWithCode({ server: desk, code: 'ABCD' });
  expect(tokens()).toEqual(['third', 'second', 'home-token', 'other-token']);

  [account, token] = ['', 'fourth'];
  await pairWithCode({ server: 'https://boat.test', code: 'ABCD' }, '', { keepCurrent: true });
  expect(readCurrentPairing()?.token).toBe('third');
  expect(tokens()).toEqual(['third', 'fourth', 'second', 'home-token', 'other-token']);
});

test.each([
  ['http://desk.public.test', desk],
  ['http://192.168.1.5:8781/', 'http://192.168.1.5:8781'],
  ['https://new.test/', 'https://new.test'],
])('a server that calls itself %s is asked at %s', async (base, asked) => {
  await startCore({}, () => answer({ server: { base } }));
  const { pairWithCode } = await import('./pair');
  expect((await pairWithCode({ server: desk, code: 'ABCD' })).server.base).toBe(asked);
  expect(await stored()).toEqual([asked]);
});

test('a server that claims another server’s address does not replace it', async () => {
  const boat = { token: 'boat-token', server: { base: 'https://boat.test', id: 'boat-1' } };
  await startCore({ 'mivora.chat.device': JSON.stringify(boat) }, () => answer({ server: boat.server }));
  const { pairWithCode } = await import('./pair');
  await pairWithCode({ server: desk, code: 'ABCD' });
  expect(await stored()).toEqual([desk, 'https://boat.test']);
});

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
  expect(await stored()).toEqual([]);
});
