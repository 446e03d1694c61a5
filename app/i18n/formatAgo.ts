import { isRealAge } from './formatAge';
import { type Translate, unknownTime } from './runtime';

/** An age in seconds, rounded to its largest unit: now, 2m, 3h, 2d. (`formatAge` rounds down and never says "now".) */
export function formatAgo(t: Translate, seconds: number): string {
  if (!isRealAge(seconds)) return '';
  if (seconds < 60) return t('home.agoNow');
  if (seconds < 3_600) return t('home.agoMinutes', { n: Math.round(seconds / 60) });
  if (seconds < 86_400) return t('home.agoHours', { n: Math.round(seconds / 3_600) });
  return t('home.agoDays', { n: Math.round(seconds / 86_400) });
}

/** An age in seconds, to stand inside a sentence: "5 min ago". */
export function formatSeenAgo(t: Translate, seconds: number): string {
  if (!isRealAge(seconds)) return unknownTime;
  if (seconds < 90) return t('home.justNow');
  if (seconds < 3_600) return t('home.minAgo', { n: Math.round(seconds / 60) });
  if (seconds < 86_400) return t('home.hAgo', { n: Math.round(seconds / 3_600) });
  return t('home.dAgo', { n: Math.round(seconds / 86_400) });
}
