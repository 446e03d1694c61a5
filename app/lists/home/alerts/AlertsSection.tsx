/*
 * Lists the alerts of a dashboard view, those not yet acknowledged first and the others behind a
 * fold, and remembers what came of the user's presses. Each outcome is stored in `results` with
 * its alert, so its card can stay after the view has dropped that alert. Acknowledging yields a
 * result only when it fails, whereas an action's outcome is stored first and then reported to the
 * view. Alerts are matched by `entryKey` and not by object, so a fresh copy still finds its
 * outcome.
 */
import { type ReactNode, useId, useState } from 'react';
import { errorText } from '~/core/model/apiError';
import type { DashboardAlert } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';
import { entryKey } from '~/lists/home/dashboardRules';
import { FoldableSection, FoldKey } from '~/lists/home/FoldableSection';
import type { DashboardView } from '~/lists/home/useDashboard';
import { usePlaces } from '~/shell/ui/usePlaces';
import { AlertCard, type AlertResult } from './AlertCard';
import './alerts.css';

function AckedAlerts({ count, children }: { count: number; children: ReactNode }) {
  const t = useTranslate();
  const id = useId();
  // The cards are rendered only while this is true; their container stays, so that the fold key's
  // `controls` has an element to point to.
  const [open, setOpen] = useState(false);
  return (
    <div className="alerts-acked" data-testid="alert-acked">
      <FoldKey title={t('home.alertsAcked')} count={count} open={open} controls={id} onClick={() => setOpen(!open)} />
      <div id={id} className="dash-body">
        {open && children}
      </div>
    </div>
  );
}

/** The servers' alerts, the acknowledged ones folded away. */
export function AlertsSection({ view }: { view: DashboardView }) {
  const t = useTranslate();
  const begin = useLateFailure();
  const [results, setResults] = useState<readonly (AlertResult & { alert: DashboardAlert })[]>([]);
  const acted = results.map(({ alert }) => alert);
  // An alert with an outcome may stand in both lists, under the same key.
  const { shown } = usePlaces([...acted, ...(view.data?.alerts ?? [])], entryKey);
  // This return has to come after the last hook, as their number may not change between renders.
  if (!shown.length) return null;

  const isSeen = (alert: DashboardAlert) => Boolean(alert.acked_at);
  const resultOf = (alert: DashboardAlert) => results.find((result) => entryKey(result.alert) === entryKey(alert));
  const close = (alert: DashboardAlert) =>
    setResults((all) => all.filter((result) => entryKey(result.alert) !== entryKey(alert)));
  const show = (alert: DashboardAlert, result: AlertResult) => {
    // Removing the old result first keeps at most one for each alert. Both updates are functions,
    // so the second sees what the first has done.
    close(alert);
    setResults((all) => [...all, { ...result, alert }]);
  };
  const acknowledge = (alert: DashboardAlert) => {
    // An earlier failure goes away at once, so it isn't taken for the outcome of this try.
    close(alert);
    const report = begin(alert.title);
    view.acknowledge(alert).catch((error) => {
      show(alert, { text: errorText(error), failed: true });
      report.failed(toError(error));
    });
  };
  const showOutcome = (alert: DashboardAlert, text: string) => {
    // The result is stored before the view hears of it, or the card could vanish with its alert
    // before the outcome was read.
    show(alert, { text });
    view.dealtWith(alert);
  };
  const card = (alert: DashboardAlert) => (
    <AlertCard
      key={entryKey(alert)}
      alert={alert}
      now={view.now}
      onAck={() => acknowledge(alert)}
      onActed={(text) => showOutcome(alert, text)}
      result={resultOf(alert)}
      onClose={() => close(alert)}
    />
  );
  const open = shown.filter((alert) => !isSeen(alert));
  const seen = shown.filter(isSeen);
  // The count leaves out alerts that have a result, failed or not: three open ones, one of them
  // with an outcome, count as 2 though three cards show.
  return (
    <FoldableSection id="alerts" title={t('home.alerts')} count={open.filter((alert) => !resultOf(alert)).length}>
      {open.map(card)}
      {seen.length > 0 && <AckedAlerts count={seen.length}>{seen.map(card)}</AckedAlerts>}
    </FoldableSection>
  );
}
