import { type ReactNode, useRef, useState } from 'react';
import type { Composer } from '~/composer/useComposer';
import { AnswerContext, type AnswerOperations } from '~/conversation/AnswerContext';
import { ComposerBar } from '~/conversation/footer/ComposerBar';
import { FloatingPills } from '~/conversation/footer/FloatingPills';
import { Messages } from '~/conversation/kit/Messages';
import { ThreadRuntimeContext, type ViewOptions } from '~/conversation/kit/runtime';
import { QuestionDock } from '~/conversation/questions/QuestionDock';
import { AgentMessageRow } from '~/conversation/rows/AgentMessageRow';
import { UserMessageRow } from '~/conversation/rows/UserMessageRow';
import { WorkingIndicator } from '~/conversation/rows/WorkingIndicator';
import { ReplyChips } from '~/conversation/suggestions/ReplyChips';
import { SentChip } from '~/conversation/suggestions/SentChip';
import { MessageConverter } from '~/conversation/timeline/MessageConverter';
import { markRunOn, type TimelineItem, timelineKey } from '~/conversation/timeline/timeline';
import { type Jump, useConversationScroll } from '~/conversation/viewport/useConversationScroll';
import { useFirstPaintWindow } from '~/conversation/viewport/useFirstPaintWindow';
import type { ReplyAction, ReplySuggestion, Working } from '~/core/thread/liveRecords';
import { type EarlierMessages, EarlierRow } from './EarlierRow';
import { type OnSend, useSending } from './send/useSending';
import { createStopRule, type StopMode, stopKeyMessage } from './stopRule';
import './thread.css';

/** What the agent is doing, and how to stop it. */
export interface AgentActivity {
  isRunning: boolean;
  working: Working | null;
  workingAt: number;
  onStop: (mode: StopMode) => void;
}

/** What the newest reply suggests: answers, and things to do. */
export interface OfferedReplies {
  suggestions: ReplySuggestion[];
  actions: ReplyAction[];
  onAction: (action: ReplyAction) => void;
}

/** What the screen puts into the view, from top to bottom. */
export interface ViewSlots {
  empty?: ReactNode;
  beforeMessages?: ReactNode;
  afterMessages?: ReactNode;
  strip?: ReactNode;
  /** The open question. */
  dock?: ReactNode;
  status?: ReactNode;
  composerChip?: ReactNode;
  /** The chips under the text box. */
  tools?: ReactNode;
  statusLine?: ReactNode;
}

/** The props come in groups by subject; a screen leaves out the groups that it doesn't have. */
interface ThreadViewProps {
  /** Oldest first. */
  items: TimelineItem[];
  composer: Composer;
  onSend: OnSend;
  operations: AnswerOperations;
  options: ViewOptions;
  slots: ViewSlots;
  activity?: AgentActivity;
  replies?: OfferedReplies;
  /** Given while the thread has messages before the loaded ones. */
  earlier?: EarlierMessages;
  jumpTo?: Jump | null;
}

const rows = { user: UserMessageRow, assistant: AgentMessageRow };
const idle: AgentActivity = { isRunning: false, working: null, workingAt: 0, onStop: () => {} };

/**
 * One conversation: its messages, what is happening in it, and the place to write. It holds no server state. Each
 * feature is one hook here, or one component that reads `useThreadRuntime`.
 */
export function ThreadView(props: ThreadViewProps) {
  const { items, composer, onSend, operations, options, slots, activity = idle, replies, earlier, jumpTo } = props;
  const { isRunning, onStop } = activity;
  const viewport = useRef<HTMLDivElement>(null);
  const shown = markRunOn(useFirstPaintWindow(items, viewport));
  const scroll = useConversationScroll({ viewport, items, isRunning, jumpTo });
  const sending = useSending(composer, onSend, scroll.awaitAnswer);
  const { send, replyingTo, setReplyingTo, setTakenBack } = sending;
  const asking = Boolean(slots.dock);

  const [stopMode] = useState(createStopRule);
  const stop = () => onStop(stopMode(performance.now()));
  const stopOn = isRunning ? stopKeyMessage(items) : undefined;

  const runtime = { options, composer, viewport, isRunning, asking, send, cancel: stop };
  const rowOperations: AnswerOperations = {
    ...operations,
    fill: composer.handle.put,
    markTakenBack: () => setTakenBack(true),
    stop: isRunning ? stop : undefined,
    stopOn,
    replyingTo,
    setReplyingTo: options.readOnly ? undefined : setReplyingTo,
  };

  return (
    <ThreadRuntimeContext value={runtime}>
      <AnswerContext value={rowOperations}>
        <div className="thread">
          <div className="viewport" ref={viewport}>
            {/* A live log would be read out word by word; `useAnnounceReplies` announces the finished replies. */}
            <div className="messages" role="log" aria-live="off">
              {!items.length && slots.empty}
              {earlier && items.length > 0 ? (
                <EarlierRow earlier={earlier} onPress={() => scroll.holdWhile(earlier.load)} />
              ) : (
                slots.beforeMessages
              )}
              <Messages items={shown} keyOf={timelineKey} convert={MessageConverter} rows={rows} />
              {slots.afterMessages}
              {replies && !asking && !options.readOnly && (
                <ReplyChips {...replies} sends={sending.chips} onSend={sending.sendChip} />
              )}
              <WorkingIndicator
                working={activity.working}
                workingAt={activity.workingAt}
                thinking={isRunning}
                asking={asking}
                stop={isRunning && !stopOn}
              />
            </div>
            <div className="footer">
              <FloatingPills scroll={scroll} earlier={earlier} />
              {slots.strip}
              {slots.dock && <QuestionDock>{slots.dock}</QuestionDock>}
              <SentChip sends={sending.chips} />
              {slots.status}
              {!options.readOnly && (
                <>
                  {slots.composerChip}
                  <ComposerBar sending={sending} tools={slots.tools} statusLine={slots.statusLine} />
                </>
              )}
            </div>
          </div>
        </div>
      </AnswerContext>
    </ThreadRuntimeContext>
  );
}
