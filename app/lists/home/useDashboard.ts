import { useEffect, useState } from 'react';
import { ackAlert } from '~/core/api/server/alerts';
import { inServerTime } from '~/core/net/routing/serverClock';
import { cachedDashboard, loadCachedDashboard } from '~/core/sessions/cachedLists';
import { answered } from '~/core/sessions/reads/answered';
import { dashboards, onDashboard } from '~/core/sessions/reads/dashboard';
import { type DashboardAlert, withChangedThreads } from '~/core/sessions/reads/dashboardAnswer';
import { alertsOver, changeAcked, noteDealtWith, withDashboardChanges } from '~/core/sessions/reads/dashboardChanges';
import { missingOf, toleratedFailures } from '~/core/sessions/reads/serverParts';
import { rowChanges } from '~/core/sessions/rows/rowChanges';
import { derivedStore, liveReaders, useStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { DashboardFeed } from './DashboardFeed';
import { dashboardForServer, useServerOf } from './dashboardRules';

const createFeed = () =>
  new DashboardFeed({
    clock: systemClock,
    cached: cachedDashboard,
    loadCached: loadCachedDashboard,
    read: dashboards.read,
    forgetAsked: dashboards.forgetAsked,
    onRead: onDashboard,
  });

const readers = liveReaders({ withChangedThreads, withDashboardChanges }, rowChanges, answered, alertsOver);

const missing = derivedStore([dashboards.parts], () => missingOf(dashboards.parts.get(), toleratedFailures));

/** The dashboard of one server, or of all in use, kept fresh while the page is visible. */
export function useDashboard(server: string | null) {
  const [feed] = useState(createFeed);
  const serverOf = useServerOf();
  useEffect(() => feed.start(), [feed]);
  const state = useStore(feed.state);
  const { stale, error } = state;
  const { withChangedThreads, withDashboardChanges } = useStore(readers);
  const data = state.data && withChangedThreads(withDashboardChanges(state.data));
  return {
    data: data && server ? dashboardForServer(data, server) : data,
    stale,
    error,
    /** The servers that have not answered yet, or go on failing to say what is new there. */
    missing: useStore(missing),
    /** The time on the server's clock, for ages. */
    now: inServerTime('', state.checkedAt),
    reload: feed.reload,
    reloadSoon: feed.reloadSoon,
    /** Rejects if its server refuses. */
    acknowledge(alert: DashboardAlert) {
      const server = serverOf(alert);
      return changeAcked(server, alert, () => ackAlert(alert.id, server)).finally(feed.reload);
    },
    /** One of the server's actions about an alert has run. */
    dealtWith(alert: DashboardAlert) {
      noteDealtWith(serverOf(alert), alert);
      feed.reload();
    },
  };
}

export type DashboardView = ReturnType<typeof useDashboard>;
