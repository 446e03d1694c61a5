/*
 * Shows the first due items of the agenda on home, with a link to the Organiser for the rest. The
 * agenda is read by the caller, and `marking` comes with it: the items start a "done" through it,
 * and the toast follows the same object.
 */
import { Link } from 'react-router';
import { hasNoAnswer } from '~/core/net/apiError';
import { useTranslate } from '~/i18n/runtime';
import { AgendaItem } from '~/organiser/agenda/AgendaItem';
import { agendaKey } from '~/organiser/agenda/agendaDays';
import { MarkDoneToast } from '~/organiser/agenda/MarkDoneToast';
import type { Agenda } from '~/organiser/agenda/useAgenda';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { FoldableSection } from './FoldableSection';

const agendaShownMax = 6;

/** What is due today, for a server with the Organiser, as it was last read. */
export function AgendaSection({ agenda: { data, error, reload, marking } }: { agenda: Agenda }) {
  const t = useTranslate();
  // Data comes before errors: when a later read fails, the items of the last one stay. Without
  // data, the section appears only for an error that `hasNoAnswer` accepts.
  if (!data) {
    if (!hasNoAnswer({ error })) return null;
    return (
      <FoldableSection id="agenda" title={t('home.agenda')}>
        <Unanswered loads={[{ error, reload }]} />
      </FoldableSection>
    );
  }

  const { due, later } = data;
  // With 8 due items this is 2, with 4 it is -2. Only a positive number is named in the link.
  const more = due.length - agendaShownMax;
  return (
    <FoldableSection id="agenda" title={t('home.agenda')} count={due.length}>
      {due.length === 0 ? (
        <p className="dash-card hint">
          {later.length > 0 ? t('home.nothingDueLater', { count: later.length }) : t('home.nothingDue')}
        </p>
      ) : (
        <ul className="dash-list">
          {due.slice(0, agendaShownMax).map((item) => (
            <AgendaItem
              key={agendaKey(item)}
              item={item}
              when={t(item.overdue ? 'home.agendaOverdue' : 'home.agendaToday')}
              onDone={marking.markDone}
            />
          ))}
        </ul>
      )}
      <MarkDoneToast of={marking} />
      <Link className="dash-more" to="/organiser" state={{ fromHome: true }}>
        {more > 0 ? t('home.moreInOrganiser', { count: more }) : t('home.openOrganiser')}
      </Link>
    </FoldableSection>
  );
}
