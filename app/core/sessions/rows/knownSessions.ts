import { cachedTargets, loadCachedTargets } from '~/core/cache/lists';
import { ownScheme } from '~/core/links/threadLinks';
import { threadServer } from '~/core/net/routing/threadServers';
import { own } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import { addressPart } from '~/lib/text';
import { speechLevelOf } from './rowKinds';
import { rowStore } from './rowStore';
import type { SessionRow } from './sessionRow';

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
export const sessionProject = (session: string) => knownSession(session)?.project;
export const sessionArchived = (session: string) => knownSession(session)?.archived ?? false;
export const sessionSealed = (session: string) => knownSession(session)?.sealed ?? false;
export const sessionSpeechFallback = (session: string) => knownSession(session)?.speech_fallback;

/** How much of a session is read aloud. */
export const sessionSpeechLevel = (session: string) => speechLevelOf(knownSession(session));

/** Whether that was chosen for this session alone. */
export const sessionSpeechOwn = (session: string) => knownSession(session)?.speech_own ?? false;

/** A link to a thread that can be given to others: an address of the user's server where it has one. */
export async function threadLink(session: string): Promise<string> {
  const { thread_link, thread_links } = (await loadCachedTargets()) ?? {};
  const server = threadServer(session);
  const prefix = server ? own(thread_links ?? {}, server) : thread_link;
  return (prefix || ownScheme) + addressPart(session);
}
