import { encoded, withQuery } from '~/core/net/call';
import { serverKeyAt } from '~/core/net/routing/byServer';
import type { Id } from '~/lib/data/fields';

/** The address of the card of a server's contact. */
export const personPath = (id: Id, server: string) =>
  withQuery(encoded`/people/${id}`, { server: serverKeyAt(server) });
