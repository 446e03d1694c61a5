/*
 * Draws a feature's daily calls as a bar chart, with a readout of one day and a table of the same
 * numbers. The loaded series passes from ModelUsageChart to Chart, which works out the scale,
 * total and wording and holds the selected day. UsagePlot measures its own width, places the bars
 * and reports pointer and focus changes back to Chart. The selection is the day object itself,
 * compared by reference, so it has to be an element of the array being drawn.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import { fetchModelUsage, type ModelUsageDay } from '~/core/api/settings/models';
import { formatCalendarDay } from '~/i18n/formatCalendarDay';
import { formatNumber, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { barSegments, barWidth, plotHeight, type Segment, scaleTop } from './modelRules';
import './usageChart.css';

const radius = 3;

/**
 * Expects the segments from the base up, as barSegments returns them: the last one is taken for
 * the top of the bar and alone gets rounded corners. An empty list, from a day without calls,
 * draws nothing.
 */
function Bar({ segments, x, width }: { segments: Segment[]; x: number; width: number }) {
  return segments.map(({ kind, y, height }, index) => {
    const rounded = index === segments.length - 1;
    // A height of 40 gives a strip of 4, enough to cover the radius of 3. Half the height is the
    // limit, so on a low segment the strip stays clear of the upper corners.
    const foot = Math.min(4, height / 2);
    return (
      <g key={kind} className={`usage-${kind}`}>
        <rect x={x} y={y} width={width} height={height} rx={rounded ? radius : 0} />
        {/* Squares off the lower corners. */}
        {rounded && height > radius && <rect x={x} y={y + height - foot} width={width} height={foot} />}
      </g>
    );
  });
}

interface UsagePlotProps {
  days: ModelUsageDay[];
  /** The number of calls at the top of the scale. */
  top: number;
  label: string;
  selected: ModelUsageDay | undefined;
  describe: (day: ModelUsageDay) => string;
  onSelect: (day: ModelUsageDay | undefined) => void;
}

/** One bar per day. Pointing at a day's column, or focusing it, selects the day. */
function UsagePlot({ days, top, label, selected, describe, onSelect }: UsagePlotProps) {
  const box = useRef<HTMLFieldSetElement>(null);
  const [plotWidth, setPlotWidth] = useState(0);
  // Runs once, as the fieldset stays the same element while the plot is mounted; later resizes
  // arrive through the observer. Until the first measurement the width is 0 and no bars are drawn.
  useLayoutEffect(() => {
    const observer = new ResizeObserver(([entry]) => setPlotWidth(entry?.contentRect.width ?? 0));
    if (box.current) observer.observe(box.current);
    return () => observer.disconnect();
  }, []);

  // With 600 pixels for 30 days a column is 20 wide and its bar 20 - 6 = 14, so the first bar
  // starts at 10 - 7 = 3. The list must not be empty here, which Chart ensures by returning early.
  const column = plotWidth / days.length;
  const width = barWidth(column);
  // The SVG is one pixel higher than the scale because its lowest line lies at 96.5. It is hidden
  // from assistive technology, so the buttons carry each day's text instead.
  return (
    <fieldset ref={box} className="usage-plot" aria-label={label} onPointerLeave={() => onSelect(undefined)}>
      <svg width="100%" height={plotHeight + 1} aria-hidden="true">
        {[0, plotHeight / 2, plotHeight].map((y) => (
          <line key={y} x1="0" x2="100%" y1={y + 0.5} y2={y + 0.5} />
        ))}
        {plotWidth > 0 &&
          days.map((day, index) => (
            <Bar key={day.date} segments={barSegments(day, top)} x={(index + 0.5) * column - width / 2} width={width} />
          ))}
      </svg>
      <div className="usage-days">
        {days.map((day) => (
          <button
            key={day.date}
            type="button"
            className={day === selected ? 'selected' : undefined}
            aria-label={describe(day)}
            onPointerEnter={() => onSelect(day)}
            onClick={() => onSelect(day)}
            onFocus={() => onSelect(day)}
            onBlur={() => onSelect(undefined)}
          />
        ))}
      </div>
    </fieldset>
  );
}

/**
 * Falls back to the raw date when the formatter gives null or undefined.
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
  const [selected, setSelected] = useState<ModelUsageDay>();
  const [first] = days;
  const last = days.at(-1);
  // Without days there is nothing to read out, and Math.max of no values would be -Infinity. The
  // hooks stay above this return because their order must be the same in each render.
  if (!first || !last) return null;

  const count = days.length;
  // A busiest day of 12 calls gives a top of 20, and so ticks at 20, 10 and 0.
  const top = scaleTop(Math.max(...days.map(({ calls }) => calls)));
  const total = days.reduce((sum, { calls }) => sum + calls, 0);
  const describe = (day: ModelUsageDay) =>
    t('models.chart.readout', {
      date: dayLabel(day),
      calls: t('models.usage.calls', { count: day.calls }),
      failed: t('models.usage.failed', { count: day.failures }),
    });

  // With no day selected, the readout describes the last one of the series, so it is never blank.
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
export function ModelUsageChart({ server, feature }: { server: string; feature: string }) {
  const t = useTranslate();
  const usage = useLoad([feature], (signal) => fetchModelUsage(feature, 30, { signal, server }));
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
