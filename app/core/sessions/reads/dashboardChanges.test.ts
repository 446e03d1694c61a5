import { expect, test, vi } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

async function start() {
  vi.useFakeTimers();
  await startCore(pairedWithBoth());
  const changes = await import('./dashboardChanges');
  const { dashboard } = await import('./dashboardAnswer');
  const v = await import('valibot');
  const { readApproval } = await import('~/core/thread/messageTypes');
  /** What shows once the server at `home` has listed these a moment later. */
  const read = async (fields: object) => {
    vi.advanceTimersByTime(1_000);
    const answer = async () => v.parse(dashboard, fields);
    return changes.withDashboardChanges(
      await changes.answersOver.read(home, () => changes.alertsOver.read(home, answer)),
    );
  };
  const approvalOf = (key: string) => readApproval({ key, kind: 'permission' });
  const readAsked = async (...keys: string[]) =>
    (
      await read({ needs_you: keys.map((key) => ({ session: 'a', approval: { key, kind: 'permission' } })) })
    ).needs_you.map(({ approval }) => approval?.key);
  return { ...changes, read, readAsked, approvalOf };
}

test('an answered question stays away while it is listed, and shows when it is asked anew', async () => {
  const { noteAnswered, readAsked, approvalOf } = await start();
  noteAnswered(home, 'a', 'k1', approvalOf('k2'));
  expect(await readAsked('k1')).toEqual(['k2']);
  noteAnswered(home, 'a', 'k2', null);
  expect(await readAsked('k1')).toEqual([]);
  vi.advanceTimersByTime(60_000);
  expect(await readAsked('k1')).toEqual([]);
  expect(await readAsked()).toEqual([]);
  expect(await readAsked('k1')).toEqual(['k1']);
  vi.useRealTimers();
});

test('an acknowledged alert stays so unless that is refused, and one of another server with its id is another', async () => {
  const { changeAcked, noteDealtWith, read } = await start();
  const from = (base: string) => ({ id: 'disk', changed_at: 7, server: { base, name: '' } });
  const alerts = [from(home), from(other)];
  const acked = async () => (await read({ alerts })).alerts?.map(({ acked_at: at }) => at !== undefined);
  const [alert] = (await read({ alerts })).alerts ?? [];
  if (!alert) throw new Error('no alert');

  const refusal = new Error('No');
  await expect(changeAcked(home, alert, () => Promise.reject(refusal))).rejects.toBe(refusal);
  expect(await acked()).toEqual([false, false]);
  await changeAcked(home, alert, async () => {});
  expect([await acked(), await acked()]).toEqual([
    [true, false],
    [true, false],
  ]);

  noteDealtWith(home, alert);
  expect((await read({ alerts })).alerts?.map(({ server }) => server?.base)).toEqual([other]);
  expect((await read({ alerts: [{ ...from(home), changed_at: 8 }] })).alerts).toHaveLength(1);
  vi.useRealTimers();
});
