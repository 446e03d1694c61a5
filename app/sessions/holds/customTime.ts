import { maxHoldAheadMs, parseDateTimeInput, type SnoozeUnit, snoozeSteps } from '~/core/sessions/holds/snooze';
import type { TextKey } from '~/i18n/runtime';

/** The unit's count that is nearest to the given one; the smaller on a tie. */
export const nearestStep = (count: number, unit: SnoozeUnit): number =>
  snoozeSteps[unit].reduce((best, step) => (Math.abs(step - count) < Math.abs(best - count) ? step : best));

/** A date and time as typed: its value in seconds, or why it cannot be used. */
export function checkDateTime(text: string, nowMs: number): { at: number } | { problem: TextKey } {
  const at = parseDateTimeInput(text);
  if (at === null) return { problem: 'thread.quietAtNone' };
  if (at * 1_000 <= nowMs) return { problem: 'thread.quietAtPast' };
  return at * 1_000 - nowMs > maxHoldAheadMs ? { problem: 'thread.quietAtFar' } : { at };
}
