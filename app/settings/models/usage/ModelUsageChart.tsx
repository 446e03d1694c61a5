/*
 * Loads a feature's daily usage and presents it as a figure: legend, axes, plot, readout, optional
 * note on the estimate, and table. Chart derives the scale and total from the whole series and
 * keeps the selected day, while UsagePlot only draws and reports which day is pointed at or
 * focused. The same describe function words both the plot's buttons and the live readout, so the
 * two agree.
 */
import { useState } from 'react';
import { fetchModelUsage, type ModelUsageDay } from '~/core/api/settings/models';
import { formatCalendarDay } from '~/i18n/formatCalendarDay';
import { formatNumber, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { scaleTop } from './chartGeometry';
import { UsagePlot } from './UsagePlot';
import './usageChart.css';

/**
 * The `??` keeps the unformatted date as the label if formatting yields nothing.
 */
const dayLabel = ({ date }: ModelUsageDay) => formatCalendarDay(date, { day: 'numeric', month: 'short' }) ?? date;

function UsageTable({ days }: { days: ModelUsageDay[] }) {
  const t = useTranslate();
  return (
    <details data-testid="usage-table">
      <summary>{t('models.chart.table')}</summary>
      <table>
        <thead>
          <tr>
            <th>{t('models.chart.day')}</th>
            <th>{t('models.chart.calls')}</th>
            <th>{t('models.chart.failed')}</th>
          </tr>
        </thead>
        <tbody>
          {days.map((day) => (
            <tr key={day.date}>
              <td>{dayLabel(day)}</td>
              <td>{formatNumber(day.calls)}</td>
              <td>{formatNumber(day.failures)}</td>
            </tr>
          ))}
        </tbody>
      </table>
    </details>
  );
}

function Chart({ days, estimate }: { days: ModelUsageDay[]; estimate: string }) {
  const t = useTranslate();
  // Holds one of the objects in `days`, not a date or an index, because the plot marks the
  // selected column by reference.
  const [selected, setSelected] = useState<ModelUsageDay>();
  const [first] = days;
  const last = days.at(-1);
  // Guards all that follows: the plot divides its width by the number of days, and the date axis
  // needs both ends. A series of one day passes, with that day as first and last.
  if (!first || !last) return null;

  const count = days.length;
  // The top is rounded up, so 51 calls give 100, and it is at least 4, so a series without any
  // calls still has a scale above zero.
  const top = scaleTop(Math.max(...days.map(({ calls }) => calls)));
  // Failed calls are already part of `calls`, so they are not added again.
  const total = days.reduce((sum, { calls }) => sum + calls, 0);
  const describe = (day: ModelUsageDay) =>
    t('models.chart.readout', {
      date: dayLabel(day),
      calls: t('models.usage.calls', { count: day.calls }),
      failed: t('models.usage.failed', { count: day.failures }),
    });

  // The tick texts and end dates are hidden from assistive technology, which gets the plot's
  // summary label, the live readout and the table instead. An empty estimate leaves its hint out.
  return (
    <figure className="usage-chart" data-testid="usage-chart">
      <figcaption>
        <b>{t('models.chart.title', { count })}</b>
        <span className="usage-legend" data-testid="usage-legend">
          <span className="dot usage-worked" /> {t('models.chart.ok')}
          <span className="dot usage-failed" /> {t('models.chart.failed')}
        </span>
      </figcaption>
      <div className="usage-axes">
        <div className="usage-ticks" aria-hidden>
          {[top, top / 2, 0].map((tick) => (
            <span key={tick}>{formatNumber(tick)}</span>
          ))}
        </div>
        <UsagePlot
          days={days}
          top={top}
          label={t('models.chart.summary', { calls: t('models.usage.calls', { count: total }), count })}
          selected={selected}
          describe={describe}
          onSelect={setSelected}
        />
        <div className="usage-dates" aria-hidden>
          <span>{dayLabel(first)}</span>
          <span>{dayLabel(last)}</span>
        </div>
      </div>
      <p aria-live="polite" data-testid="usage-readout">
        {describe(selected ?? last)}
      </p>
      {estimate && <p className="hint">{t('models.chart.estimate', { why: estimate })}</p>}
      <UsageTable days={days} />
    </figure>
  );
}

/** A feature's calls per day over the last 30 days. */
export function ModelUsageChart({ at, feature }: { at: string; feature: string }) {
  const t = useTranslate();
  // Asks for 30 days, but the title counts the days that the series really has.
  const usage = useLoad([feature], (signal) => fetchModelUsage(feature, 30, { signal, at }));
  return (
    <>
      <LoadState
        of={usage}
        loadingText={t('models.chart.loading')}
        errorText={(error) => t('models.chart.error', { error })}
        errorTestId="usage-chart-error"
      />
      {usage.data && <Chart days={usage.data.series} estimate={usage.data.estimate} />}
    </>
  );
}
