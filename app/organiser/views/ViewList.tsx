/*
 * Draws entries as rows, in two forms: the agenda grouped by day, and a plain list in the order
 * that it is given. Headings become `AgendaItem` rows and can be marked done where the config
 * allows it; files become links. Both forms pass the keys of their rows, in drawn order, to
 * `SortedKeys`, so that string has to follow the same order as the rows.
 */
import { Link } from 'react-router';
import { isOrgHeading } from '~/core/api/organiser/org';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { useTranslate } from '~/i18n/runtime';
import { groupBy } from '~/lib/data/lists';
import { nowSeconds } from '~/lib/time';
import { AgendaItem } from '~/organiser/agenda/AgendaItem';
import type { AgendaEntry, ListedEntry } from '~/organiser/agenda/orgLists';
import { agendaKey, dayTitle } from '~/organiser/agenda/useAgenda';
import { canMarkDone, type OrgConfig } from '~/organiser/note/orgConfig';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { Section } from '~/shell/ui/rows/Section';
import { fileAge, orgItemHref } from './viewRules';

interface ListProps<Item> {
  items: Item[];
  config: OrgConfig;
  onDone: (item: AgendaEntry) => void;
}

/**
 * `onDone` is optional here, unlike in the agenda, because the search shows its hits without it.
 */
interface ViewListProps
  extends Omit<ListProps<ListedEntry>, 'onDone'>,
    Partial<Pick<ListProps<ListedEntry>, 'onDone'>> {
  title?: string;
}

/** The agenda: what is overdue, each with its date, and then day by day. */
export function AgendaDays({ items, today, config, onDone }: ListProps<AgendaEntry> & { today: string }) {
  const t = useTranslate();
  // An entry without a date counts as today's, both for its place and for its title.
  const dayOf = ({ date }: AgendaEntry) => date || today;
  const titleOf = (day: string) => (day === today ? t('org.today') : dayTitle(t, day, today));
  /** Within a day, what has no time comes last. */
  const timeOf = (item: AgendaEntry) => `${dayOf(item)} ${item.time || '24'}`;
  // Nothing sorts again after this, so the days and the entries in them rely on it. As text,
  // "2026-03-05 09:30" comes before "2026-03-05 24", and so does "2026-03-05 23:59", which puts an
  // entry without a time at the end of its day.
  const byDay = items.toSorted((one, other) => timeOf(one).localeCompare(timeOf(other)));
  // Overdue entries share one section ahead of the days, whatever their dates.
  const days: [title: string, items: AgendaEntry[]][] = [
    ...groupBy(
      byDay.filter(({ overdue }) => overdue),
      () => t('org.overdue'),
    ),
    ...groupBy(
      byDay.filter(({ overdue }) => !overdue),
      (item) => titleOf(dayOf(item)),
    ),
  ];
  // An overdue entry from 2020-03-05 shows "03-05"; one that is overdue but dated today shows its
  // time.
  return (
    <SortedKeys order={days.flatMap(([, items]) => items.map(agendaKey)).join(' ')}>
      {days.map(([title, items]) => (
        <Section key={title} className="org-list" title={title}>
          <ul>
            {items.map((item) => (
              <AgendaItem
                key={agendaKey(item)}
                item={item}
                when={item.overdue && item.date < today ? item.date.slice(5) : item.time}
                onDone={canMarkDone(config, item) ? onDone : undefined}
              />
            ))}
          </ul>
        </Section>
      ))}
    </SortedKeys>
  );
}

function FileItem({ item }: { item: ListedEntry }) {
  const t = useTranslate();
  // The path to a thread is made from `session` alone, so a click notes which server has it before
  // the link is followed.
  const { session, server, title, path, draft, mtime } = item;
  return (
    <li className="agenda-item">
      <Link to={orgItemHref(item)} onClick={() => session && rememberThreadServer(session, server)}>
        <span className="agenda-title">{title || path}</span>
        {draft && <span className="agenda-when">{t('org.draft')}</span>}
        {mtime !== undefined && <span className="agenda-when">{t(...fileAge(mtime, nowSeconds()))}</span>}
      </Link>
    </li>
  );
}

/**
 * Files and headings in the order given, each heading with the month and day of its date. Without `onDone`, nothing can be
 * marked done.
 */
export const ViewList = ({ title, items, config, onDone }: ViewListProps) => (
  <SortedKeys order={items.map(agendaKey).join(' ')}>
    <Section className="org-list" title={title}>
      <ul>
        {items.map((item) =>
          isOrgHeading(item) ? (
            <AgendaItem
              key={agendaKey(item)}
              item={item}
              when={item.date.slice(5)}
              onDone={onDone && canMarkDone(config, item) ? onDone : undefined}
            />
          ) : (
            <FileItem key={agendaKey(item)} item={item} />
          ),
        )}
      </ul>
    </Section>
  </SortedKeys>
);
