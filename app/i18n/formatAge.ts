import { type Translate, unknownTime } from './runtime';

const fiftyYears = 50 * 365 * 86_400;

/** False for an age in seconds that comes from a nonsensical timestamp, such as -1 or 1e21. */
export const isRealAge = (seconds: number) => Math.abs(seconds) < fiftyYears;

/** How long ago something was, in its largest unit: 5m, 3h, 2d. */
export function formatAge(t: Translate, seconds: number): string {
  if (!isRealAge(seconds)) return unknownTime;
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return t('home.agoMinutes', { n: Math.max(1, minutes) });
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? t('home.agoHours', { n: hours }) : t('home.agoDays', { n: Math.floor(hours / 24) });
}
