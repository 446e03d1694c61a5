/*
 * Runs the black-screen reports against a fake phone and server on fake time. Tests change the
 * shared `phone` object, let time pass, and compare the reports sent meanwhile. Each test loads a
 * fresh copy of the module, because its state lives in module variables.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';

/**
 * Hoisted because the mock factories below run before ordinary declarations. A nonzero `fails` is
 * the status that the server answers with.
 */
const phone = vi.hoisted(() => ({ covered: false, paired: true, sent: [] as unknown[][], fails: 0 }));
vi.mock('~/core/device/bridge', () => ({ isNative: () => true }));
vi.mock('~/core/native/screen', () => ({ isCoveredWhileOn: async () => phone.covered }));
vi.mock('~/core/servers/pairings', () => ({
  currentPairingInfo: () => (phone.paired ? { device_id: 'phone' } : null),
}));
vi.mock('~/core/api/devices/devices', () => ({
  reportBlackScreen: async (...report: unknown[]) => {
    // Recorded before the failure, so failed attempts show up in the expected reports too.
    phone.sent.push(report);
    const { ApiError } = await import('~/core/model/apiError');
    if (phone.fails) throw new ApiError('No', phone.fails);
  },
}));

/** The reports sent during the given time. */
async function after(seconds: number) {
  // The async variant also runs the promises between timers, which each check awaits. The splice
  // empties the list, so each call returns new reports only.
  await vi.advanceTimersByTimeAsync(seconds * 1_000);
  return phone.sent.splice(0);
}

let report: typeof import('./blackReport');
const page = new EventTarget();

// Timers and window must be replaced before the start, which sets an interval and listens for
// pagehide. The final wait lets the first check finish.
beforeEach(async () => {
  vi.useFakeTimers();
  vi.stubGlobal('window', page);
  Object.assign(phone, { covered: false, paired: true, sent: [], fails: 0 });
  vi.resetModules();
  report = await import('./blackReport');
  report.startBlackReport();
  await after(0);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const black = [true, 'phone', '', 'thread'];
const lit = [false, 'phone'];

test('a black screen is reported when it begins, every half minute, and when it ends', async () => {
  phone.covered = true;
  expect(await after(3)).toEqual([black]);
  expect(await after(29)).toEqual([]);
  // The first report went out at 3 s, so the check at 33 s is the first to find 30 s passed.
  expect(await after(1)).toEqual([black]);
  phone.paired = false;
  expect(await after(3)).toEqual([[false, 'app']]);
  expect(await after(60)).toEqual([]);
});

test('a change of thread or reach is reported at once, and so is the end on page hide', async () => {
  report.setBlackSession('one');
  phone.covered = true;
  expect(await after(3)).toEqual([[true, 'phone', 'one', 'thread']]);
  report.setBlackSession('two');
  // Setting the same thread again sends nothing, hence two reports for three calls.
  report.setBlackSession('two');
  report.setBlackReach('all');
  expect(await after(0)).toEqual([
    [true, 'phone', 'two', 'thread'],
    [true, 'phone', 'two', 'all'],
  ]);
  page.dispatchEvent(new Event('pagehide'));
  expect(await after(0)).toEqual([lit]);
});

test('the end is retried until it arrives; a server without the endpoint gets no more reports', async () => {
  phone.covered = true;
  await after(3);
  Object.assign(phone, { covered: false, fails: 503 });
  // Checks run every 3 s, so 6 s hold the first attempt and one retry.
  expect(await after(6)).toEqual([lit, lit]);
  phone.fails = 404;
  expect(await after(3)).toEqual([lit]);
  phone.covered = true;
  expect(await after(60)).toEqual([]);
});
