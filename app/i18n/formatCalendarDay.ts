import { formatDate } from './runtime';

/** Formats a YYYY-MM-DD date as that same day in every time zone; undefined if the text is no date. */
export function formatCalendarDay(day: string, options: Intl.DateTimeFormatOptions): string | undefined {
  const noon = new Date(`${day}T12:00:00`);
  return Number.isNaN(noon.getTime()) ? undefined : formatDate(noon, options);
}
