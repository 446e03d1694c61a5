/*
 * Turns the parts of one dashboard answer into foldable sections, each with its rows and, where
 * useful, a link to the full list. Sign-ins and questions can be answered in place: their rows go
 * through `usePlaces`, whose `keepDuring` wraps the sending, and the view is reloaded afterwards.
 * Unread replies can be marked read together. The agenda is apart from the rest: it has its own
 * data, error and reload, and so can show a failed load.
 */
import { Link } from 'react-router';
import { ThreadServer } from '~/conversation/page/ThreadServer';
import { answeredSignins, signinKey } from '~/core/api/devices/shellSignins';
import { hasNoAnswer } from '~/core/model/apiError';
import type { Dashboard, DashboardReply, ShellSigninRequest } from '~/core/sessions/reads/dashboardAnswer';
import { useSessionStates } from '~/core/sessions/reads/states';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { markSeenMany } from '~/core/sessions/seen/seen';
import { useTranslate } from '~/i18n/runtime';
import { loadCode } from '~/lib/async/lazyPart';
import { useAction } from '~/lib/async/useAction';
import { useStore } from '~/lib/store';
import { AgendaItem, MarkDoneToast } from '~/organiser/agenda/AgendaItem';
import { type Agenda, agendaKey } from '~/organiser/agenda/useAgenda';
import { canMarkDone } from '~/organiser/note/orgConfig';
import { ServiceNote } from '~/shell/controls/servers/ServiceNote';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { usePlaces } from '~/shell/ui/usePlaces';
import { SignInCard } from './alerts/SignInCard';
import { entryKey, useServerOf } from './dashboardRules';
import { FoldableSection } from './FoldableSection';
import { MachinesList } from './MachinesList';
import { DigestRow } from './rows/DigestRow';
import { RecapRow, UnreadReplyRow, WorkingRow } from './rows/dashboardRows';
import { endedNeeds } from './rows/EndedNote';
import { NeedCard } from './rows/NeedCard';
import type { DashboardView } from './useDashboard';

// The sections that list one part of the dashboard. Each shows nothing while its part is empty.

interface SectionProps {
  /**
   * The answer that the lists come from. `view` adds what goes with it: the time for ages, and the
   * ways to load it again.
   */
  data: Dashboard;
  view: DashboardView;
}

export function SignInsSection({ data, view }: SectionProps) {
  const t = useTranslate();
  const serverOf = useServerOf();
  // Requests answered here are filtered out at once, without waiting for the next dashboard answer
  // to drop them.
  const answered = useStore(answeredSignins);
  // Server and id together make the key, as an id alone needn't be unique among several servers.
  const keyOf = (request: ShellSigninRequest) => signinKey(serverOf(request), request.id);
  const signins = data.signins?.filter((request) => !answered.includes(keyOf(request))) ?? [];
  // `shown` is what gets drawn, `signins` what still waits. The heading counts the latter, so a
  // card that is kept while its answer is sent doesn't have to be in the count.
  const { shown, keepDuring } = usePlaces(signins, entryKey);
  if (!shown.length) return null;
  return (
    <FoldableSection id="signins" title={t('home.signins')} count={signins.length}>
      {shown.map((request) => (
        <SignInCard
          key={entryKey(request)}
          request={request}
          onAnswer={(send) => keepDuring(request, send).then(view.reload)}
        />
      ))}
    </FoldableSection>
  );
}

export function NeedsSection({ data: { needs_you: needs }, view }: SectionProps) {
  const t = useTranslate();
  // Ended questions go to `usePlaces` as well, so their notes can stay after the dashboard has
  // stopped listing them.
  const ended = useStore(endedNeeds).map(({ need }) => need);
  // Places are kept by session, the same key by which the ended entries are found. The test below
  // is on `shown`, not on `needs`: the section can remain with a count of 0 while an ended card is
  // open. `keepDuring` also gets a test of the result, where an undefined `next` means that the
  // outcome is unknown.
  const { shown, keepDuring } = usePlaces(needs, ({ session }) => session, ended);
  if (!shown.length) return null;
  return (
    <FoldableSection id="needs" title={t('home.needsYou')} count={needs.length}>
      {shown.map((need) => (
        <ThreadServer key={need.session} session={need.session}>
          <NeedCard
            need={need}
            onAnswer={(send) => keepDuring(need, send, ({ next }) => next !== undefined)}
            onSettled={view.reloadSoon}
          />
        </ThreadServer>
      ))}
    </FoldableSection>
  );
}

