import type { SessionRow } from '~/core/model/sessionRow';
import { ownScheme } from '~/core/net/links/threadLinks';
import { threadServer } from '~/core/net/routing/threadServers';
import { cachedTargets, loadCachedTargets } from '~/core/sessions/cachedLists';
import { own } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import { addressPart } from '~/lib/text';
import { rowStore } from './rowStore';

/** Every session this page has seen, those of the latest list first. */
export function knownSessions(): SessionRow[] {
  const listed = cachedTargets()?.sessions ?? [];
  return [...new Map([...listed.map((row) => [row.session, row] as const), ...rowStore.get()]).values()];
}

/** A session's row, if any list has included it. */
export const knownSession = (session: string) => rowStore.get().get(session);

/** A session's row in a component, which re-renders only when this row changes. */
export const useKnownSession = (session: string) => useStore(rowStore, (rows) => rows.get(session));

export const sessionTitle = (session: string) => knownSession(session)?.title ?? '';
export const sessionLive = (session: string) => knownSession(session)?.live ?? false;
export const sessionArchived = (session: string) => knownSession(session)?.archived ?? false;

/** A link to a thread that can be given to others: an address of the user's server where it has one. */
export async function threadLink(session: string): Promise<string> {
  const { thread_link, thread_links } = (await loadCachedTargets()) ?? {};
  const server = threadServer(session);
  const prefix = server ? own(thread_links ?? {}, server) : thread_link;
  return (prefix || ownScheme) + addressPart(session);
}
