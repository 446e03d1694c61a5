/*
 * Runs the companion modules against a scripted companion or plain callbacks, checking waiting,
 * version gates, network capabilities, the access request and media caching. The tests start the
 * core first and only then import the modules under test. Where a companion is played, its
 * `answers` can be swapped mid-test and `took` shows which requests reached it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';
import { playCompanion, ready } from '~/core/phone/testCompanion';

// Fake timers also replace `Date`, so the retry deadline and the elapsed times below move only
// when a test advances the clock.
beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

/**
 * Uneven on purpose: login 1 names no network and falls back to `meta`, `whatsapp` has neither
 * capabilities nor a login, and `sideways` and `robot` are values the parsers don't know.
 */
const status = {
  network: 'meta',
  networks: [
    { id: 'meta', name: 'Messenger', capabilities: { mute: 'both', pin: 'sideways', read: 'sideways' } },
    { id: 'whatsapp' },
  ],
  logins: [
    { id: '1', remote_name: 'Ada', account_kind: 'work', state: { state_event: 'CONNECTED' } },
    { id: '2', network: 'instagram', account_kind: 'robot' },
  ],
};

/**
 * The wording matters: `untilStarted` retries only errors that match its "connection refused" or
 * "no such file or directory" pattern.
 */
const refuse = () => {
  throw new Error('connect failed: Connection refused');
};

test('a companion that is still starting is waited for, but not for ever', async () => {
  await startCore(pairedWithBoth());
  const { waitForCompanion } = await import('./starting');
  const since = Date.now();
  const ask = vi.fn(async () => (Date.now() - since < 10_000 ? refuse() : 'there'));
  const asked = waitForCompanion(ask);
  // The waits double from 500 ms up to 4,000, so the calls fall at 0, 500, 1,500, 3,500 and 7,500
  // ms; the sixth, at 11,500, is the first after the 10 seconds of refusals.
  await vi.advanceTimersByTimeAsync(11_499);
  expect(ask).toHaveBeenCalledTimes(5);
  await vi.advanceTimersByTimeAsync(1);
  expect(await asked).toBe('there');

  const given = waitForCompanion(async () => refuse()).catch((error) => [Date.now() - since, error.message]);
  await vi.advanceTimersByTimeAsync(40_000);
  // The second wait starts at 11,500. Its call at 27,500 ms is the last, because another 4,000
  // would pass the 30,000 limit, and the original error comes through.
  expect(await given).toEqual([11_500 + 27_500, 'connect failed: Connection refused']);
  // Any other error rejects at once, so no time has to be advanced here.
  await expect(waitForCompanion(async () => Promise.reject(new Error('busy')))).rejects.toThrow('busy');
});

test('features an older companion lacks are not offered, and a server rule disables it entirely', async () => {
  const companion = playCompanion({ state: { ...ready, version: 4 }, status, signOut: status, backupStatus: {} });
  await startCore(pairedWithBoth());
  const { canPhoneSignOut, phoneAccounts, phoneSignIn, phoneSignOut } = await import('./accounts');
  const { phoneBackupNow, phoneBackupStatus } = await import('./backup');
  const { hasPhoneMatrix, phoneMatrixStatus } = await import('./matrix');
  const { canApplyPhoneSettings } = await import('./settings');
  const { setDeviceRules } = await import('~/core/native/rules');
  expect([await canPhoneSignOut(), await canApplyPhoneSettings(), await hasPhoneMatrix()]).toEqual([
    false,
    false,
    false,
  ]);
  // Version 4 is just enough for the backup status, and the empty answer parses to defaults.
  expect(await phoneBackupStatus()).toMatchObject({ running: false });
  expect([await phoneBackupNow(), await phoneSignIn()]).toEqual(['no companion', false]);
  expect(await phoneMatrixStatus()).toMatchObject({ ok: false, error: 'no companion' });

  companion.answers.state = ready;
  expect(await canPhoneSignOut()).toBe(true);
  // Array lengths must match too, so `whatsapp`, which has no login, may not appear.
  expect(await phoneAccounts()).toMatchObject({
    networks: [
      { id: 'meta', name: 'Messenger', logins: [{ id: '1', name: 'Ada', accountKind: 'work', state: 'CONNECTED' }] },
      { id: 'instagram', name: 'Instagram', logins: [{ id: '2', name: '2', accountKind: undefined }] },
    ],
  });
  // The rule is checked before the played companion, so every call then acts as if there were
  // none.
  setDeviceRules(home, { kind: null, rules: { local_bridges: { value: false, source: '' } } });
  expect([await phoneAccounts(), await canPhoneSignOut()]).toEqual([null, false]);
  expect(await phoneSignOut('1', 'meta')).toEqual({ error: 'no companion' });
});

test('the networks say which changes they pass on', async () => {
  playCompanion({ state: ready, status });
  await startCore(pairedWithBoth());
  const { loadNetworkCaps, networkCapsFor } = await import('./networkCaps');
  const caps = await loadNetworkCaps();
  // An unknown or missing direction becomes `none`, except for `read`, which stays undefined.
  const meta = {
    id: 'meta',
    name: 'Messenger',
    caps: { mute: 'both', pin: 'none', archive: 'none', mark_unread: 'none', read: undefined },
  };
  expect(caps).toEqual([meta]);
  // A local id carries its network itself; a phone session needs the row, whose `phone.` prefix is
  // stripped.
  expect(networkCapsFor(caps, 'local:meta:7')).toEqual(meta);
  expect(networkCapsFor(caps, 'phone.abc', { network: { id: 'phone.meta' } })).toEqual(meta);
  expect(networkCapsFor(caps, 'garden')).toBeNull();
});

test('access is requested once per install of the companion', async () => {
  const companion = playCompanion({ state: { ...ready, granted: false }, ask: { granted: true } });
  const { storage } = await startCore(pairedWithBoth());
  const { askPhoneBridgesAccess } = await import('./state');
  await askPhoneBridgesAccess();
  await askPhoneBridgesAccess();
  expect(companion.took('ask')).toHaveLength(1);
  expect(storage.get('mivora.phoneBridges.asked')).toBe('5');
  // A different install time no longer equals the stored `5`, so the user is asked again.
  companion.answers.state = { ...ready, granted: false, installedAt: 6 };
  await askPhoneBridgesAccess();
  expect(companion.took('ask')).toHaveLength(1);
});

test('viewers of one picture share its request, and a failed one is asked for again', async () => {
  const media = vi.fn().mockRejectedValueOnce(new Error('gone')).mockResolvedValue({ path: '/data/a.jpg' });
  const companion = playCompanion({ state: ready, media });
  await startCore(pairedWithBoth());
  const { phoneMediaRef, phoneMediaSrc } = await import('./media');
  const picture = phoneMediaRef('mxc://phone.test/a/b');
  expect(picture).toBe('phone-media:a/b');
  await expect(phoneMediaSrc(picture)).rejects.toThrow('gone');
  expect(await Promise.all([phoneMediaSrc(picture), phoneMediaSrc(picture)])).toEqual(['/data/a.jpg', '/data/a.jpg']);
  // Three lookups make two requests: the failed one, then one shared by both viewers.
  expect(companion.took('media')).toEqual([{ id: 'a/b' }, { id: 'a/b' }]);
  await expect(phoneMediaSrc('phone-media:')).rejects.toThrow('no media here');
});