/** Marks threads read, also those that the user has marked unread. */
async function markAllRead(sessions: string[]): Promise<void> {
  // Comes first and isn't awaited, so the threads count as seen even if the step for the marked
  // ones fails.
  markSeenMany(sessions);
  // Sessions without a known row give an empty array and drop out. Of the rest, just those with
  // the user's own unread mark need the second step.
  const marked = sessions.flatMap((session) => knownSession(session) ?? []).filter((row) => row.marked_unread);
  // Rarely needed, and not part of the first load.
  if (marked.length) await (await loadCode(() => import('./takeBackUnread'))).takeBackUnread(marked);
}

export function UnreadSection({ unread, now }: { unread: DashboardReply[]; now: number }) {
  const t = useTranslate();
  // Runs the marking and holds its outcome, which `ActionNote` shows below the button.
  const marking = useAction();
  // The hook has to run before the early return, so it is told by a flag whether there is anything
  // to ask for. A session without a state gives undefined, and its row has no badge.
  const states = useSessionStates(unread.length > 0);
  if (!unread.length) return null;
  return (
    <FoldableSection id="unread" title={t('home.unreadReplies')} count={unread.length}>
      <ul className="dash-list">
        {unread.map((reply) => (
          <UnreadReplyRow key={reply.session} reply={reply} now={now} state={states[reply.session]} />
        ))}
      </ul>
      <button
        type="button"
        className="dash-more"
        onClick={() => marking.run('mark-read', () => markAllRead(unread.map(({ session }) => session)))}
      >
        {t('home.markAllRead')}
      </button>
      <ActionNote of={marking} />
    </FoldableSection>
  );
}

export function WorkingSection({ data: { working } }: Pick<SectionProps, 'data'>) {
  const t = useTranslate();
  // The early return comes after the hook, as hooks must run in the same order on every render.
  if (!working.length) return null;
  return (
    <FoldableSection id="working" title={t('home.workingNow')} count={working.length}>
      <ul className="dash-list">
        {working.map((work) => (
          <WorkingRow key={work.session} work={work} />
        ))}
      </ul>
    </FoldableSection>
  );
}

export function DigestsSection({ data: { digests }, view }: SectionProps) {
  const t = useTranslate();
  // Digests are optional in the answer, so a missing list is treated like an empty one.
  if (!digests?.length) return null;
  // Only for the count in the heading; the list shows every digest. One without speech can't be
  // heard, so it doesn't count.
  const unheard = digests.filter(({ speech }) => speech && !speech.heard);
  return (
    <FoldableSection id="digests" title={t('home.digests')} count={unheard.length}>
      <ul className="dash-list">
        {digests.map((digest) => (
          <DigestRow key={entryKey(digest)} digest={digest} now={view.now} />
        ))}
      </ul>
      <Link className="dash-more" to="/digests">
        {t('home.allDigests')}
      </Link>
    </FoldableSection>
  );
}

export function RecapsSection({ data: { recent }, view }: SectionProps) {
  const t = useTranslate();
  // The heading has no count, since these threads ask nothing of the user.
  if (!recent.length) return null;
  return (
    <FoldableSection id="recaps" title={t('home.recaps')}>
      <ul className="dash-list">
        {recent.map((row) => (
          <RecapRow key={row.session} row={row} now={view.now} />
        ))}
      </ul>
      <Link className="dash-more" to="/chats" state={{ fromHome: true }}>
        {t('home.allThreads')}
      </Link>
    </FoldableSection>
  );
}

export function MachinesSection({ data: { hosts }, view }: SectionProps) {
  const t = useTranslate();
  // A single machine is not worth a list, so the section begins with two.
  if (hosts.length < 2) return null;
  return (
    <FoldableSection id="machines" title={t('home.machines')}>
      <MachinesList hosts={hosts} now={view.now} />
    </FoldableSection>
  );
}

/**
 * Limits the rows drawn, not the count in the heading, which covers everything due.
 */
const agendaShownMax = 6;

/** What is due today, for a server with the Organiser, as it was last read. */
export function AgendaSection({ agenda: { data, config, error, reload, marking } }: { agenda: Agenda }) {
  const t = useTranslate();
  // Data from an earlier read wins over an error: the list stays as it was. Without data, a
  // section appears just for the kind of error that `hasNoAnswer` accepts, with a way to load
  // again. Any other case, such as a first load still under way, shows nothing.
  if (!data) {
    if (!hasNoAnswer({ error })) return null;
    return (
      <FoldableSection id="agenda" title={t('home.agenda')}>
        <Unanswered loads={[{ error, reload }]} />
      </FoldableSection>
    );
  }

  const { due, later } = data;
  // Is zero or negative when everything fits. With 8 due, 6 are listed and the link speaks of 2
  // more; with 4 due it is -2, and the link just opens the Organiser.
  const more = due.length - agendaShownMax;
  return (
    <FoldableSection id="agenda" title={t('home.agenda')} count={due.length}>
      <ServiceNote id="organiser" />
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
              onDone={canMarkDone(config, item) ? marking.markDone : undefined}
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
