import { localDay } from '~/lib/time';

/** The days that a date sheet offers, such as 2026-01-31. On a Saturday, `saturday` is the next one. */
export function dateChoices(now: Date) {
  const dayIn = (days: number) => localDay(new Date(now.getFullYear(), now.getMonth(), now.getDate() + days));
  return { today: dayIn(0), tomorrow: dayIn(1), saturday: dayIn(6 - now.getDay() || 7), nextWeek: dayIn(7) };
}
