/*
 * Lays out the dashboard's sections in one column, or in two when the screen is wide. The status
 * and tools groups are built first and then placed according to the width. What comes after the
 * agenda is held back until the agenda has an answer or its time is up. The speech output sheet is
 * opened from within either group, but its state is held at the top.
 */
import { useEffect, useState } from 'react';
import { useCanStartAgentChats } from '~/core/device/rules';
import { useFeature } from '~/core/net/features/featureHooks';
import type { Dashboard, DashboardReply } from '~/core/sessions/reads/dashboardAnswer';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useMediaQuery } from '~/lib/dom/useMediaQuery';
import { AlertsSection } from '~/lists/home/alerts/AlertsSection';
import { ListeningLine } from '~/lists/home/rows/ListeningLine';
import { QuickStart } from '~/lists/home/rows/QuickStart';
import { type Agenda, useAgenda } from '~/organiser/agenda/useAgenda';
import { AgendaSection } from './AgendaSection';
import { FoldableSection } from './FoldableSection';
import {
  DigestsSection,
  MachinesSection,
  NeedsSection,
  RecapsSection,
  SignInsSection,
  UnreadSection,
  WorkingSection,
} from './sections';
import type { DashboardView } from './useDashboard';

/**
 * The dynamic import leaves the sheet's code to be fetched apart from this module.
 */
const LazySpeechOutputSheet = lazyPart(
  async () => (await import('~/speech/output/SpeechOutputSheet')).SpeechOutputSheet,
);

/** The same width as in home.css. */
const roomForTwoColumns = '(min-width: 56rem)';

/** A slow agenda holds up what is below it for no longer than this. */
const agendaWaitMs = 2_000;

/** Whether what is below the agenda can show without being pushed down by it. */
function useAgendaSettled({ offered, data, error }: Agenda): boolean {
  // Never set back to false, so the time limit counts once for each mount.
  const [waited, setWaited] = useState(false);
  // Runs on mount only; the cleanup stops the timer from setting state after an unmount.
  useEffect(() => {
    const timer = setTimeout(() => setWaited(true), agendaWaitMs);
    return () => clearTimeout(timer);
  }, []);
  // Any one of the three is enough. With no agenda on offer the result is true on the first
  // render, so nothing below appears late.
  return waited || !offered || Boolean(data ?? error);
}

interface HomeSectionsProps {
  data: Dashboard;
  /**
   * Gives the sections the current time and the reload function, which also runs when the speech
   * output changes.
   */
  view: DashboardView;
  unread: DashboardReply[];
}

/** The home page's sections. On a wide screen, those that the user reads and answers have a column of their own. */
export function HomeSections({ data, view, unread }: HomeSectionsProps) {
  const t = useTranslate();
  const isWide = useMediaQuery(roomForTwoColumns);
  const hasMusic = useFeature('music');
  const canStartChats = useCanStartAgentChats();
  const agenda = useAgenda();
  const settled = useAgendaSettled(agenda);
  // Lives outside both groups, so moving them between columns doesn't close the sheet.
  const [outputOpen, setOutputOpen] = useState(false);
  const openOutput = () => setOutputOpen(true);
  const { speech } = data;

  // The agenda is the part whose height is uncertain, so only the listening section after it is
  // held back.
  const status = (
    <>
      <AlertsSection view={view} />
      <WorkingSection data={data} view={view} />
      <DigestsSection data={data} view={view} />
      <AgendaSection agenda={agenda} />
      {settled && (hasMusic || speech.now.live || speech.queued.length > 0) && (
        <FoldableSection id="listening" title={t('home.listening')}>
          <ListeningLine fallback={speech} onOpenOutput={openOutput} />
        </FoldableSection>
      )}
    </>
  );
  // Quick start depends on the right to start chats, while the machines show regardless of it.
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
  // In the single column the reading order is needs, unread, status, recaps, tools. From 56rem up,
  // status and tools move to the side and recaps no longer wait.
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
      {outputOpen && <LazySpeechOutputSheet onClose={() => setOutputOpen(false)} onChanged={view.reload} />}
    </div>
  );
}
