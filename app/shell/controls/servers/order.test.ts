/*
 * Checks the sorting and moving of servers with a stored order that names one no longer shown.
 */
import { expect, test } from 'vitest';
import { phoneBridgesBase } from '~/core/net/request';
import { orderAfterMove, orderServers } from './order';

const servers = ['a', 'b', phoneBridgesBase, 'c'].map((base) => ({ base }));

test('the phone comes first, then the user’s order, then the rest', () => {
  expect(orderServers(servers, ['b', 'gone']).map(({ base }) => base)).toEqual([phoneBridgesBase, 'b', 'a', 'c']);
});

// The shown order is b, a, c. Moves past either end, or of an unknown server, return the order
// unchanged.
test.each([
  ['a', 1, ['b', 'c', 'a', 'gone']],
  ['c', -1, ['b', 'c', 'a', 'gone']],
  ['b', -1, ['b', 'gone']],
  ['c', 1, ['b', 'gone']],
  ['x', 1, ['b', 'gone']],
] as const)('%s moved by %d', (base, step, order) => {
  expect(orderAfterMove(servers, ['b', 'gone'], base, step)).toEqual(order);
});
