/*
 * Checks that `changeHeading` tells headings of the same title apart by place.
 */
import { expect, test } from 'vitest';
import { agendaView, changeHeading, type ListedEntry, lastReads } from './orgLists';

test('a finished task that a list leaves out does not take another one of its title with it', () => {
  const task = (at: number) => ({ path: 'inbox.org', at, title: 'Bail', server: '' }) as ListedEntry;
  lastReads.set({ [agendaView]: { server: '', today: '', items: [task(1), task(5)] } });
  const remove = changeHeading(task(1) as Parameters<typeof changeHeading>[0], null);
  expect(remove([task(1), task(5)])).toEqual([task(5)]);
  // This list has one Bail, but the remembered read has two, so place 5 is not 1.
  expect(remove([task(5)])).toEqual([task(5)]);
});
