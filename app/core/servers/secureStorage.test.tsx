/*
 * Runs the secure storage code against a fake phone shell whose calls fail in chosen ways, to
 * check that pairings survive while the storage is busy or locked. The `stored` map is what the
 * phone holds, while `locked` and `failingOnce` decide which calls throw. The second test goes on
 * with the shell and map as the first left them.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

const pairing = (token: string) => ({ token, server: { base: `https://${token}.test` } });

const stored = new Map([
  ['mivora.chat.device', JSON.stringify(pairing('desk'))],
  ['mivora.chat.otherPairings', JSON.stringify([pairing('boat')])],
]);
let locked = 'mivora.chat.otherPairings';
const failingOnce = new Set(['get mivora.chat.device', 'set mivora.chat.joinPending']);

function attempt(call: string): void {
  // `delete` returns true only the first time, so a listed call throws once and its retry gets
  // through.
  if (failingOnce.delete(call)) throw new Error('not ready');
}

installFakeShell({
  SecureStore: {
    get: ({ key }: { key: string }) => {
      attempt(`get ${key}`);
      // Throws on every attempt, so `askAgain` uses up its three tries and the key stays unread.
      if (key === locked) throw new Error('locked');
      return { value: stored.get(key) };
    },
    set: ({ key, value }: { key: string; value: string }) => {
      attempt(`set ${key}`);
      stored.set(key, value);
    },
    remove: ({ key }: { key: string }) => void stored.delete(key),
  },
});

test('credentials go to the phone’s secure storage, and are not lost when it fails for a while', async () => {
  // The phone already holds desk, which wins over this copy; joinPending exists only here and must
  // be moved.
  localStorage.setItem('mivora.chat.device', JSON.stringify(pairing('older')));
  localStorage.setItem('mivora.chat.joinPending', JSON.stringify({ base: 'b', id: 'i', secret: 's' }));
  localStorage.setItem('mivora.chat.token', 'retired');
  const { migrateSecureStorage } = await import('./secureStorage');
  const { listPairings } = await import('./pairings');
  const { pairingAnswer, storePairingAnswer } = await import('~/core/pairing/pair/storeAnswer');
  const { readJoinPending } = await import('~/core/pairing/pair/waits');
  const bases = () => listPairings().map(({ server }) => server.base);

  await migrateSecureStorage();
  expect(localStorage).toHaveLength(0);
  expect(readJoinPending()?.secret).toBe('s');
  expect(stored.get('mivora.chat.joinPending')).toContain('"secret":"s"');
  // boat is absent because its list is still unread, not because it is empty.
  expect(bases()).toEqual(['https://desk.test']);

  locked = '';
  failingOnce.add('set mivora.chat.device');
  const answer = v.parse(pairingAnswer, { token: 'new' });
  await storePairingAnswer(answer, { base: 'https://new.test', device: 'Phone' });
  // boat can appear only if the unread list was read again before the new one was written over it.
  expect(bases()).toEqual(['https://new.test', 'https://desk.test', 'https://boat.test']);
  expect(JSON.parse(stored.get('mivora.chat.otherPairings') ?? '')).toHaveLength(2);
  expect(stored.get('mivora.chat.device')).toContain('"new"');
  expect(failingOnce).toEqual(new Set());
});

test('the pending sign-in state is stored securely too', async () => {
  const { startSignIn } = await import('~/core/pairing/pair/signIn');
  const account = {
    issuer: '',
    authorization_endpoint: 'https://id.test',
    client_id: 'app',
    scopes: '',
    signup: undefined,
  };
  await startSignIn('https://desk.test', account);
  expect(localStorage.getItem('mivora.chat.authPending')).toBeNull();
  expect(stored.get('mivora.chat.authPending')).toContain('verifier');
});
