/*
 * Puts the usage counts of a period into one line of text, leaving out whatever was not counted.
 */
import type { ModelUsageCounts } from '~/core/api/settings/models';
import { formatNumber, type Translate } from '~/i18n/runtime';

const seconds = (ms: number) =>
  formatNumber(ms / 1_000, { style: 'unit', unit: 'second', unitDisplay: 'short', maximumFractionDigits: 1 });

const compact = (count: number) => formatNumber(count, { notation: 'compact', maximumFractionDigits: 1 });

/**
 * Small sums keep a third decimal, so 0.0123 reads as 0.012 instead of 0.01.
 */
const dollars = (cost: number) =>
  formatNumber(cost, { style: 'currency', currency: 'USD', maximumFractionDigits: cost < 1 ? 3 : 2 });

/** A period's calls, and whatever else was counted in it. */
export function modelUsageSummary(t: Translate, counts: ModelUsageCounts): string {
  const { calls, failures, avg_ms: averageMs, images = 0, cost_est: cost } = counts;
  // Either count may be absent, and the sum is then the other one alone.
  const tokens = (counts.tokens_in ?? 0) + (counts.tokens_out ?? 0);
  // Conditions that fail leave false in the list, which the filter below drops. The calls are
  // always there, so the line is never empty, and a cost of 0 still shows if there were calls.
  const parts = [
    t('models.usage.calls', { count: calls }),
    failures > 0 && t('models.usage.failed', { count: failures }),
    averageMs !== undefined && t('models.usage.avg', { time: seconds(averageMs) }),
    tokens > 0 && t('models.usage.tokens', { tokens: compact(tokens) }),
    images > 0 && t('models.usage.images', { count: images }),
    cost !== undefined && calls > 0 && t('models.usage.cost', { cost: dollars(cost) }),
  ];
  return parts.filter(Boolean).join(', ');
}
