/*
 * Checks that a stored server choice still works after that server has moved: its old address
 * resolves to the present one, and filtering by that finds the rows under both addresses.
 */
import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';
import { thread } from '~/core/sessions/rows/testRows';

test('a list stays narrowed to a server that has moved, and shows the rows that name its old address', async () => {
  const old = 'https://old.test';
  await startCore({ ...pairedWithBoth(), 'mivora.chat.movedServers': JSON.stringify({ [old]: other }) });
  const { serversInUse } = await import('~/core/servers/pairings');
  const { chatRowTests } = await import('~/core/sessions/rows/rowTests');
  const { chosenServer } = await import('./chosenServer');
  const { defaultChatsView } = await import('./chatsView');
  const { filterChats } = await import('./filterChats');
  const server = chosenServer(serversInUse(), old);
  expect(server).toBe(other);
  // Each session is named after its server's address, so the result tells which servers' rows are
  // left; the one of `home` has to drop out.
  const rows = [old, other, home].map((base) => thread(base, { server: { base, name: '' } }));
  const { main } = filterChats(rows, { ...defaultChatsView, server }, '', chatRowTests({}));
  expect(main.map(({ session }) => session)).toEqual([old, other]);
});
