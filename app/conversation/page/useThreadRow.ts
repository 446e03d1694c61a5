import type { SessionRow } from '~/core/model/sessionRow';
import { threadHolders } from '~/core/net/routing/threadServers';
import { loadCachedTargets } from '~/core/sessions/cachedLists';
import { knownSession, useKnownSession } from '~/core/sessions/rows/knownSessions';
import { refreshSessions } from '~/core/sessions/sessions';
import { useLoad } from '~/lib/async/useLoad';

async function findRow(session: string): Promise<SessionRow | undefined> {
  // Otherwise no list on this device has ever had it.
  if (threadHolders()(session)) await loadCachedTargets();
  if (!knownSession(session)) await refreshSessions();
  return knownSession(session);
}

/** The row of the thread that the app opens with, until its page asks for it. */
let first: { session: string; row: Promise<SessionRow | undefined> } | undefined;

/** Asks for the row of the thread that the app opens with. */
export function findFirstRow(session: string): void {
  first = { session, row: findRow(session) };
  // The page hears of it.
  first.row.catch(() => {});
}

function loadRow(session: string): Promise<SessionRow | undefined> {
  const row = first?.session === session ? first.row : findRow(session);
  first = undefined;
  return row;
}

/** A thread's list row, from the cache or else from the server. */
export function useThreadRow(session: string): SessionRow | undefined {
  const known = useKnownSession(session);
  const found = useLoad(known ? null : session, () => loadRow(session)).data;
  return known ?? found;
}
