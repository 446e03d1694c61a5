import type { Translate } from './runtime';

/** How long something has run: "59s", "1m 01s", "1h 2m". */
export function durationText(t: Translate, seconds: number): string {
  const s = Math.max(0, Math.floor(seconds));
  if (s < 60) return t('home.durSeconds', { s });
  if (s < 3_600) return t('home.durMinutes', { m: Math.floor(s / 60), s: String(s % 60).padStart(2, '0') });
  return t('home.durHours', { h: Math.floor(s / 3_600), m: Math.floor((s % 3_600) / 60) });
}
