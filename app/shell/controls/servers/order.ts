import * as v from 'valibot';
import { phoneBridgesBase } from '~/core/net/request';
import { validItems } from '~/lib/data/fields';
import { storedStore, useStore } from '~/lib/store';

const serverOrder = storedStore('mivora.serverOrder', validItems(v.string()), []);

interface Server {
  base: string;
}

/** Sorts servers by an order. The phone's own chats come first, servers missing from the order last. */
export function orderServers<S extends Server>(servers: S[], order: string[]): S[] {
  const rank = ({ base }: Server) => {
    if (base === phoneBridgesBase) return -1;
    const at = order.indexOf(base);
    return at < 0 ? order.length : at;
  };
  return [...servers].sort((one, other) => rank(one) - rank(other));
}

/** The order after a server went one place up (-1) or down (+1). Servers that are not shown now keep their place at the end. */
export function orderAfterMove(servers: Server[], order: string[], base: string, step: -1 | 1): string[] {
  const bases = orderServers(servers, order).flatMap((server) => (server.base === phoneBridgesBase ? [] : server.base));
  const from = bases.indexOf(base);
  const neighbour = bases[from + step];
  if (from < 0 || neighbour === undefined) return order;
  bases[from + step] = base;
  bases[from] = neighbour;
  return [...bases, ...order.filter((stored) => !bases.includes(stored))];
}

/** The servers in the order that the user gave them. */
export const useOrderedServers = <S extends Server>(servers: S[]): S[] => orderServers(servers, useStore(serverOrder));

export const moveServer = (servers: Server[], base: string, step: -1 | 1) =>
  serverOrder.set((order) => orderAfterMove(servers, order, base, step));
