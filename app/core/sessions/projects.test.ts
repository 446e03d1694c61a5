/*
 * States which projects are expected on offer for threads that are spread over two paired servers.
 */
import { expect, test } from 'vitest';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('threads can be moved only to projects that all of their servers have', async () => {
  await startCore({ ...pairedWithBoth(), 'mivora.chat.threadServers': JSON.stringify({ boat: other, oars: other }) });
  const { keepRows } = await import('./rows/rowStore');
  const { knownProjects } = await import('./projects');
  // Boat and oars are stored as threads of the other server; house and saw have no stored server.
  // Tools is the one project with a thread in both pairs.
  const rows = { boat: 'boat', oars: 'tools', house: 'house', saw: 'tools' };
  keepRows(Object.entries(rows).map(([session, project]) => ({ session, title: '', project })));

  const offeredTo = (...sessions: string[]) => knownProjects(sessions).map(({ name }) => name);
  expect(offeredTo('boat')).toEqual(['boat', 'tools']);
  expect(offeredTo('house')).toEqual(['house', 'tools']);
  expect(offeredTo('boat', 'house')).toEqual(['tools']);
});
