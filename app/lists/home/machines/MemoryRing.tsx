/*
 * Draws a machine's memory as a ring, with the percentage or a sign in its middle. The level picks
 * the class and the sign, the share sets the length of the arc, and one label serves both as
 * tooltip and for screen readers.
 */
import type { DashboardHost } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { formatMegabytes, memoryFill, memoryPressure, pressureLabels } from './machineFacts';

const circle = { cx: 20, cy: 20, r: 15 };
/**
 * About 94.25. The arc is a dash of this length times the share, so a ring that is half full gets
 * a dash of about 47.1.
 */
const circumference = 2 * Math.PI * circle.r;
/**
 * These levels show a sign in place of the percentage.
 */
const signs: Record<string, string> = { unknown: '–', strained: '!' };

/** How full a machine's memory is, coloured by the pressure. */
export function MemoryRing({ host }: { host: DashboardHost }) {
  const t = useTranslate();
  const pressure = memoryPressure(host);
  // An unknown share counts as 0 here, so the numbers below stay valid.
  const fill = memoryFill(host) ?? 0;
  const pct = Math.round(fill * 100);
  const label =
    pressure === 'unknown'
      ? t('home.memoryUnknown')
      : t('home.memoryLabel', {
          pct,
          pressure: t(pressureLabels[pressure]),
          free: formatMegabytes(t, host.mem_available_mb),
          total: formatMegabytes(t, host.mem_total_mb),
        });
  return (
    <svg
      className={`mem-ring ${pressure}`}
      viewBox="0 0 40 40"
      role="img"
      aria-label={label}
      data-pressure={pressure}
      data-fill={fill.toFixed(2)}
    >
      <title>{label}</title>
      <circle {...circle} className="track" />
      {pressure !== 'unknown' && (
        <circle
          {...circle}
          strokeDasharray={`${fill * circumference} ${circumference}`}
          transform="rotate(-90 20 20)"
        />
      )}
      <text x={20} y={20}>
        {signs[pressure] ?? pct}
      </text>
    </svg>
  );
}
