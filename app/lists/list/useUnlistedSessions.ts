/*
 * Calls `reload` once for a whole batch of sessions that `states` names and `sessions` lacks.
 * Attempts are counted per session, so one that never gains a row stops asking after six.
 */
import { useEffect, useState } from 'react';
import type { SessionRow } from '~/core/sessions/sessionRow';
import type { StateMap } from '~/core/sessions/states/states';

const mostTries = 6;
const pauseMs = 10_000;

interface List {
  sessions: SessionRow[];
  loading: boolean;
  reload: () => void;
}

/** Reads the list anew for sessions that have a state and no row: they began after it was read. */
export function useUnlistedSessions(states: StateMap, { sessions, loading, reload }: List): void {
  const [tries] = useState(() => new Map<string, { at: number; n: number }>());
  useEffect(() => {
    if (loading) return;
    const listed = new Set(sessions.map(({ session }) => session));
    const now = Date.now();
    const due = Object.keys(states).filter((session) => {
      const { at, n } = tries.get(session) ?? { at: 0, n: 0 };
      // An untried session passes the pause at once, as its `at` is 0. One refused within ten
      // seconds waits for the next run of the effect, since no timer is set.
      if (listed.has(session) || n >= mostTries || now - at < pauseMs) return false;
      tries.set(session, { at: now, n: n + 1 });
      return true;
    });
    if (due.length) reload();
  }, [states, sessions, loading, reload, tries]);
}
