import { isSameServer } from '~/core/net/routing/byServer';
import { changesOver } from '~/core/net/routing/changesOver';
import { serversInUse } from '~/core/servers/pairings';
import { currentServerBase } from '~/core/servers/serverBase';
import { askedNow, isAnswered } from '~/core/sessions/reads/answered';
import { nowSeconds } from '~/lib/time';
import type { Dashboard, DashboardAlert, DashboardNeed } from './dashboardAnswer';

export const alertsOver = changesOver<Dashboard>();

/** What a thread asks now; nothing if the user has answered it. */
function needNow(need: DashboardNeed): DashboardNeed[] {
  const { session, approval: listed } = need;
  if (!listed) return isAnswered(session) ? [] : [need];
  const approval = askedNow(session, listed);
  if (approval === listed) return [need];
  return approval ? [{ ...need, approval, kind: approval.kind === 'question' ? 'question' : 'approval' }] : [];
}

/** A dashboard, of one server or of several, with what was done here about the things on it. */
export const withDashboardChanges = (home: Dashboard): Dashboard =>
  [currentServerBase(), ...serversInUse().map(({ base }) => base)].reduce(
    (shown, server) => alertsOver.over(server, shown),
    {
      ...home,
      needs_you: home.needs_you.flatMap(needNow),
    },
  );

/** Where only one server is in use, entries don't name it. */
const isFrom = (base: string, { server }: DashboardAlert) => !server || isSameServer(server.base, base);

const withAlerts = (home: Dashboard, change: (alerts: DashboardAlert[]) => DashboardAlert[]): Dashboard =>
  home.alerts ? { ...home, alerts: change(home.alerts) } : home;

/** Shows an alert as acknowledged. */
export const changeAcked = (server: string, { id }: DashboardAlert, send: () => Promise<unknown>) => {
  const acked_at = nowSeconds();
  const ack = (alert: DashboardAlert) =>
    isFrom(server, alert) && alert.id === id && !alert.acked_at ? { ...alert, acked_at } : alert;
  return alertsOver.make(server, (home) => withAlerts(home, (alerts) => alerts.map(ack)), send);
};

/** Takes an alert away about which something was done, unless it has changed since. */
export const noteDealtWith = (server: string, { id, changed_at }: DashboardAlert) =>
  alertsOver.note(server, (home) =>
    withAlerts(home, (alerts) =>
      alerts.filter((alert) => !isFrom(server, alert) || alert.id !== id || alert.changed_at !== changed_at),
    ),
  );
