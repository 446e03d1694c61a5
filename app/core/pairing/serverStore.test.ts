/*
 * Checks that a `serverStore` falls back to its initial value, and an earlier `sameServerCheck`
 * turns false, when the user switches or signs out, but not when the same server moves or renews
 * its token.
 */
import { expect, test, vi } from 'vitest';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';

const changes = async () => ({ ...(await import('./pairings')), ...(await import('./forgetServer')) });
type Changes = Awaited<ReturnType<typeof changes>>;

test.each<[string, (core: Changes) => Promise<unknown> | null, boolean]>([
  ['switching servers', (core) => core.switchPairing(other), true],
  ['signing out', (core) => core.signOutOf(), true],
  ['the server moving', (core) => core.moveCurrentServer('https://moved.test'), false],
  ['a new token for the same server', (core) => core.patchPairing(undefined, (now) => ({ ...now, token: 'x' })), false],
])('%s resets a server store: %#', async (_name, change, resets) => {
  await startCore(pairedWithBoth());
  const { sameServerCheck, serverStore } = await import('./serverStore');
  const store = serverStore('empty');
  store.set('loaded');
  // Records what a subscriber reads at the moment it is notified, so a stale "loaded" would show
  // up.
  const listener = vi.fn(store.get);
  store.subscribe(listener);
  const isSameServer = sameServerCheck();

  await change(await changes());
  expect([store.get(), isSameServer()]).toEqual(resets ? ['empty', false] : ['loaded', true]);
  // The set ignores repeated notifications; without a reset there must be none.
  expect(new Set(listener.mock.results.map(({ value }) => value))).toEqual(new Set(resets ? ['empty'] : []));
});
