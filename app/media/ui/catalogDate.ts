import { formatDate } from '~/i18n/runtime';

/** A catalogue's date in the user's short form. A text that is no date stays as it is. */
export function catalogDate(text: string, options?: Intl.DateTimeFormatOptions): string {
  // A day without a time would be read as UTC, and show as the day before in the west.
  const time = Date.parse(/^\d{4}-\d\d-\d\d$/.test(text) ? `${text}T00:00` : text);
  return Number.isNaN(time) ? text : formatDate(time, options);
}
