import type { Translate } from '~/i18n/runtime';

/** A row's age in its largest unit, rounded: 5m, 3h, 2d. */
export function rowAge(t: Translate, seconds: number): string {
  if (seconds < 3_600) return t('home.agoMinutes', { n: Math.max(1, Math.round(seconds / 60)) });
  if (seconds < 86_400) return t('home.agoHours', { n: Math.round(seconds / 3_600) });
  return t('home.agoDays', { n: Math.round(seconds / 86_400) });
}
