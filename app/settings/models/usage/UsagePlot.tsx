/*
 * Draws one stacked bar per day in an SVG and lays a row of buttons with it for pointer and
 * keyboard. The width comes from a ResizeObserver, and the geometry module turns it and the day's
 * counts into pixels. The selection belongs to the parent: events go up through onSelect and come
 * back as `selected`.
 */
import { useLayoutEffect, useRef, useState } from 'react';
import type { ModelUsageDay } from '~/core/api/settings/models';
import { barSegments, barWidth, plotHeight, type Segment } from './chartGeometry';

const radius = 3;

function Bar({ segments, x, width }: { segments: Segment[]; x: number; width: number }) {
  return segments.map(({ kind, y, height }, index) => {
    // The last segment is the upper end of the bar, be it worked or failed calls; those below it
    // keep square corners.
    const rounded = index === segments.length - 1;
    // A segment 6 high gets a strip of 3, one of 40 a strip of 4. At 3 or less no strip is drawn.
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
  /**
   * Called with undefined when the pointer leaves the plot or a button loses focus.
   */
  onSelect: (day: ModelUsageDay | undefined) => void;
}

/** One bar per day. Pointing at a day's column, or focusing it, selects the day. */
export function UsagePlot({ days, top, label, selected, describe, onSelect }: UsagePlotProps) {
  const box = useRef<HTMLFieldSetElement>(null);
  const [plotWidth, setPlotWidth] = useState(0);
  useLayoutEffect(() => {
    // The entry can be undefined for the type checker, hence the fallback to 0, which also hides
    // the bars.
    const observer = new ResizeObserver(([entry]) => setPlotWidth(entry?.contentRect.width ?? 0));
    if (box.current) observer.observe(box.current);
    return () => observer.disconnect();
  }, []);

  const column = plotWidth / days.length;
  // Takes 30% of the column, at least 2 pixels, as space between bars and stays within 1 to 24: a
  // column of 50 would leave 35, so the bar is 24 wide and centred.
  const width = barWidth(column);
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
