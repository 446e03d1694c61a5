import { useEffect, useState } from 'react';
import { ackAlert } from '~/core/api/server/alerts';
import { cacheDashboard, cachedDashboard, loadCachedDashboard } from '~/core/cache/lists';
import { sameServersCheck } from '~/core/pairing/serverStore';
import { fetchDashboard } from '~/core/sessions/reads/dashboard';
import { type DashboardAlert, withChangedThreads } from '~/core/sessions/reads/dashboardAnswer';
import { rowChanges } from '~/core/sessions/rows/rowChanges';
import { absorbRows } from '~/core/sessions/sessions';
import { liveReaders, useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { DashboardFeed, openNeeds } from './DashboardFeed';
import { dashboardForServer, useServerOf } from './dashboardRules';

async function fetchAndCache(signal: AbortSignal) {
  const isSameServer = sameServersCheck();
  const read = await fetchDashboard(signal);
  if (isSameServer() && !signal.aborted) {
    cacheDashboard(read.dashboard);
    absorbRows(read.dashboard.recent);
  }
  return read;
}

const createFeed = () =>
  new DashboardFeed({
    clock: systemClock,
    cached: cachedDashboard,
    loadCached: loadCachedDashboard,
    fetch: fetchAndCache,
  });

const readers = liveReaders({ withChangedThreads }, rowChanges);

/** The dashboard of one server, or of all in use, kept fresh while the page is visible. */
export function useDashboard(server: string | null) {
  const [feed] = useState(createFeed);
  const serverOf = useServerOf();
  useEffect(() => feed.start(), [feed]);
  const state = useStore(feed.state);
  const { stale, error, missing, skew, acked } = state;
  const { withChangedThreads } = useStore(readers);
  const data = state.data && withChangedThreads(state.data);
  const all = data && { ...data, needs_you: openNeeds(data.needs_you, state) };
  return {
    data: all && server ? dashboardForServer(all, server) : all,
    stale,
    error,
    missing,
    skew,
    /** The time on the server's clock, for ages. */
    now: state.checkedAt - skew,
    acked,
    reload: feed.reload,
    settle: feed.settle,
    acknowledge: (alert: DashboardAlert) => feed.acknowledge(alert, () => ackAlert(alert.id, serverOf(alert))),
  };
}

export type DashboardView = ReturnType<typeof useDashboard>;
