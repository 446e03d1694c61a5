import { useEffect, useEffectEvent } from 'react';
import { fetchUsage } from '~/core/api/settings/agents';
import { useLoad } from '~/lib/async/useLoad';
import { isAlerting, isUsageAlertHidden, setUsageHidden, useUsageHidden } from '~/sessions/usage/usageHidden';

const refreshMs = 300_000;

/** The plan's usage windows that are close to their limit and that the user has not hidden, and the extra credit. */
export function useUsageAlerts(enabled: boolean) {
  const load = useLoad(enabled ? 'usage' : null, (signal) => fetchUsage(signal).catch(() => null));
  const refresh = useEffectEvent(load.reload);
  useEffect(() => {
    if (!enabled) return;
    const timer = setInterval(refresh, refreshMs);
    return () => clearInterval(timer);
  }, [enabled]);

  const alerts = load.data?.windows.filter(isAlerting) ?? [];
  const hidden = useUsageHidden();
  const hiddenUpTo = hidden?.atPct ?? Number.POSITIVE_INFINITY;
  const showAllAgain = alerts.some(({ percent }) => percent >= hiddenUpTo);
  useEffect(() => {
    if (showAllAgain) setUsageHidden(null);
  }, [showAllAgain]);

  return { alerts: alerts.filter((alert) => !isUsageAlertHidden(hidden, alert)), credit: load.data?.extra };
}
