import type { ModelRole, ModelUsageCounts, ModelUsageDay } from '~/core/api/settings/models';
import { ApiError } from '~/core/model/apiError';
import { formatItems, formatNumber, type TextKey, type Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

export interface ModelDraft {
  /** A model's name; null for back to the default. */
  picked?: string | null;
  /** The text of the "Other" box while that is open. It takes the place of what was picked. */
  typed?: string;
}

/** What saving would send: a model's name or null. Undefined when the draft changes nothing. */
export function changeOf({ picked, typed }: ModelDraft, role: Pick<ModelRole, 'model' | 'chosen'>) {
  const choice = typed === undefined ? picked : typed.trim() || undefined;
  if (choice === null) return role.chosen ? null : undefined;
  return choice === role.model ? undefined : choice;
}

export const isModelName = (name: string) => /^[A-Za-z0-9][A-Za-z0-9._:/@+-]{0,119}$/.test(name);

/** Whether the server refused a request for this reason. */
export const isRefusal = (error: unknown, code: 'guest' | 'not_admin') =>
  error instanceof ApiError && error.status === 403 && error.payload.code === code;

const saveErrors: Record<string, TextKey> = {
  not_choosable: 'models.err.notChoosable',
  key: 'models.err.key',
  model: 'models.badName',
};

export function saveErrorText(t: Translate, error: Error): string {
  const known = error instanceof ApiError && own(saveErrors, String(error.payload.code));
  return known ? t(known) : t('models.err.other', { error: error.message });
}

const seconds = (ms: number) =>
  formatNumber(ms / 1_000, { style: 'unit', unit: 'second', unitDisplay: 'short', maximumFractionDigits: 1 });

const compact = (count: number) => formatNumber(count, { notation: 'compact', maximumFractionDigits: 1 });

const dollars = (cost: number) =>
  formatNumber(cost, { style: 'currency', currency: 'USD', maximumFractionDigits: cost < 1 ? 3 : 2 });

/** A period's calls, and whatever else was counted in it. */
export function modelUsageSummary(t: Translate, counts: ModelUsageCounts): string {
  const { calls, failures, avg_ms: averageMs, images = 0, cost_est: cost } = counts;
  const tokens = (counts.tokens_in ?? 0) + (counts.tokens_out ?? 0);
  return formatItems([
    t('models.usage.calls', { count: calls }),
    failures > 0 && t('models.usage.failed', { count: failures }),
    averageMs !== undefined && t('models.usage.avg', { time: seconds(averageMs) }),
    tokens > 0 && t('models.usage.tokens', { tokens: compact(tokens) }),
    images > 0 && t('models.usage.images', { count: images }),
    cost !== undefined && calls > 0 && t('models.usage.cost', { cost: dollars(cost) }),
  ]);
}

/** The height of the chart, in pixels as all lengths of it. */
export const plotHeight = 96;
const gap = 2;

/** The round number at the top of the scale. */
export function scaleTop(largest: number): number {
  if (largest <= 4) return 4;
  const power = 10 ** Math.floor(Math.log10(largest));
  return power * ([1, 2, 5].find((step) => step * power >= largest) ?? 10);
}

export const barWidth = (column: number) => Math.max(1, Math.min(24, column - Math.max(2, 0.3 * column)));

export interface Segment {
  kind: 'worked' | 'failed';
  /** Of its upper edge, counted down from the top of the plot. */
  y: number;
  height: number;
}

/** The parts of a day's bar, from the base up. */
export function barSegments({ calls, failures }: Omit<ModelUsageDay, 'date'>, top: number): Segment[] {
  const heightOf = (count: number) => (count / top) * plotHeight;
  const worked = heightOf(calls - failures);
  const segments: Segment[] = worked > 0 ? [{ kind: 'worked', y: plotHeight - worked, height: worked }] : [];
  if (failures > 0) {
    const height = Math.max(1, heightOf(failures) - (worked > 0 ? gap : 0));
    const foot = worked > 0 ? plotHeight - worked - gap : plotHeight;
    segments.push({ kind: 'failed', y: foot - height, height });
  }
  return segments;
}
