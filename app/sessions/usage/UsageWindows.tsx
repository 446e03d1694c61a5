/*
 * Draws a plan's usage windows as rows with a name, a bar and, if known, the time of reset, and
 * has a hook that loads them. The component takes the windows as a prop, so it works with this
 * hook as well as with a caller's own load.
 */
import { fetchUsage, type UsageWindow } from '~/core/api/settings/agents';
import { formatDate, formatNumber, type Translate, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { ProgressBar } from '~/shell/ui/feedback/ProgressBar';
import './usage.css';

const resetFormat = { weekday: 'short', hour: 'numeric', minute: '2-digit' } as const;

/**
 * Any kind but the two named here is taken for a weekly limit on one model, which its label names.
 */
function windowName(t: Translate, { kind, label }: UsageWindow): string {
  if (kind === 'session') return t('harnesses.usageSession');
  return kind === 'weekly_all' ? t('harnesses.usageWeekly') : t('harnesses.usageWeeklyModel', { model: label });
}

function WindowRow({ window }: { window: UsageWindow }) {
  const t = useTranslate();
  const { kind, severity, resets_at: resetsAt } = window;
  const name = windowName(t, window);
  // Kept within 0 to 100, so a reported 104 reads as 100 and just fills the bar.
  const percent = Math.min(100, Math.max(0, window.percent));
  return (
    <li className={severity === 'normal' ? undefined : 'warn'} data-kind={kind}>
      <span>{name}</span>
      <span className="usage-percent">{t('harnesses.usageSpent', { percent: formatNumber(percent) })}</span>
      <ProgressBar percent={percent} label={name} />
      {resetsAt !== undefined && (
        <span className="hint">{t('harnesses.usageResets', { time: formatDate(resetsAt * 1_000, resetFormat) })}</span>
      )}
    </li>
  );
}

/** A bar for each of the plan's usage windows. `compact` leaves the heading out. */
export function UsageWindows({ windows, compact }: { windows: UsageWindow[]; compact?: boolean }) {
  const t = useTranslate();
  const title = t('harnesses.usageTitle');
  return (
    <section className="plan-usage" aria-label={title} data-testid="plan-usage">
      {!compact && <h2>{title}</h2>}
      <ul>
        {windows.map((window) => (
          <WindowRow key={`${window.kind}:${window.label}`} window={window} />
        ))}
      </ul>
    </section>
  );
}

/** The windows of a server's plan, read once; null while there are none to show, or without a server. */
export function useUsageWindows(server: string | null): UsageWindow[] | null {
  // The server is the load's key as well as its target. An empty list becomes null too, so a
  // caller needs a single check.
  const windows = useLoad(server, (signal) => fetchUsage({ signal, server: server ?? undefined })).data?.windows;
  return windows?.length ? windows : null;
}
