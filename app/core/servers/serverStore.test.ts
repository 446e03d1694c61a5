/*
 * Checks which cached data survives a change of pairings. Each row starts with two paired servers,
 * fills one store of the current server and one merged store, applies its change, and compares
 * both stores with the row's two flags.
 */
import { expect, test, vi } from 'vitest';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';
import type { Pairing } from './pairingStore';

const changes = async () => ({
  ...(await import('./pairingStore')),
  ...(await import('./pairings')),
  ...(await import('~/core/pairing/forgetServer')),
});
type Changes = Awaited<ReturnType<typeof changes>>;

const current = (core: Changes) => core.readCurrentPairing() as Pairing;
/**
 * The former current pairing stays among the others, so no credential disappears and merged data
 * is kept.
 */
const pairAnother = (core: Changes) =>
  core.makeCurrent(
    { ...current(core), token: 'new', server: { name: '', base: 'https://new.test' } },
    core.storedPairings(),
  );
/**
 * `patchPairing` publishes without comparing the pairings before and after, so a changed token
 * alone resets nothing here.
 */
const renewToken = (core: Changes) => core.patchPairing(current(core), { token: 'x' });

test.each<[string, (core: Changes) => Promise<unknown> | null, boolean, boolean]>([
  ['switching servers', (core) => core.switchPairing(other), true, false],
  ['pairing another server', pairAnother, true, false],
  ['signing out', (core) => core.signOutOf(), true, true],
  ['the server moving', (core) => core.moveServer(current(core), 'https://moved.test', () => {}), false, false],
  ['a new token for the same server', renewToken, false, false],
])('%s resets the data of the current server: %s, and that of all: %s', async (_name, change, resets, resetsAll) => {
  await startCore(pairedWithBoth());
  const { mergedStore, sameServerCheck, serverStore } = await import('./serverStore');
  const merged = mergedStore('empty');
  merged.set('loaded');
  const store = serverStore('empty');
  store.set('loaded');
  // Records the value that subscribers see at the moment they are notified.
  const listener = vi.fn(store.get);
  store.subscribe(listener);
  const isSameServer = sameServerCheck();

  await change(await changes());
  expect([store.get(), isSameServer()]).toEqual(resets ? ['empty', false] : ['loaded', true]);
  expect(merged.get()).toBe(resetsAll ? 'empty' : 'loaded');
  // After a reset no notification may still show the old value; without one the listener must not
  // run at all.
  expect(new Set(listener.mock.results.map(({ value }) => value))).toEqual(new Set(resets ? ['empty'] : []));
});
