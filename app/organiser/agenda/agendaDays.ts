import type { OrgHeading } from '~/core/api/organiser/org';
import { formatDate, type Translate } from '~/i18n/runtime';
import { localDay } from '~/lib/localDay';

export const agendaKey = ({ path, at }: OrgHeading) => `${path}:${at}`;

/** What is due by `today`, and what comes later. An item without a date is due. */
export function splitAgenda(items: OrgHeading[], today: string) {
  const isDue = ({ overdue, date }: OrgHeading) => overdue || date <= today;
  return { due: items.filter(isDue), later: items.filter((item) => !isDue(item)) };
}

/** The heading of a day after today. */
export function dayTitle(t: Translate, day: string, today: string): string {
  // Noon, so that a change of the clocks cannot move it to another day.
  const date = new Date(`${day}T12:00`);
  if (Number.isNaN(date.getTime())) return day;
  const isTomorrow = localDay(new Date(date.getTime() - 86_400_000)) === today;
  return isTomorrow ? t('org.tomorrow') : formatDate(date, { weekday: 'long', day: 'numeric', month: 'long' });
}
