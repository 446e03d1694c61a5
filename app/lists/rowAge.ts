import type { Translate } from '~/i18n/runtime';

const hour = 3_600;
const day = 24 * hour;

/** How long ago something was, in the shortest words; nothing for an unknown time. Both times are in seconds. */
export function rowAge(at: number | null | undefined, now: number, t: Translate): string {
  if (!at) return '';
  const age = now - at;
  if (age < hour) return t('home.agoMinutes', { n: Math.max(1, Math.round(age / 60)) });
  if (age < day) return t('home.agoHours', { n: Math.round(age / hour) });
  return t('home.agoDays', { n: Math.round(age / day) });
}
