/*
 * Runs the companion modules against a fake native shell, whose canned plugin answers and
 * hand-fired events take the place of the phone's. Both tests share that one shell, so an answer
 * replaced in the first stays replaced in the second.
 */
import { expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

const shell = installFakeShell({
  PhoneBridges: {
    state: { installed: true, granted: true, version: 5 },
    media: { path: '/data/a.jpg' },
    lastApplied: {},
    startEvents: {},
  },
});
/**
 * Imported dynamically because static imports are hoisted and would evaluate these modules before
 * the fake shell is installed.
 */
const { followCompanion } = await import('./companion/bridges');
const { canPhoneSignOut } = await import('./companion/accounts');
const { phoneMediaSrc } = await import('./companion/media');
const { canApplyPhoneSettings, lastAppliedPhoneSettings } = await import('./companion/settings');

test('the companion is reached through the shell', async () => {
  expect([await canApplyPhoneSettings(), await canPhoneSignOut()]).toEqual([true, false]);
  expect(await phoneMediaSrc('phone-media:a')).toBe(`${location.origin}/_capacitor_file_/data/a.jpg`);
  expect(await lastAppliedPhoneSettings()).toBeNull();
  // The empty answer above read as null; this one has a report, whose missing error is filled in
  // as an empty string.
  shell.plugins.PhoneBridges = { lastApplied: { json: '{"pushed":[{"chat":"c","ok":false}]}' } };
  expect(await lastAppliedPhoneSettings()).toMatchObject({ pushed: [{ chat: 'c', ok: false, error: '' }] });
});

test('its events are delivered until the listener unsubscribes', async () => {
  const heard = vi.fn();
  const following = new AbortController();
  await followCompanion(heard, following.signal);
  shell.fire('PhoneBridges', 'event', { kind: 'message', json: '{"room_id":"r1"}' });
  // Broken JSON must neither throw nor reach the listener, so the one call expected below is the
  // valid event's.
  shell.fire('PhoneBridges', 'event', { kind: 'message', json: '{' });
  expect(heard.mock.calls).toEqual([[expect.objectContaining({ kind: 'message', room_id: 'r1' })]]);
  following.abort();
  // Polled, since the listener may be removed only some time after the abort.
  await expect.poll(() => shell.listening('PhoneBridges', 'event')).toBe(0);
});
