/*
 * Runs the pairing code against seeded storage, to check which server and credential are in use
 * after reading, switching, signing out, failed writes and changes by another tab. Each test that
 * needs pairings describes them in short form, and `start` stores them before it imports the
 * modules under test. Most then compare tokens, since these tell apart pairings that share a
 * server, together with the stored address, which is kept under a key of its own and has to agree
 * with the current pairing.
 */
import { expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';
import { startCore } from '~/core/net/testCore';

interface Some {
  token: string;
  base?: string;
  id?: string;
  account?: string;
  name?: string;
}

/**
 * Pairings without a `base` share one server. Fields left undefined vanish in the JSON, so the
 * schema's handling of absent fields is exercised too.
 */
const pairing = ({ token, base = 'https://desk.test', id, account, name }: Some) => ({
  token,
  account,
  server: { base, id, name },
});

/**
 * The first pairing becomes the current one and the rest the others; with an empty list no current
 * one is stored. `more` comes last, so it can add keys such as the address or the demo flag.
 */
async function start([current, ...others]: Some[], more: Record<string, string> = {}) {
  const core = await startCore({
    ...(current && { 'mivora.chat.device': JSON.stringify(pairing(current)) }),
    'mivora.chat.otherPairings': JSON.stringify(others.map(pairing)),
    ...more,
  });
  return { ...core, ...(await import('./pairings')), ...(await import('./pairingStore')) };
}

const boat = 'https://boat.test';

// Duplicates stay stored and are only marked as not in use. The flags are looked up by position,
// so `listPairings` must keep the order of `storedPairings`. In the last case "c" has no id, but
// it has the address of "a" and so counts as the same server, while "b" differs in address and
// stays in use.
test.each([
  [
    'one server under two accounts',
    [
      { token: 'a', account: 'A' },
      { token: 'b', account: 'B' },
    ],
    ['a'],
  ],
  [
    'addresses that differ in case and slash',
    [{ token: 'a' }, { token: 'b', base: boat }, { token: 'c', base: 'HTTPS://Boat.test/' }],
    ['a', 'b'],
  ],
  [
    'one id at two addresses',
    [
      { token: 'a', id: '1' },
      { token: 'b', base: boat, id: '1' },
    ],
    ['a'],
  ],
  ['an id on one side only', [{ token: 'a', id: '1' }, { token: 'b', base: boat }, { token: 'c' }], ['a', 'b']],
] as const)('of several pairings with a server one is in use: %s', async (_, pairings, inUse) => {
  const { listPairings, storedPairings } = await start([...pairings]);
  const tokens = storedPairings().map(({ token }) => token);
  expect(tokens).toEqual(pairings.map(({ token }) => token));
  expect(tokens.filter((_, at) => listPairings()[at]?.inUse)).toEqual(inUse);
});

// The third pairing has no name, so its host and port stand in. Its account is left out, because
// no other pairing shares that server.
test('a label names the user where two share a server, and the host where two servers share a name', async () => {
  const { listPairings, pairingLabel } = await start([
    { token: 'a', name: 'Desk', account: 'A' },
    { token: 'b', name: 'Desk', account: 'B' },
    { token: 'c', base: `${boat}:8781`, account: 'A' },
    { token: 'd', base: 'https://one.test', name: 'Twin' },
    { token: 'e', base: 'https://two.test', name: 'Twin' },
  ]);
  const labels = ['Desk · A', 'Desk · B', 'boat.test:8781', 'Twin · one.test', 'Twin · two.test'];
  expect(listPairings().map(pairingLabel)).toEqual(labels);
});

test('the demo sends no credential and uses none of the user’s servers', async () => {
  const { authHeaders, isPaired, serversInUse } = await start([{ token: 'a' }], { 'mivora.chat.demo': '1' });
  expect([authHeaders(), serversInUse(), isPaired()]).toEqual([{}, [], true]);
});

test('switching swaps servers, and the next one takes over after a sign-out', async () => {
  const { storage, switchPairing, storedPairings } = await start([{ token: 'a' }, { token: 'b', base: boat }]);
  const { signOutOf } = await import('~/core/pairing/forgetServer');
  const tokens = () => storedPairings().map(({ token }) => token);
  // This is the current server's address in another spelling, so there is nothing to switch and
  // the answer is false.
  expect(await switchPairing('https://DESK.test/')).toBe(false);
  expect(await switchPairing(boat)).toBe(true);
  expect([tokens(), storage.get('mivora.chat.baseUrl')]).toEqual([['b', 'a'], boat]);
  await signOutOf();
  await signOutOf();
  // The address is kept for pairing again.
  expect([tokens(), storage.get('mivora.chat.baseUrl')]).toEqual([[], 'https://desk.test']);
});

test.each([
  ['a longer address', { token: 'b', base: `${boat}:8781/home` }],
  ['a longer name', { token: 'b', base: 'https://b.test', name: 'The boat on the lake' }],
])('a full storage keeps every server with its own credential, and lets the user sign out: %s', async (_, next) => {
  // The address is stored from the start, because the full storage below measures each write
  // against the text already under its key.
  const { storage, readCurrentPairing, readOtherPairings, switchPairing } = await start([{ token: 'a' }, next], {
    'mivora.chat.baseUrl': 'https://desk.test',
  });
  const { signOutOf } = await import('~/core/pairing/forgetServer');
  const { serverStore } = await import('./serverStore');
  const loaded = serverStore('');
  loaded.set('kept');
  const before = [...storage];
  vi.mocked(localStorage.setItem).mockImplementation((key, text) => {
    if (text.length > (storage.get(key) ?? '').length) throw new Error('QuotaExceededError');
    storage.set(key, text);
  });
  await expect(switchPairing(next.base)).rejects.toThrow('storage is full');
  expect([[...storage], readCurrentPairing()?.token, loaded.get()]).toEqual([before, 'a', 'kept']);

  // Signing out has to work without room to grow. The next pairing does not fit in the current
  // one's place, so it stays among the others and none is current.
  await signOutOf();
  expect([readCurrentPairing(), readOtherPairings().map(({ token }) => token)]).toEqual([null, ['b']]);
});

// Several rows sit on either side of a limit: 172.31 is the last private block of its range and
// 100.127 the last of the shared one. A host that merely begins with a local name or address is
// refused.
test.each([
  ['https://desk.test', true],
  ['localhost:8781', true],
  ['http://desk', true],
  ['http://printer.local', true],
  ['http://172.31.0.1', true],
  ['http://172.32.0.1', false],
  ['http://100.64.0.1', true],
  ['http://100.128.0.1', false],
  ['http://[::1]:8781', true],
  ['http://[fd00::1]', true],
  ['http://[2001:db8::1]', false],
  ['http://desk.test', false],
  ['http://localhost.evil.test', false],
  ['http://10.0.0.1.evil.test', false],
  ['http://me@desk.test', false],
])('a credential may go to %s: %s', async (base, safe) => {
  const { isSafeBase } = await import('./serverBase');
  expect(isSafeBase(base)).toBe(safe);
});

test('the pairings keep their identity until they change, here or in another tab', async () => {
  const { storage, pairingStore, patchPairing, storedPairings } = await start([
    { token: 'a' },
    { token: 'b', base: boat },
  ]);
  const names: unknown[] = [];
  // Records one name for each notice, so a second notice for the same change would fail the test.
  pairingStore.subscribe(() => names.push(pairingStore.get().current?.name));
  const before = pairingStore.get();
  expect(pairingStore.get()).toBe(before);

  for (const one of storedPairings().slice(0, 1)) await patchPairing(one, { name: 'Phone' });
  expect([names, before.current?.name]).toEqual([['Phone'], '']);
  // Only the current pairing's text was rewritten, so the others are not parsed again and remain
  // the same array.
  expect(pairingStore.get().others).toBe(before.others);

  storage.set('mivora.chat.baseUrl', boat);
  storage.set('mivora.chat.device', JSON.stringify(pairing({ token: 'b', base: boat })));
  // State read in this turn is reused until a queued microtask drops it. The writes above bypass
  // `publish`, so the new values show only after this wait.
  await Promise.resolve();
  expect(pairingStore.get()).toMatchObject({ base: boat, current: { token: 'b' } });
});

test('an address that the user typed stays with its server, and never brings that one’s credential to another', async () => {
  const typed = 'http://192.168.1.5:8781';
  const { storage, readCurrentPairing, saveServerAddress, switchPairing, repairServerAddress } = await start(
    [{ token: 'a' }, { token: 'b', base: boat }],
    { 'mivora.chat.baseUrl': 'https://desk.test' },
  );
  // The address belongs to "b"; storing it for "a" would pair one server's token with the other's
  // address.
  await expect(saveServerAddress(boat)).rejects.toThrow('paired too');
  await saveServerAddress(typed);
  await switchPairing(boat);
  await switchPairing(typed);
  expect([storage.get('mivora.chat.baseUrl'), readCurrentPairing()?.token]).toEqual([typed, 'a']);

  // The app ended after it had stored only the new server's address.
  storage.set('mivora.chat.baseUrl', boat);
  // The current pairing is still "a", whose own record holds the typed address, so the repair goes
  // by the pairing and not by the address stored last.
  repairServerAddress();
  expect(storage.get('mivora.chat.baseUrl')).toBe(typed);
});

test('a phone shell without secure storage keeps its pairings as a browser does', async () => {
  installFakeShell();
  const { readCurrentPairing } = await start([{ token: 'a' }]);
  const { migrateSecureStorage } = await import('./secureStorage');
  // The pairing is already in ordinary storage when the migration runs, and has to be readable
  // afterwards.
  await migrateSecureStorage();
  expect(readCurrentPairing()?.token).toBe('a');
});
