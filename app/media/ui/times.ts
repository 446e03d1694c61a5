import { formatDate, type Translate } from '~/i18n/runtime';

/** "42 min", or "1 h 5 min"; empty for an unknown length. */
export function minutesText(t: Translate, seconds: number | undefined): string {
  if (!seconds) return '';
  const minutes = Math.round(seconds / 60);
  if (minutes < 60) return t('media.practiceMinutes', { m: minutes });
  return t('media.practiceHours', { h: Math.floor(minutes / 60), m: minutes % 60 });
}

/** A catalogue's date in the user's short form. A text that is no date stays as it is. */
export function catalogDate(text: string, options?: Intl.DateTimeFormatOptions): string {
  // A day without a time would be read as UTC, and show as the day before in the west.
  const time = Date.parse(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00` : text);
  return Number.isNaN(time) ? text : formatDate(time, options);
}
