/*
 * Runs loadDevices against two paired servers and checks both how a failure is classed and what is
 * stored for each pairing.
 */
import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

/**
 * Without a code the field drops out of the JSON, and such a 403 counts as a lasting refusal.
 */
const refusal = (code?: string) => Response.json({ error: 'no', code }, { status: 403 });

test('whether this device may pair others is kept by server, and a refusal that will pass is not one', async () => {
  let answer: object = { devices: [] };
  await startCore(pairedWithBoth(), ({ to }) => (to === other ? answer : refusal()));
  const { isNotEnrolled, loadDevices } = await import('./loadDevices');
  const { listPairings } = await import('~/core/servers/pairings');
  const { signal } = new AbortController();
  const enrols = () => listPairings().map(({ enrol }) => enrol);
  // Gives undefined for success, true for a lasting refusal and false for a passing one.
  const refused = (server: string) => loadDevices(server, signal).then(() => undefined, isNotEnrolled);

  expect([await refused(home), await refused(other), enrols()]).toEqual([true, undefined, [false, true]]);
  // The handler reads answer at each request, so this changes the next reply. The stored true must
  // survive it.
  answer = refusal('off_network');
  expect([await refused(other), enrols()]).toEqual([false, [false, true]]);
  answer = refusal();
  expect([await refused(other), enrols()]).toEqual([true, [false, false]]);
});
