import type { ModelUsageDay } from '~/core/api/settings/models';

/** In pixels, as are all lengths here. */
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
