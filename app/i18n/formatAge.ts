import type { Translate } from './runtime';

/** How long ago something was, in its largest unit: 5m, 3h, 2d. */
export function formatAge(t: Translate, seconds: number): string {
  const minutes = Math.floor(seconds / 60);
  if (minutes < 60) return t('home.agoMinutes', { n: Math.max(1, minutes) });
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? t('home.agoHours', { n: hours }) : t('home.agoDays', { n: Math.floor(hours / 24) });
}
