import { encoded, withQuery } from '~/core/api/call';
import { serverKeyAt } from '~/core/net/routing/byServer';

/** The address of the card of a server's contact. */
export const personPath = (id: string, server: string) =>
  withQuery(encoded`/people/${id}`, { server: serverKeyAt(server) });
