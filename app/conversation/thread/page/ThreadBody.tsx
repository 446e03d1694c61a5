import { useState } from 'react';
import { useNavigate } from 'react-router';
import { useSessionSettings } from '~/composer/tools/useSessionSettings';
import { AgentTools, PlanHint } from '~/conversation/footer/AgentTools';
import { StatusNoteLine } from '~/conversation/footer/StatusNoteLine';
import { ApprovalCard } from '~/conversation/questions/ApprovalCard';
import { runReplyAction } from '~/conversation/suggestions/runReplyAction';
import { ConvertedFrom } from '~/conversation/thread/header/ConvertedFrom';
import { sendMessage } from '~/conversation/thread/send/sendMessage';
import { threadOperations } from '~/conversation/thread/send/threadOperations';
import type { StopMode } from '~/conversation/thread/stopRule';
import { ThreadView, type ViewSlots } from '~/conversation/thread/ThreadView';
import type { Jump } from '~/conversation/viewport/useConversationScroll';
import { stopSession } from '~/core/api/conversations/conversations';
import { errorText } from '~/core/net/apiError';
import { isRoom } from '~/core/sessions/rowKinds';
import type { ReplyAction } from '~/core/thread/liveRecords';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { createStore } from '~/lib/store';
import { useQuestionUp } from '~/shell/bars/useQuestionUp';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { EmptyThread } from './EmptyThread';
import { useThreadPage } from './pageContext';
import { useAnnounceReplies } from './useAnnounceReplies';
import { useTimeline } from './useTimeline';
import { useViewOptions } from './useViewOptions';

const noActions: ReplyAction[] = [];

interface ThreadBodyProps {
  live: ThreadLive;
  note: StatusNote | null;
  jumpTo: Jump | null;
}

/** Feeds the thread view from the page: the timeline, the send path, and what goes into the view's slots. */
export function ThreadBody({ live, note, jumpTo }: ThreadBodyProps) {
  const { session, thread, row, agent, hasAgent, sealed, ended, composer, showNote, goTo } = useThreadPage();
  const navigate = useNavigate();
  const options = useViewOptions();
  const approval = sealed ? null : live.approval;
  const { items, hideMessage } = useTimeline(session, live, sealed, approval);
  useQuestionUp(approval !== null, approval?.key);
  useAnnounceReplies(sealed ? null : live, approval);

  const fail = (text: string) => showNote({ text, failed: true });
  const [runNow] = useState(() => createStore(false));
  const settings = useSessionSettings(session, hasAgent && !sealed && (!live.isRunning || approval !== null), fail);
  const ownAgent = settings.settings?.agent || agent;
  const inRoom = isRoom(row);
  const deps = {
    session,
    thread,
    composer: composer.handle,
    isRoom: inRoom,
    ownAgent,
    runNow,
    showNote,
    hideMessage,
    navigate,
  };
  const operations = { ...threadOperations(deps, hasAgent), goTo: (id: string) => void goTo(id) };

  const onStop = (speech: StopMode) => void stopSession({ session, speech }).catch((error) => fail(errorText(error)));
  const onAction = async (action: ReplyAction) => {
    showNote(null);
    const reply = thread.view.get().messages.findLast(({ role }) => role === 'assistant');
    const compact = () => void sendMessage(deps, '/compact');
    const outcome = await runReplyAction(action, { session, reply: reply?.id ?? '', navigate, compact });
    if (outcome?.text) showNote(outcome);
  };

  const slots: ViewSlots = {
    empty: items.length === 0 && <EmptyThread session={session} live={live} row={row} sealed={sealed} />,
    beforeMessages: row?.converted_from && <ConvertedFrom from={row.converted_from} />,
    dock: approval && (
      <>
        <ApprovalCard key={approval.key} approval={approval} />
        <PlanHint {...settings} />
      </>
    ),
    status: <StatusNoteLine note={note} error={items.length ? live.error : ''} onDismiss={() => showNote(null)} />,
    tools: hasAgent && <AgentTools {...settings} agent={agent} runNow={runNow} />,
  };
  const isRunning = live.isRunning && !ended;
  return (
    <ThreadView
      items={items}
      composer={composer}
      onSend={(text, how) => sendMessage(deps, text, how)}
      operations={operations}
      options={options}
      slots={slots}
      activity={{ isRunning, working: ended ? null : live.working, workingAt: live.workingAt, onStop }}
      replies={{ suggestions: live.suggestions, actions: inRoom ? noActions : live.actions, onAction }}
      earlier={live.older && !live.stale ? { ...live.earlier, load: () => thread.history.loadEarlier() } : undefined}
      jumpTo={jumpTo}
    />
  );
}
