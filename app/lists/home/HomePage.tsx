/*
 * Puts together the home screen from one dashboard view, which covers the servers that are
 * switched on. HomePage reads the view, picks out the unread replies and hands both to
 * HomeSections, which lays them out in one or two columns. Parts that stand below the agenda wait
 * until it has settled, so they don't jump when it fills. The data may be a stored copy, and an
 * error can stand beside data, so the page treats the two separately.
 */
import { useEffect, useState } from 'react';
import { Link } from 'react-router';
import { errorText } from '~/core/model/apiError';
import { useCanStartAgentChats } from '~/core/native/rules';
import { useFeature } from '~/core/net/features/featureHooks';
import type { Dashboard, DashboardReply } from '~/core/sessions/reads/dashboardAnswer';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { rowStore } from '~/core/sessions/rows/rowStore';
import { isReplyUnread } from '~/core/sessions/rows/rowTests';
import { seenVersion } from '~/core/sessions/seen/seen';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useMediaQuery } from '~/lib/dom/layout';
import { liveReaders, useStore } from '~/lib/store';
import { NewChatKey } from '~/lists/list/NewChatKey';
import { RefreshKey } from '~/lists/list/RefreshKey';
import { useServerChoice } from '~/lists/model/threadFilter';
import { type Agenda, useAgenda } from '~/organiser/agenda/useAgenda';
import { MailCount } from '~/sessions/spaces/counts';
import { usePageContext } from '~/shell/ask/pageInView';
import { ServerStrip } from '~/shell/controls/servers/ServerStrip';
import { Nav } from '~/shell/nav/Nav';
import { UserChip } from '~/shell/profile/UserChip';
import { useContentPending } from '~/shell/start/firstContent';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Toast } from '~/shell/ui/feedback/Toast';
import { PageDock } from '~/shell/ui/page/PageDock';
import { LazySpeechControls } from '~/speech/player/LazySpeechControls';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { AlertsSection } from './alerts/AlertsSection';
import { homeSummary, quickStarts } from './dashboardRules';
import { FoldableSection } from './FoldableSection';
import { ListeningLine } from './rows/ListeningLine';
import { SpeechDefaultChip } from './SpeechDefaultChip';
import {
  AgendaSection,
  DigestsSection,
  MachinesSection,
  NeedsSection,
  RecapsSection,
  SignInsSection,
  UnreadSection,
  WorkingSection,
} from './sections';
import { type DashboardView, useDashboard } from './useDashboard';
import './home.css';
import './rows/rows.css';

/**
 * Imported on demand, which keeps the sheet's code out of this module's static imports. It is
 * rendered only while the output sheet is open.
 */
const LazySpeechOutputSheet = lazyPart(
  async () => (await import('~/speech/output/SpeechOutputSheet')).SpeechOutputSheet,
);

/**
 * Takes just the two dashboard fields that the chips are built from, so it can be rendered without
 * a whole dashboard.
 */
interface QuickStartProps extends Pick<Dashboard, 'places' | 'agents'> {
  /**
   * The last chip opens the speech output sheet, whose open state belongs to HomeSections.
   */
  onOpenOutput: () => void;
}

/** Chips that start a chat in one of the user's working folders. */
function QuickStart({ places, agents, onOpenOutput }: QuickStartProps) {
  // The chips from quickStarts use their link target as key, so two of them must not lead to the
  // same address. The chips for a new chat and for speech output follow even when quickStarts
  // returns nothing.
  const t = useTranslate();
  return (
    <div className="dash-chips">
      {quickStarts({ places, agents }).map(({ label, to, mail }) => (
        <Link key={to} className="pill" to={to}>
          {label}
          {mail > 0 && <MailCount n={mail} />}
        </Link>
      ))}
      <Link className="pill" to="/new">
        {t('home.quickNewChat')}
      </Link>
      <button type="button" className="pill" onClick={onOpenOutput}>
        {t('home.quickSpeechOutput')}
      </button>
    </div>
  );
}

/** The same width as in home.css. */
const roomForTwoColumns = '(min-width: 56rem)';

/** A slow agenda holds up what is below it for no longer than this. */
const agendaWaitMs = 2_000;

/** Whether what is below the agenda can show without being pushed down by it. */
function useAgendaSettled({ offered, data, error }: Agenda): boolean {
  // Turns true once and stays so until the component unmounts, so after the wait a later change in
  // the agenda can't hide the parts below again.
  const [waited, setWaited] = useState(false);
  // The empty dependency list starts the timer once per mount. A re-render in between doesn't
  // start the two seconds over, and unmounting cancels them.
  useEffect(() => {
    const timer = setTimeout(() => setWaited(true), agendaWaitMs);
    return () => clearTimeout(timer);
  }, []);
  // An agenda that isn't offered takes no wait at all. Otherwise either data or an error ends it:
  // an agenda that fails after 300 ms releases the rest then, and one that stays silent does so
  // after 2,000 ms.
  return waited || !offered || Boolean(data ?? error);
}

interface HomeSectionsProps {
  data: Dashboard;
  view: DashboardView;
  /**
   * Already filtered by HomePage, which also uses the same list for the page summary.
   */
  unread: DashboardReply[];
}

