import { X } from 'lucide-react';
import { type ReactNode, useId, useState } from 'react';
import { errorText } from '~/core/net/apiError';
import type { DashboardAlert } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { entryKey } from '~/lists/home/dashboardRules';
import { FoldableSection, FoldKey } from '~/lists/home/FoldableSection';
import type { DashboardView } from '~/lists/home/useDashboard';
import { useNavigateWhileMounted } from '~/shell/nav/useNavigateWhileMounted';
import { Key } from '~/shell/ui/Key';
import { AlertCard } from './AlertCard';
import './alerts.css';

function AckedAlerts({ count, children }: { count: number; children: ReactNode }) {
  const t = useTranslate();
  const id = useId();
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

/** The servers' alerts, the acknowledged ones folded away, under the result of the last action. */
export function AlertsSection({ view }: { view: DashboardView }) {
  const t = useTranslate();
  const navigate = useNavigateWhileMounted();
  const [result, setResult] = useState<{ text: string; failed?: boolean }>();
  const alerts = view.data?.alerts ?? [];
  const isSeen = (alert: DashboardAlert) => Boolean(alert.acked_at) || view.acked.has(entryKey(alert));
  const open = alerts.filter((alert) => !isSeen(alert));
  const seen = alerts.filter(isSeen);

  const acknowledge = (alert: DashboardAlert) => {
    setResult(undefined);
    view.acknowledge(alert).catch((error) => setResult({ text: errorText(error), failed: true }));
  };
  const showResult = (text: string) => {
    setResult({ text });
    view.reload();
  };
  const card = (alert: DashboardAlert) => (
    <AlertCard
      key={entryKey(alert)}
      alert={alert}
      seen={isSeen(alert)}
      now={view.now}
      navigate={navigate}
      onAck={() => acknowledge(alert)}
      onActed={showResult}
    />
  );
  return (
    <>
      {result && (
        <div className="alert-result" role="status" data-testid="alert-result">
          <span className={result.failed ? 'error' : undefined}>{result.text}</span>
          <Key look="icon" aria-label={t('common.close')} onClick={() => setResult(undefined)}>
            <X size="1em" aria-hidden />
          </Key>
        </div>
      )}
      {alerts.length > 0 && (
        <FoldableSection id="alerts" title={t('home.alerts')} count={open.length}>
          {open.map(card)}
          {seen.length > 0 && <AckedAlerts count={seen.length}>{seen.map(card)}</AckedAlerts>}
        </FoldableSection>
      )}
    </>
  );
}
