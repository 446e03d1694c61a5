import { fetchUsage, type UsageWindow } from '~/core/api/settings/agents';
import { useLoad } from '~/lib/async/useLoad';

/** The plan's usage windows, read once; null while there are none to show. */
export function useUsageWindows(enabled = true): UsageWindow[] | null {
  const windows = useLoad(enabled ? 'usage' : null, fetchUsage).data?.windows;
  return windows?.length ? windows : null;
}
