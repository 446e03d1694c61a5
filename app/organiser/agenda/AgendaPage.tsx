/*
 * Draws the agenda as sections: overdue, today, then one for each later day. `useAgenda` reads the
 * items, splits them into due and later, and supplies the `marking` that both the items and the
 * toast use, so a tick on an item is answered in the toast below.
 */
import { useTranslate } from '~/i18n/runtime';
import { groupBy } from '~/lib/data/lists';
import { listSummary, usePageContext } from '~/shell/ask/pageInView';
import { ServiceNote } from '~/shell/controls/servers/ServiceNote';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { Nav } from '~/shell/nav/Nav';
import { UserChip } from '~/shell/profile/UserChip';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { PageDock } from '~/shell/ui/page/PageDock';
import { Section } from '~/shell/ui/rows/Section';
import { LazySpeechControls } from '~/speech/player/LazySpeechControls';
import { AgendaItem, MarkDoneToast } from './AgendaItem';
import { type AgendaEntry, agendaKey, dayTitle, useAgenda } from './useAgenda';

/** The whole agenda, day by day. */
export function AgendaPage() {
  const t = useTranslate();
  const { offered, data, today, error, reload, marking } = useAgenda();
  // Until the first answer there is no data; the empty lists let the grouping below run and give
  // no sections.
  const { due = [], later = [] } = data ?? {};
  usePageContext({ label: t('home.agenda'), summary: listSummary(due.map(({ title }) => title)) });

  // Dates such as 2030-01-05 sort rightly as plain text. `toSorted` copies, so the list from the
  // hook keeps its order.
  const byDate = later.toSorted((one, other) => one.date.localeCompare(other.date));
  // Overdue counts as 1 and today as 0, so an overdue item compared with one of today gives 0 - 1
  // = -1 and comes first. Equal items keep their order, because the sort is stable.
  const days: [title: string, items: AgendaEntry[]][] = [
    ...groupBy(
      due.toSorted((one, other) => Number(other.overdue) - Number(one.overdue)),
      ({ overdue }) => t(overdue ? 'org.overdue' : 'org.today'),
    ),
    ...groupBy(byDate, ({ date }) => dayTitle(t, date, today)),
  ];
  return (
    <div className="page agenda-page">
      <header className="bar">
        <Nav current="organiser" />
        <UserChip compact />
      </header>
      <main className="settings">
        <ServiceNote id="organiser" />
        {offered ? (
          <LoadState of={{ data, error, loading: !error, reload }} empty={due.length === 0 && t('home.nothingDue')} />
        ) : (
          <p className="page-note">{t('org.notSetUp')}</p>
        )}
        <SortedKeys order={days.flatMap(([, items]) => items.map(agendaKey)).join(' ')}>
          {days.map(([title, items]) => (
            <Section key={title} title={title}>
              <ul>
                {items.map((item) => (
                  <AgendaItem key={agendaKey(item)} item={item} when={item.time} onDone={marking.markDone} />
                ))}
              </ul>
            </Section>
          ))}
        </SortedKeys>
        <MarkDoneToast of={marking} floating />
      </main>
      <PageDock>
        <LazySpeechControls />
      </PageDock>
    </div>
  );
}
