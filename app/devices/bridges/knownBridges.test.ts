/*
 * Tests the bridge cache, the banners and the local changes laid over what a server reports, using
 * a test core paired with two servers. Each test starts the core before it imports the module,
 * whose stores are created on loading. Repeated reads go through forgetting the cached answer, so
 * that the server is asked again.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

afterEach(() => void vi.useRealTimers());

test('each server’s bridges are asked for once a minute, failures included', async () => {
  let isAway = true;
  const { sent } = await startCore(pairedWithBoth(), ({ to }) => (to === other && isAway ? 500 : { bridges: [] }));
  const { forgetBridges, loadBridges } = await import('./knownBridges');
  vi.useFakeTimers();
  const running = loadBridges(other);
  // The request has no answer time yet, so its entry stays and the next load shares its promise.
  forgetBridges(other);
  expect(await Promise.all([running, loadBridges(other), loadBridges(home)])).toEqual([null, null, []]);
  vi.advanceTimersByTime(59_999);
  expect(await loadBridges(other)).toBeNull();
  // Four loads sent two requests, one per server: the failure of one is remembered without
  // affecting the other.
  expect(sent.map(({ to }) => to)).toEqual([other, home]);

  // At exactly 60,000 ms the answer no longer counts as fresh.
  vi.advanceTimersByTime(1);
  isAway = false;
  expect(await loadBridges(other)).toEqual([]);
});

test('a banner is dismissed for one server, and comes back at local midnight', async () => {
  vi.useFakeTimers({ now: new Date(2031, 2, 4, 23, 59) });
  await startCore(pairedWithBoth());
  const { dismissForToday, isDismissedToday } = await import('./knownBridges');
  dismissForToday(other, 'signal');
  // With two servers in use, the key of a banner includes its server, so the same bridge on the
  // other one still shows.
  expect([isDismissedToday(other, 'signal'), isDismissedToday(home, 'signal')]).toEqual([true, false]);
  vi.advanceTimersByTime(60_000);
  expect(isDismissedToday(other, 'signal')).toBe(false);
});

test('a bridge shows as its server has answered new keys, until a read knows more', async () => {
  let read = { id: 'chat', reachable: false, error: 'Wrong keys', setup: {} };
  await startCore(pairedWithBoth(), () => ({ bridges: [read] }));
  const { forgetBridges, loadBridges, noteSetUp } = await import('./knownBridges');
  const shown = async () => {
    forgetBridges(home);
    return (await loadBridges(home))?.[0];
  };
  const before = await shown();
  if (!before) throw new Error('no bridge');
  // The noted answer replaces a read only while that read equals the one from before. The same
  // 'Wrong keys' is therefore hidden, but 'Starting' is news and shows as it is.
  noteSetUp(home, { ...before, reachable: true, error: '' });
  expect(await shown()).toMatchObject({ reachable: true, error: '' });
  read = { ...read, error: 'Starting' };
  expect(await shown()).toMatchObject({ reachable: false, error: 'Starting' });
});

test('an account that was just signed in to is connecting until its server lists it', async () => {
  const account = (id: string, state: string) => ({ id, state });
  let logins = [account('ada', 'LOGGED_OUT')];
  await startCore(pairedWithBoth(), () => ({ bridges: [{ id: 'chat', name: 'Chat', logins }] }));
  const { forgetBridges, loadBridges, noteSignedIn } = await import('./knownBridges');
  const read = async () => {
    forgetBridges(home);
    const [bridge] = (await loadBridges(home)) ?? [];
    if (!bridge) throw new Error('no bridge');
    return bridge;
  };
  const shown = async () => (await read()).logins.map(({ id, state }) => `${id} ${state}`);
  vi.useFakeTimers();
  // One login has lapsed, so that one is marked as connecting and no entry is added.
  noteSignedIn(home, await read());
  vi.advanceTimersByTime(1);
  expect(await shown()).toEqual(['ada CONNECTING']);
  logins = [account('ada', 'CONNECTED')];
  expect(await shown()).toEqual(['ada CONNECTED']);

  // Now nothing has lapsed, so this must be a new account. It is added with an empty id, hence the
  // leading space in ' CONNECTING'.
  noteSignedIn(home, await read());
  vi.advanceTimersByTime(1);
  expect(await shown()).toEqual(['ada CONNECTED', ' CONNECTING']);
  // The server now lists two logins where there was one before, so the placeholder gives way to
  // the real account.
  logins = [...logins, account('work', 'CONNECTED')];
  expect(await shown()).toEqual(['ada CONNECTED', 'work CONNECTED']);
});
