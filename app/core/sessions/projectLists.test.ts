/*
 * Checks which projects are offered for moving threads when two servers hold different ones.
 * Projects come from the kept thread rows and also from the cached places, and a project must
 * exist on the server of each thread that is to be moved.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

test('threads can be moved only to projects that all of their servers have', async () => {
  await startCore({ ...pairedWithBoth(), 'mivora.chat.threadServers': JSON.stringify({ boat: other, oars: other }) });
  const { keepRows } = await import('./rows/rowStore');
  const { cacheTargets } = await import('~/core/sessions/cachedLists');
  const { targetsList } = await import('./reads/listAnswers');
  const { knownProjects } = await import('./projectLists');
  const rows = { boat: 'boat', oars: 'tools', house: 'house', saw: 'tools' };
  keepRows(Object.entries(rows).map(([session, project]) => ({ session, title: '', project })));
  // The threads of a project that is only a place have all rested for long.
  const place = (name: string, base: string) => ({ name, path: `/${name}`, server: { base, name: '' } });
  // With these, home has attic, house and tools, while the other server has boat, shed and tools.
  // Only tools is on both, so it alone is left for boat and house together.
  const places = [place('attic', home), place('tools', home), place('shed', other)];
  cacheTargets({ ...v.parse(targetsList, { sessions: [] }), places });

  const offeredTo = (...sessions: string[]) => knownProjects(sessions).map(({ name }) => name);
  expect(offeredTo('boat')).toEqual(['boat', 'shed', 'tools']);
  expect(offeredTo('house')).toEqual(['attic', 'house', 'tools']);
  expect(offeredTo('boat', 'house')).toEqual(['tools']);
});
