/*
 * Polls a server's usage and turns the latest answer into the alerts to show. Windows that aren't
 * alerting drop out first, then those the user has hidden. An effect resets the stored hiding once
 * an alert reaches its level.
 */
import { useEffect, useState } from 'react';
import { fetchUsage } from '~/core/api/settings/agents';
import { threadServer } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/pairing/serverBase';
import { startPoller } from '~/lib/async/poller';
import { isAlerting, isUsageAlertHidden, setUsageHidden, useUsageHidden } from '~/sessions/usage/usageHidden';

const refreshMs = 300_000;

/** The usage windows of a thread's server that are close to their limit and that the user has not hidden, and the extra credit. */
export function useUsageAlerts(enabled: boolean, session = '') {
  const [usage, setUsage] = useState<Awaited<ReturnType<typeof fetchUsage>>>();
  useEffect(() => {
    if (!enabled) return;
    const poll = async (signal: AbortSignal) => {
      // Looked up on each poll, so a changed server counts from the next one.
      const answer = await fetchUsage({ signal, at: threadServer(session) ?? currentServerBase() });
      if (!signal.aborted) setUsage(answer);
    };
    const poller = startPoller(poll, () => refreshMs);
    return () => {
      poller.stop();
      // Another thread must not start with this one's usage, and nothing may linger once `enabled`
      // is off.
      setUsage(undefined);
    };
  }, [enabled, session]);

  const alerts = usage?.windows.filter(isAlerting) ?? [];
  const hidden = useUsageHidden();
  // With nothing hidden no alert can reach the infinite limit. With `atPct` 90, an alert at 89
  // changes nothing and one at 90 resets the hiding.
  const hiddenUpTo = hidden?.atPct ?? Number.POSITIVE_INFINITY;
  const showAllAgain = alerts.some(({ percent }) => percent >= hiddenUpTo);
  useEffect(() => {
    if (showAllAgain) setUsageHidden(null);
  }, [showAllAgain]);

  return { alerts: alerts.filter((alert) => !isUsageAlertHidden(hidden, alert)), credit: usage?.extra };
}
