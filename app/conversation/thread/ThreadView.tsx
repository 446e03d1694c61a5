import { type ReactNode, useRef, useState } from 'react';
import { clearBoxFocus } from '~/composer/chrome/boxFocus';
import { takeComposerText } from '~/composer/composerText';
import type { Composer } from '~/composer/useComposer';
import { AnswerContext, type AnswerOperations, type ReplyTarget } from '~/conversation/AnswerContext';
import { ComposerBar } from '~/conversation/footer/ComposerBar';
import { Messages } from '~/conversation/kit/Messages';
import { ThreadProvider } from '~/conversation/kit/runtime';
import { AgentMessageRow } from '~/conversation/rows/AgentMessageRow';
import { UserMessageRow } from '~/conversation/rows/UserMessageRow';
import { WorkingIndicator } from '~/conversation/rows/WorkingIndicator';
import { ChipSends } from '~/conversation/suggestions/ChipSends';
import { ReplyChips } from '~/conversation/suggestions/ReplyChips';
import { SentChip } from '~/conversation/suggestions/SentChip';
import { MessageConverter } from '~/conversation/timeline/MessageConverter';
import { markRunOn, type TimelineItem, timelineKey } from '~/conversation/timeline/timeline';
import { useFirstPaintWindow } from '~/conversation/viewport/useFirstPaintWindow';
import { joinSharedFiles } from '~/core/thread/sharedFiles';
import type { ReplyAction, ReplySuggestion, Working } from '~/core/thread/state';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { JumpPills } from './JumpPills';
import { ScrollMeter } from './ScrollMeter';
import type { SendOptions } from './send/threadDeps';
import { type Jump, useConversationScroll } from './useConversationScroll';
import './thread.css';

interface ThreadViewProps {
  /** Oldest first. */
  items: TimelineItem[];
  isRunning: boolean;
  working: Working | null;
  workingAt: number;
  /** What the newest reply suggests: answers, and things to do. */
  suggestions?: ReplySuggestion[];
  replyActions?: ReplyAction[];
  onReplyAction?: (action: ReplyAction) => void;
  composer: Composer;
  /** Sends a message; false when it was refused and its words should not be lost. */
  onSend: (text: string, options: SendOptions) => Promise<boolean>;
  onStop: (speech: 'silence' | 'auto') => void;
  operations: AnswerOperations;
  placeholder?: string;
  readOnly?: boolean;
  older: boolean;
  earlier: { loading: boolean; error: string };
  /** False when nothing was loaded. */
  onLoadEarlier: () => Promise<boolean>;
  jumpTo?: Jump | null;
  /** What the page draws into the view: the open question, its notes, and what stands for an empty thread. */
  dock?: ReactNode;
  status?: ReactNode;
  /** Stand under the text box. */
  tools?: ReactNode;
  empty?: ReactNode;
  beforeMessages?: ReactNode;
}

const none: never[] = [];
const nothing = () => {};
const rows = { user: UserMessageRow, assistant: AgentMessageRow };

/** A second stop this soon after the first also silences what is being read aloud. */
const secondStopMs = 5_000;

/** The newest reply carries the stop key while the agent writes it. */
const stopRow = (items: TimelineItem[]) => {
  const last = items.at(-1);
  const stops = last?.kind === 'message' && last.message.role === 'assistant' && !last.message.compacted;
  return stops ? last.message.id : undefined;
};

