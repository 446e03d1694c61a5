/*
 * Finds the list row of a thread, from the cheapest source to the dearest: the sessions already
 * known, then the cached lists, then a refresh. The first lookup happens during the first render,
 * so a known row shows without delay.
 */
import { useEffect, useState } from 'react';
import { loadCachedTargets } from '~/core/cache/lists';
import { knownSessions } from '~/core/sessions/knownSessions';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { refreshSessions } from '~/core/sessions/sessions';

const rowOf = (session: string) => knownSessions().find((row) => row.session === session);

async function findRow(session: string): Promise<SessionRow | undefined> {
  await loadCachedTargets();
  const cached = rowOf(session);
  if (cached) return cached;
  await refreshSessions();
  return rowOf(session);
}

/** What the lists say of a thread; the server is asked where this device has not seen it listed. */
export function useThreadRow(session: string): SessionRow | undefined {
  const [row, setRow] = useState(() => rowOf(session));
  const isKnown = row !== undefined;
  useEffect(() => {
    if (isKnown) return;
    let left = false;
    // After the effect has been cleaned up, a late result is dropped. A failed search is ignored
    // and the row stays undefined; finding nothing does not start another search, as `isKnown`
    // does not change.
    findRow(session).then(
      (found) => left || setRow(found),
      () => {},
    );
    return () => {
      left = true;
    };
  }, [session, isKnown]);
  return row;
}
