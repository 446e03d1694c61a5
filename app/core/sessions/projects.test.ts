import { expect, test } from 'vitest';
import { other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('threads can be moved only to the projects of their own servers', async () => {
  await startCore({ ...pairedWithBoth(), 'mivora.chat.threadServers': JSON.stringify({ boat: other }) });
  const { keepRows } = await import('./rows/rowStore');
  const { knownProjects } = await import('./projects');
  keepRows(['boat', 'house'].map((session) => ({ session, title: '', project: session })));

  const offeredTo = (...sessions: string[]) => knownProjects(sessions).map(({ name }) => name);
  expect(offeredTo('boat')).toEqual(['boat']);
  expect(offeredTo('house')).toEqual(['house']);
  expect(offeredTo('boat', 'house')).toEqual(['boat', 'house']);
});