/** The home page's sections. On a wide screen, those that the user reads and answers have a column of their own. */
function HomeSections({ data, view, unread }: HomeSectionsProps) {
  const t = useTranslate();
  const isWide = useMediaQuery(roomForTwoColumns);
  const hasMusic = useFeature('music');
  const canStartChats = useCanStartAgentChats();
  const agenda = useAgenda();
  const settled = useAgendaSettled(agenda);
  // Kept here and not in a section, because both the listening line and the quick start chips open
  // the sheet. It also stays open when the layout changes between one and two columns.
  const [outputOpen, setOutputOpen] = useState(false);
  const openOutput = () => setOutputOpen(true);
  // The line names the output of what is read now. The player may still stand at another server's last reply.
  const listening = useSpeech(({ now }) => replyServer({ now, finished: null }));
  const { speech } = data;

  // Built once and placed in either the main or the side column. Crossing the width limit gives
  // these sections another parent, so React mounts them anew and their local state starts over.
  // The listening section comes after the agenda and therefore waits for it; it shows when the
  // music feature is on, or when speech is live or queued.
  const status = (
    <>
      <AlertsSection view={view} />
      <WorkingSection data={data} />
      <DigestsSection data={data} view={view} />
      <AgendaSection agenda={agenda} />
      {settled && (hasMusic || speech.now.live || speech.queued.length > 0) && (
        <FoldableSection id="listening" title={t('home.listening')}>
          <ListeningLine server={listening} fallback={speech} onOpenOutput={openOutput} />
        </FoldableSection>
      )}
    </>
  );
  // Stands below the status sections in both layouts, so both places that use it check that the
  // agenda has settled.
  const tools = (
    <>
      {canStartChats && (
        <FoldableSection id="start" title={t('home.quickStart')}>
          <QuickStart places={data.places} agents={data.agents} onOpenOutput={openOutput} />
        </FoldableSection>
      )}
      <MachinesSection data={data} view={view} />
    </>
  );
  // Recaps wait for the agenda only in the single column, where they come after it. On a wide
  // screen the agenda is in the side column and can't push them down.
  return (
    <div className="dash-columns">
      <div className="dash-column">
        <SignInsSection data={data} view={view} />
        <NeedsSection data={data} view={view} />
        <UnreadSection unread={unread} now={view.now} />
        {!isWide && status}
        {(isWide || settled) && <RecapsSection data={data} view={view} />}
        {!isWide && settled && tools}
      </div>
      {isWide && (
        <div className="dash-column side">
          {status}
          {settled && tools}
        </div>
      )}
      {outputOpen && (
        <LazySpeechOutputSheet server={listening} onClose={() => setOutputOpen(false)} onChanged={view.reload} />
      )}
    </div>
  );
}

/**
 * Judges by the session's known row if there is one, and by the reply's own fields if not. The
 * time compared is the reply's in both cases.
 */
const isUnreadReply = (reply: DashboardReply) => isReplyUnread(knownSession(reply.session) ?? reply, reply.at);
/**
 * Created once for the module, so each render passes useStore the same store. It is tied to the
 * seen version and the rows, the state that the unread test depends on.
 */
const unreadReaders = liveReaders({ isUnreadReply }, seenVersion, rowStore);

/** The first screen: what needs the user, what is working and what was said, on every server in use. */
export function HomePage() {
  const t = useTranslate();
  const choice = useServerChoice();
  const view = useDashboard(choice.on);
  // The data and the error are independent: after a failed read, older data can still be on
  // screen.
  const { data, stale, error, missing, reload } = view;
  // Takes the place of the module's function of the same name inside this component, so the filter
  // below uses the reader that comes from the store.
  const { isUnreadReply } = useStore(unreadReaders);
  // Without data, or without replies in it, this is an empty list, so the code below needs no
  // check.
  const unread = data?.replies?.filter(isUnreadReply) ?? [];
  // An error ends both kinds of waiting. A stored copy without an error counts as outdated but not
  // as missing.
  useContentPending({ missing: !data && !error, outdated: stale && !error });
  usePageContext({ label: t('nav.home'), summary: data && homeSummary(t, data, unread) });

  // Where there are several, their strip says why something is missing.
  const trouble = choice.servers.length < 2 && formatItems(missing.map(({ error }) => error && errorText(error)));

  return (
    <div className="page home-page">
      <header className="bar">
        <Nav current="home" />
        <RefreshKey loading={!error} stale={stale} testId="dash-refresh" onClick={reload} />
        <SpeechDefaultChip />
        <UserChip />
      </header>
      <main>
        <ServerStrip {...choice} missing={missing} />
        {data && <HomeSections data={data} view={view} unread={unread} />}
        {data && <p className="load-state dash-empty">{t('settings.nothingWaiting')}</p>}
        {!data && <LoadState of={{ data, error, loading: true, reload }} />}
      </main>
      <PageDock>
        {data && trouble && <Toast failed>{trouble}</Toast>}
        <NewChatKey withLabel />
        <LazySpeechControls />
      </PageDock>
    </div>
  );
}
