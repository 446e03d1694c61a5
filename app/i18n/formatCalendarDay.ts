import { formatDate } from './runtime';

/** Formats a YYYY-MM-DD date as that same day in every time zone; undefined if the text is no date. */
export function formatCalendarDay(day: string, options: Intl.DateTimeFormatOptions): string | undefined {
  const noon = new Date(`${day}T12:00:00`);
  return Number.isNaN(noon.getTime()) ? undefined : formatDate(noon, options);
}

/** Further ahead, a day could be taken for the same one of this year. */
const nearMs = 300 * 86_400_000;

/** A day of a server's calendar, such as "2026-12-30", in words. */
export function formatDay(day: string): string {
  const date = day.slice(0, 10);
  const year = Date.parse(date) - Date.now() > nearMs ? 'numeric' : undefined;
  return formatCalendarDay(date, { weekday: 'long', day: 'numeric', month: 'long', year }) ?? day;
}
