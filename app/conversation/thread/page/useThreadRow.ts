/*
 * Finds a session's list row, loading it when the known sessions lack it.
 */
import { loadCachedTargets } from '~/core/cache/lists';
import { knownSession, useKnownSession } from '~/core/sessions/rows/knownSessions';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { refreshSessions } from '~/core/sessions/sessions';
import { useLoad } from '~/lib/async/useLoad';

async function findRow(session: string): Promise<SessionRow | undefined> {
  await loadCachedTargets();
  const cached = knownSession(session);
  if (cached) return cached;
  // Reached only on a miss in the cached lists. The second lookup can still give undefined.
  await refreshSessions();
  return knownSession(session);
}

/** A thread's list row, from the cache or else from the server. */
export function useThreadRow(session: string): SessionRow | undefined {
  const known = useKnownSession(session);
  const found = useLoad(known ? null : session, () => findRow(session)).data;
  // The current row wins over the loaded one, which is as old as its load.
  return known ?? found;
}
