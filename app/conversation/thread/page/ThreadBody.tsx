/*
 * Joins the page's context and the live thread state into the props of ThreadView. The live state
 * first passes through the reading clock and the timeline, which yield the items, and everything
 * around them goes into named slots. Sealed threads, rooms and docked pages each switch off some
 * of these parts. It also listens for answers given elsewhere and for accepted sends, for as long
 * as the session stays the same.
 */
import { useEffect, useEffectEvent } from 'react';
import { focusComposerSoon } from '~/composer/composerBox';
import type { useSessionSettings } from '~/composer/tools/useSessionSettings';
import { ThreadTasks } from '~/conversation/agents/ThreadTasks';
import { AgentTools, PlanHint } from '~/conversation/footer/AgentTools';
import { StatusNoteLine } from '~/conversation/footer/StatusNoteLine';
import { ThreadStatusLine } from '~/conversation/footer/status/ThreadStatusLine';
import { ApprovalCard } from '~/conversation/questions/ApprovalCard';
import { useThreadActions } from '~/conversation/thread/actions/context';
import { ConvertedFrom } from '~/conversation/thread/header/ConvertedFrom';
import { ThreadView, type ViewSlots } from '~/conversation/thread/ThreadView';
import type { Jump } from '~/conversation/viewport/jumpToMessage';
import { UnheardRow } from '~/conversation/voice/marks/UnheardRow';
import { LazyThreadPlayer } from '~/conversation/voice/reading/LazyThreadPlayer';
import { useReadingClock } from '~/conversation/voice/reading/useReadingClock';
import { useThreadVoice } from '~/conversation/voice/useThreadVoice';
import { errorText } from '~/core/net/apiError';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { onAnsweredElsewhere } from '~/core/thread/answers';
import { onSendOutcome } from '~/core/thread/sends';
import type { ReplyAction } from '~/core/thread/state';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { useTranslate } from '~/i18n/runtime';
import { useQuestionUp } from '~/shell/bars/useQuestionUp';
import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { useTimeline } from './data/useTimeline';
import { EmptyThread } from './EmptyThread';
import { LazyRoomTools } from './lazyPageParts';
import { useThreadPage } from './pageContext';
import { useAnnounceReplies } from './useAnnounceReplies';
import { useViewOptions } from './useViewOptions';

/**
 * One shared array, so a room's view gets the same reference on every render.
 */
const noActions: ReplyAction[] = [];
/**
 * Loads the runner's code at the first tap on an action; later calls get the module that is
 * already loaded.
 */
const loadActionRunner = () => import('~/conversation/suggestions/runReplyAction');

interface ThreadBodyProps {
  live: ThreadLive;
  settings: ReturnType<typeof useSessionSettings>;
  /** The open header shows the repository, so the status line does not. */
  headerOpen: boolean;
  note: StatusNote | null;
  jumpTo: Jump | null;
}

/** Feeds the thread view from the page: the timeline, the send path, and what goes into the view's slots. */
export function ThreadBody({ live, settings, headerOpen, note, jumpTo }: ThreadBodyProps) {
  const { session, thread, row, agent, sealed, ended, composer, delegation, navigate, showNote, dock } =
    useThreadPage();
  const actions = useThreadActions();
  const t = useTranslate();
  const options = useViewOptions();
  // Null for a sealed thread, which keeps the question out of the voice, the timeline, the
  // announcements and the dock alike.
  const approval = sealed ? null : live.approval;
  // The voice needs resync, while the rest of the clock goes over the live state in the timeline,
  // where its fields win over those of the same name.
  const { resync, ...clock } = useReadingClock(session, live);
  const threadVoice = useThreadVoice(approval, resync);
  const items = useTimeline(session, { ...live, ...clock }, sealed, approval);
  useQuestionUp(approval !== null && !dock, approval?.key);
  useAnnounceReplies(sealed ? null : live, approval);

  const fail = (text: string) => showNote({ text, failed: true });
  // An effect event sees the latest translation and note function, so the subscription below needs
  // to be renewed only when the session changes.
  const sayAnswered = useEffectEvent(() => {
    fail(t('thread.answeredElsewhere'));
    // The user goes on writing in the box.
    if (isTextFieldFocused()) focusComposerSoon();
  });
  useEffect(() => onAnsweredElsewhere(session, () => sayAnswered()), [session]);
  const recheck = useEffectEvent(delegation.recheck);
  // The effect returns what the subscription gives back, so React ends it on unmount or before it
  // listens to another session. Only an accepted send triggers the recheck; other outcomes leave
  // the delegation as it is.
  useEffect(() => onSendOutcome(session, (outcome) => outcome === 'accepted' && recheck()), [session]);
  const inRoom = isRoom(row);

  const onReplyAction = async (action: ReplyAction) => {
    showNote(null);
    // Read from the store at the time of the tap, so the action goes to the newest assistant
    // message and not to the one of the last render. Without one, the id is an empty string.
    const reply = thread.view.get().messages.findLast(({ role }) => role === 'assistant');
    const compact = () => void actions.send('/compact');
    // The second callback catches only a failure to load the code, such as when offline. An error
    // from the action itself isn't turned into a note here.
    const outcome = await loadActionRunner().then(
      ({ runReplyAction }) => runReplyAction(action, { session, reply: reply?.id ?? '', navigate, compact }),
      (error) => fail(errorText(error)),
    );
    if (outcome?.text) showNote(outcome);
  };

  // A slot whose condition doesn't hold gets a falsy value and stays empty. The live error shows
  // in the status slot only when there are items, because EmptyThread shows it otherwise, and it
  // would appear twice.
  const slots: ViewSlots = {
    empty: items.length === 0 && <EmptyThread session={session} live={live} row={row} sealed={sealed} />,
    beforeMessages: row?.converted_from && <ConvertedFrom from={row.converted_from} />,
    dock: approval && (
      <>
        <ApprovalCard key={approval.key} approval={approval} />
        <PlanHint {...settings} />
      </>
    ),
    afterMessages: !dock && <UnheardRow />,
    speechBar: !dock && <LazyThreadPlayer />,
    status: (
      <StatusNoteLine
        note={note}
        error={items.length ? live.error : ''}
        onRetry={() => thread.restart()}
        onDismiss={() => showNote(null)}
      />
    ),
    strip: <ThreadTasks />,
    tools: inRoom ? !sealed && <LazyRoomTools /> : <AgentTools {...settings} agent={agent} runNow={actions.runNow} />,
    statusLine: <ThreadStatusLine showGit={!headerOpen} />,
  };
  // The thread's end outweighs a live state that still says it runs, and the working entry is
  // cleared below for the same reason.
  const isRunning = live.isRunning && !ended;
  return (
    <ThreadView
      items={items}
      composer={composer}
      onSend={actions.send}
      options={options}
      slots={slots}
      activity={{ isRunning, working: ended ? null : live.working, workingAt: live.workingAt, onStop: actions.stop }}
      replies={{ suggestions: live.suggestions, replyActions: inRoom ? noActions : live.actions, onReplyAction }}
      earlier={live.older && !live.stale ? { ...live.earlier, load: () => thread.history.loadEarlier() } : undefined}
      jumpTo={jumpTo}
      threadVoice={threadVoice}
    />
  );
}
