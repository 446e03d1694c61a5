/*
 * Offers the ways to silence a server's usage warnings or, while a hiding is in force, tells how
 * long it lasts and offers to lift it. The alerting windows go both to `hideChoices`, which works
 * out the options, and to `setUsageHidden`, which records how full they were.
 */
import type { UsageWindow } from '~/core/api/settings/agents';
import { formatDate, useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';
import { Key } from '~/shell/ui/Key';
import { hideChoices } from './hideChoices';
import { isAlerting, setUsageHidden, useUsageHidden } from './usageHidden';
import './usage.css';

/**
 * Beyond this an hour alone could be misread: at 15:00, tomorrow's 10:00 is 19 hours off and goes
 * without a weekday, tomorrow's 12:00 gets one.
 */
const weekdayBeyondMs = 20 * 3_600_000;

const timeText = (ms: number, now: number) =>
  formatDate(ms, { hour: 'numeric', minute: '2-digit', ...(ms - now > weekdayBeyondMs && { weekday: 'short' }) });

interface UsageHideChoicesProps {
  /** The server whose usage it is. */
  server: string;
  windows: UsageWindow[];
  onClose?: () => void;
}

/** The keys that hide the usage warnings of a server for a while, or the one that shows them again. */
export function UsageHideChoices({ server, windows, onClose }: UsageHideChoicesProps) {
  const t = useTranslate();
  const hidden = useUsageHidden(server);
  const now = useTicker(true, 10_000);
  if (hidden) {
    return (
      <div className="usage-hide">
        <p className="hint">
          {hidden.atPct === null
            ? t('statusLine.usageHiddenUntil', { time: timeText(hidden.until, now) })
            : t('statusLine.usageHiddenPct', { pct: hidden.atPct })}
        </p>
        <Key data-testid="usage-show" onClick={() => setUsageHidden(server, null)}>
          {t('statusLine.usageShowAgain')}
        </Key>
      </div>
    );
  }

  // Comes after the check for a hiding, so one in force can be lifted even when no window alerts
  // any more.
  const alerting = windows.filter(isAlerting);
  if (alerting.length === 0) return null;
  const hide = (until: number, atPct?: number) => {
    setUsageHidden(server, until, alerting, atPct);
    onClose?.();
  };
  return (
    <div className="usage-hide">
      <p className="hint">{t('statusLine.usageHideTitle')}</p>
      {hideChoices(alerting, now).map(({ id, label, until, atPct }) => (
        <Key key={id} data-testid={`usage-hide-${id}`} onClick={() => hide(until, atPct)}>
          {t(label, { time: timeText(until, now), pct: atPct })}
        </Key>
      ))}
    </div>
  );
}