/** One conversation: its messages, what is happening in it, and the place to write. It owns nothing of the server's. */
export function ThreadView(props: ThreadViewProps) {
  const { items, isRunning, composer, operations, older, earlier, readOnly = false } = props;
  // A method of `props` would tie whatever calls it to every change of any prop.
  const { onSend, onStop, onLoadEarlier, onReplyAction = nothing } = props;
  const { suggestions = none, replyActions = none } = props;
  const t = useTranslate();
  const viewport = useRef<HTMLDivElement>(null);
  const lastStop = useRef(Number.NEGATIVE_INFINITY);
  const [replyingTo, setReplyingTo] = useState<ReplyTarget | null>(null);
  const [takenBack, setTakenBack] = useState(false);
  const [chipSends] = useState(() => new ChipSends());
  const shown = markRunOn(useFirstPaintWindow(items, viewport));
  const scroll = useConversationScroll({ viewport, items, isRunning, jumpTo: props.jumpTo });
  const asking = Boolean(props.dock);
  const stopOn = isRunning ? stopRow(items) : undefined;

  const stop = () => {
    const now = performance.now();
    onStop(now - lastStop.current < secondStopMs ? 'silence' : 'auto');
    lastStop.current = now;
  };

  const send = async () => {
    const text = joinSharedFiles(takeComposerText(composer.text), composer.handle.takeFiles());
    if (!text) return;
    clearBoxFocus();
    scroll.awaitAnswer();
    const went = await onSend(text, replyingTo ? { replyTo: replyingTo } : {});
    if (!went) return composer.handle.keep(text);
    // The user may have chosen another message to answer meanwhile.
    setReplyingTo((now) => (now === replyingTo ? null : now));
    setTakenBack(false);
  };
  const sendChip = (text: string, fromChip?: string) => {
    scroll.awaitAnswer();
    return onSend(text, { fromChip });
  };

  const offered: AnswerOperations = {
    ...operations,
    fill: composer.handle.put,
    markTakenBack: () => setTakenBack(true),
    stop: isRunning ? stop : undefined,
    stopOn,
    replyingTo,
    setReplyingTo: readOnly ? undefined : setReplyingTo,
  };
  const runtime = {
    isRunning,
    composer: composer.text,
    suggestions: suggestions.map(({ text }) => text),
    send,
    cancel: stop,
  };

  return (
    <ThreadProvider runtime={runtime}>
      <AnswerContext value={offered}>
        <div className="thread">
          <div className="viewport" ref={viewport}>
            {/* A live log would be read out word by word; `useHeardNews` tells of what is finished. */}
            <div className="messages" role="log" aria-live="off">
              {!items.length && props.empty}
              {older && items.length > 0 ? (
                <div className="earlier">
                  <Key
                    look="quiet"
                    className="earlier-button"
                    disabled={earlier.loading}
                    onClick={() => scroll.holdWhile(onLoadEarlier)}
                  >
                    {earlier.loading ? t('common.loading') : t('composer.loadEarlier')}
                  </Key>
                  {earlier.error && <p className="error">{earlier.error}</p>}
                </div>
              ) : (
                props.beforeMessages
              )}
              <Messages items={shown} keyOf={timelineKey} convert={MessageConverter} rows={rows} />
              {!asking && !readOnly && (
                <ReplyChips
                  suggestions={suggestions}
                  actions={replyActions}
                  sends={chipSends}
                  onSend={sendChip}
                  onAction={onReplyAction}
                />
              )}
              <WorkingIndicator
                working={props.working}
                workingAt={props.workingAt}
                thinking={isRunning}
                asking={asking}
                stop={isRunning && !stopOn}
              />
            </div>
            <div className="footer">
              <ScrollMeter viewport={viewport} edges={scroll.edges} more={older} />
              <div className="float-pills">
                {scroll.news > 0 && (
                  <Key className="pill new-below" data-testid="new-below" onClick={scroll.toFoot}>
                    {t('composer.newMessages', { count: scroll.news })} ↓
                  </Key>
                )}
                <JumpPills
                  viewport={viewport}
                  edges={scroll.edges}
                  onLoadEarlier={older ? () => scroll.loadAbove(onLoadEarlier) : undefined}
                  toTop={scroll.toTop}
                  toRow={scroll.toRow}
                  toFoot={scroll.toFoot}
                  hasNews={scroll.news > 0}
                />
              </div>
              {props.dock}
              <SentChip sends={chipSends} />
              {props.status}
              {!readOnly && (
                <ComposerBar
                  composer={composer}
                  placeholder={props.placeholder}
                  tools={props.tools}
                  replyingTo={replyingTo}
                  onReplyClose={() => setReplyingTo(null)}
                  takenBack={takenBack}
                  onTakenBackClose={() => setTakenBack(false)}
                />
              )}
            </div>
          </div>
        </div>
      </AnswerContext>
    </ThreadProvider>
  );
}
