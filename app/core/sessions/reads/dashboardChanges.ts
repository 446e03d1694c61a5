import { isSameServer } from '~/core/net/routing/byServer';
import { changesOver } from '~/core/net/routing/changesOver';
import { serversInUse } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import type { Approval } from '~/core/thread/messageTypes';
import type { Id } from '~/lib/data/fields';
import { nowSeconds } from '~/lib/time';
import type { Dashboard, DashboardAlert } from './dashboardAnswer';

/** A server may go on listing a question until the agent has taken up the answer, however long that takes. */
export const answersOver = changesOver<Dashboard>(Number.POSITIVE_INFINITY);
export const alertsOver = changesOver<Dashboard>();

/** A dashboard, of one server or of several, with what was done here about the things on it. */
export const withDashboardChanges = (home: Dashboard): Dashboard =>
  [currentServerBase(), ...serversInUse().map(({ base }) => base)].reduce(
    (shown, at) => alertsOver.over(at, answersOver.over(at, shown)),
    home,
  );

/** Takes an answered question off the dashboard of the server `at`, or shows what its thread asks next. */
export const noteAnswered = (at: string, session: string, key: Id, next: Approval | null) =>
  answersOver.note(at, (home) => ({
    ...home,
    needs_you: home.needs_you.flatMap((need) => {
      if (need.session !== session || need.approval?.key !== key) return need;
      return next ? { ...need, approval: next, kind: next.kind === 'question' ? 'question' : 'approval' } : [];
    }),
  }));

/** Where only one server is in use, entries don't name it. */
const isFrom = (at: string, { server }: DashboardAlert) => !server || isSameServer(server.base, at);

const withAlerts = (home: Dashboard, change: (alerts: DashboardAlert[]) => DashboardAlert[]): Dashboard =>
  home.alerts ? { ...home, alerts: change(home.alerts) } : home;

/** Shows an alert as acknowledged. */
export const changeAcked = (at: string, { id }: DashboardAlert, send: () => Promise<unknown>) => {
  const acked_at = nowSeconds();
  const ack = (alert: DashboardAlert) =>
    isFrom(at, alert) && alert.id === id && !alert.acked_at ? { ...alert, acked_at } : alert;
  return alertsOver.make(at, (home) => withAlerts(home, (alerts) => alerts.map(ack)), send);
};

/** Takes an alert away about which something was done, unless it has changed since. */
export const noteDealtWith = (at: string, { id, changed_at }: DashboardAlert) =>
  alertsOver.note(at, (home) =>
    withAlerts(home, (alerts) =>
      alerts.filter((alert) => !isFrom(at, alert) || alert.id !== id || alert.changed_at !== changed_at),
    ),
  );
