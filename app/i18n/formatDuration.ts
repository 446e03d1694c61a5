import { translate } from './runtime';

/** How long something took, in its two largest units: "59s", "1m 4s", "2h 10m". */
export function formatDuration(seconds: number): string {
  const s = Math.round(seconds) || 0;
  if (s < 60) return translate('speech.durationSeconds', { s });
  const m = Math.floor(s / 60);
  if (m < 60) return translate('speech.durationMinutes', { m, s: s % 60 });
  return translate('speech.durationHours', { h: Math.floor(m / 60), m: m % 60 });
}
