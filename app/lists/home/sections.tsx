import { Link } from 'react-router';
import { markSeenMany } from '~/core/notices/seen';
import type { Dashboard, DashboardReply } from '~/core/sessions/reads/dashboardAnswer';
import { useSessionStates } from '~/core/sessions/states/useSessionStates';
import { isAnsweredElsewhere } from '~/core/thread/answers';
import { useTranslate } from '~/i18n/runtime';
import { SignInCard } from '~/lists/home/alerts/SignInCard';
import { MachinesList } from '~/lists/home/machines/MachinesList';
import { DigestRow } from '~/lists/home/rows/DigestRow';
import { NeedCard } from '~/lists/home/rows/NeedCard';
import { RecapRow } from '~/lists/home/rows/RecapRow';
import { UnreadReplyRow } from '~/lists/home/rows/UnreadReplyRow';
import { WorkingRow } from '~/lists/home/rows/WorkingRow';
import { hasScreen } from '~/shell/nav/hasScreen';
import { usePlaces } from '~/shell/ui/usePlaces';
import { entryKey } from './dashboardRules';
import { FoldableSection } from './FoldableSection';
import type { DashboardView } from './useDashboard';

// The sections that list one part of the dashboard. Each shows nothing while its part is empty.

interface SectionProps {
  data: Dashboard;
  view: DashboardView;
}

export function SignInsSection({ data: { signins = [] }, view }: SectionProps) {
  const t = useTranslate();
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
  const { shown, keepDuring, release } = usePlaces(needs, ({ session }) => session);
  if (!shown.length) return null;
  return (
    <FoldableSection id="needs" title={t('home.needsYou')} count={needs.length}>
      {shown.map((need) => (
        <NeedCard
          key={need.session}
          need={need}
          onAnswer={(send) => keepDuring(need, send, isAnsweredElsewhere)}
          onSettled={view.settle}
          onClose={() => release(need)}
        />
      ))}
    </FoldableSection>
  );
}

export function UnreadSection({ unread, now }: { unread: DashboardReply[]; now: number }) {
  const t = useTranslate();
  const states = useSessionStates(unread.length > 0);
  if (!unread.length) return null;
  return (
    <FoldableSection id="unread" title={t('home.unreadReplies')} count={unread.length}>
      <ul className="dash-list">
        {unread.map((reply) => (
          <UnreadReplyRow key={reply.session} reply={reply} now={now} state={states[reply.session]} />
        ))}
      </ul>
      <button type="button" className="dash-more" onClick={() => markSeenMany(unread.map(({ session }) => session))}>
        {t('home.markAllRead')}
      </button>
    </FoldableSection>
  );
}

export function WorkingSection({ data: { working }, view }: SectionProps) {
  const t = useTranslate();
  if (!working.length) return null;
  return (
    <FoldableSection id="working" title={t('home.workingNow')} count={working.length}>
      <ul className="dash-list">
        {working.map((work) => (
          <WorkingRow key={work.session} work={work} skew={view.skew} />
        ))}
      </ul>
    </FoldableSection>
  );
}

export function DigestsSection({ data: { digests }, view }: SectionProps) {
  const t = useTranslate();
  if (!digests?.length) return null;
  const unheard = digests.filter(({ speech }) => speech && !speech.heard);
  return (
    <FoldableSection id="digests" title={t('home.digests')} count={unheard.length}>
      <ul className="dash-list">
        {digests.map((digest) => (
          <DigestRow key={entryKey(digest)} digest={digest} now={view.now} />
        ))}
      </ul>
      {hasScreen('/digests') && (
        <Link className="dash-more" to="/digests">
          {t('home.allDigests')}
        </Link>
      )}
    </FoldableSection>
  );
}

export function RecapsSection({ data: { recent }, view }: SectionProps) {
  const t = useTranslate();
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
  if (hosts.length < 2) return null;
  return (
    <FoldableSection id="machines" title={t('home.machines')}>
      <MachinesList hosts={hosts} now={view.now} />
    </FoldableSection>
  );
}
