import type { Translate } from '~/i18n/runtime';

/** "42 min", or "1 h 5 min"; empty for an unknown length. */
export function minutesText(t: Translate, seconds: number | undefined): string {
  if (!seconds) return '';
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return t('media.practiceMinutes', { m: minutes });
  return t('media.practiceHours', { h: Math.floor(minutes / 60), m: minutes % 60 });
}
