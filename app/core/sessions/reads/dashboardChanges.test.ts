/*
 * Checks that what is done on this device shows on the dashboard although the servers still list
 * the old state. The first test sends alerts through `alertsOver.read` and `withDashboardChanges`,
 * as a real read would go; the second lays a changed session row over a reply.
 */
import { expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

/**
 * The modules under test are imported only after `startCore` has set up the two paired servers.
 */
async function start() {
  vi.useFakeTimers();
  await startCore(pairedWithBoth());
  const changes = await import('./dashboardChanges');
  const { dashboard } = await import('./dashboardAnswer');
  const v = await import('valibot');
  /** What shows once the server at `home` has listed these a moment later. */
  const read = async (fields: object) => {
    // The clock moves on before each read, so that its request is later than any change made
    // before it.
    vi.advanceTimersByTime(1_000);
    const answer = async () => v.parse(dashboard, fields);
    return changes.withDashboardChanges(await changes.alertsOver.read(home, answer));
  };
  return { ...changes, read };
}

test('an acknowledged alert stays so unless that is refused, and one of another server with its id is another', async () => {
  const { changeAcked, noteDealtWith, read } = await start();
  // Both alerts have the same `id` and `changed_at`, so only `server` can tell them apart.
  const from = (base: string) => ({ id: 'disk', changed_at: 7, server: { base, name: '' } });
  const alerts = [from(home), from(other)];
  const acked = async () => (await read({ alerts })).alerts?.map(({ acked_at: at }) => at !== undefined);
  const [alert] = (await read({ alerts })).alerts ?? [];
  if (!alert) throw new Error('no alert');

  const refusal = new Error('No');
  await expect(changeAcked(home, alert, () => Promise.reject(refusal))).rejects.toBe(refusal);
  // The refused change has been taken back, and its error reached the caller.
  expect(await acked()).toEqual([false, false]);
  await changeAcked(home, alert, async () => {});
  // The second read shows that the acknowledgement outlasts a list that still lacks `acked_at`.
  expect([await acked(), await acked()]).toEqual([
    [true, false],
    [true, false],
  ]);

  noteDealtWith(home, alert);
  expect((await read({ alerts })).alerts?.map(({ server }) => server?.base)).toEqual([other]);
  // The alert taken away had `changed_at` 7, so with 8 it is news and shows again.
  expect((await read({ alerts: [{ ...from(home), changed_at: 8 }] })).alerts).toHaveLength(1);
  vi.useRealTimers();
});

test('the time of a message that was just sent isn’t that of the reply before it', async () => {
  await startCore(pairedWithBoth());
  const { dashboard, withChangedThreads } = await import('./dashboardAnswer');
  const { patchCachedSession } = await import('~/core/sessions/rows/rowChanges');
  const { parse } = await import('valibot');
  const reply = { session: 'a', title: 'A', project: '', at: 5, text: 'Done' };
  patchCachedSession('a', { at: 9, title: 'B' });
  // The title comes from the patch, but `at` stays 5 rather than 9, as it belongs to the reply's
  // text.
  expect(withChangedThreads(parse(dashboard, { replies: [reply] })).replies).toEqual([{ ...reply, title: 'B' }]);
});
