import { expect, test, vi } from 'vitest';
import type { DeviceEntry } from '~/core/api/devices/devices';
import { runBulkChange } from './bulkChanges';

/**
 * Note and error write to the same variable, so the "working" note is overwritten by the outcome,
 * and the "failed: " prefix tells which of the two came last.
 */
async function apply(what: string, to: string, ids: string[], send = async (_: DeviceEntry) => {}) {
  let note = '';
  const action = {
    run: (_name: string, job: () => Promise<unknown>) => job().then(() => true),
    setNote: (text = '') => (note = text),
    setError: (text: string) => (note = `failed: ${text}`),
  };
  const rows = ids.map((id) => ({ id, name: id.toUpperCase() }) as DeviceEntry);
  await runBulkChange({ readOn: vi.fn(), action, self: 'me' }, { what, send }, to, rows);
  return note;
}

const leftOut = 'This device was left out: revoke it from its own row.';

// In the last row device a is the one to be followed, so of three selected devices two are
// changed.
test.each([
  ['revoke', '', ['me'], `failed: ${leftOut}`],
  ['revoke', '', ['me', 'a'], `Done for 1 device. ${leftOut}`],
  ['follow', 'a', ['me', 'a', 'b'], 'Done for 2 devices.'],
])('%s to “%s” of %j', async (what, to, ids, note) => {
  expect(await apply(what, to, ids)).toBe(note);
});

test('sends four requests at a time, goes on after a failure, and names the device that failed', async () => {
  // `running` counts the requests under way and `most` keeps its peak. The await lets the other
  // requests of the batch start before this one ends, as otherwise the peak would stay at 1.
  let [running, most] = [0, 0];
  const note = await apply('role', 'guest', [...'abcdefg'], async ({ id }) => {
    most = Math.max(most, ++running);
    await Promise.resolve();
    running -= 1;
    if (id === 'b') throw new Error('refused');
  });
  expect([most, note]).toEqual([4, 'failed: 6 of 7 done. B: refused']);
});
