import { encoded, withQuery } from '~/core/api/call';

/** The address of the card of a server's contact. */
export const personPath = (id: string, server: string) => withQuery(encoded`/people/${id}`, { server });
