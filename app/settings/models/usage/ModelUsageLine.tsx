/*
 * Lists a feature's usage for three fixed periods, each worded by modelUsageSummary.
 */
import { Fragment } from 'react';
import type { ModelRole } from '~/core/api/settings/models';
import { useTranslate } from '~/i18n/runtime';
import { modelUsageSummary } from './usageTexts';

/**
 * Each name is both a key of `usage` and the end of a text key, so a new period needs both.
 */
const periods = ['today', 'd7', 'd30'] as const;

/** How much a feature was used today, this week and this month. */
export function ModelUsageLine({ usage }: { usage: NonNullable<ModelRole['usage']> }) {
  const t = useTranslate();
  // A period without data is shown as zero calls, not left out.
  return (
    <dl className="model-usage" data-testid="model-usage">
      {periods.map((period) => (
        <Fragment key={period}>
          <dt>{t(`models.usage.${period}`)}</dt>
          <dd>{modelUsageSummary(t, usage[period] ?? { calls: 0, failures: 0 })}</dd>
        </Fragment>
      ))}
    </dl>
  );
}
