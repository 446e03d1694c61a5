import { formatDate } from '~/i18n/runtime';

/** A time in seconds, or a date as text, such as “5 Mar, 9:07”; empty if it is no time. */
export function shortDateTime(time: number | string | undefined): string {
  const date = new Date(typeof time === 'number' ? time * 1_000 : (time ?? ''));
  if (Number.isNaN(date.getTime())) return '';
  return formatDate(date, { day: 'numeric', month: 'short', hour: 'numeric', minute: '2-digit' });
}
