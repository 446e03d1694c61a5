import { isSameServer } from '~/core/net/routing/byServer';
import type { ServerInUse } from '~/core/servers/pairings';

/** The present address of a stored choice. It counts only while there are several servers and it is one of them. */
export const chosenServer = (offered: ServerInUse[], stored: string | null): string | null =>
  (stored && offered.length > 1 && offered.find(({ base }) => isSameServer(base, stored))?.base) || null;

/** `isSameServer` for thousands of rows: it looks up each address once. Rows may still name one that was left. */
export function sameServerAs(server: string): (base: string) => boolean {
  const known = new Map<string, boolean>();
  return (base) => {
    const isSame = known.get(base) ?? isSameServer(base, server);
    known.set(base, isSame);
    return isSame;
  };
}
