/*
 * Lays out a conversation from the items and callbacks that a screen passes in: the rows in a
 * scrolling viewport, then a footer with the question, the speech bar and the composer. Scrolling
 * is set up first because sending needs its `beforeSend` hook; suggestions and drafts in turn need
 * what sending returns. Two stores carry the current items and the state of the stop key to parts
 * that read them outside the render. Everything else that the pieces share goes down through the
 * runtime context.
 */
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import { TidyKey } from '~/composer/tools/textKeys';
import type { Composer } from '~/composer/useComposer';
import { useSendKey } from '~/composer/useSendKey';
import { createStopRule, type StopMode, stopKeyMessage, TurnStopContext } from '~/conversation/actions/turnStop';
import { ThreadRuntimeContext, type ViewOptions } from '~/conversation/context/threadRuntime';
import { type OnSend, useSending } from '~/conversation/context/useSending';
import { ComposerBar } from '~/conversation/footer/ComposerBar';
import { FloatingPills } from '~/conversation/footer/FloatingPills';
import { SilentBar } from '~/conversation/footer/SilentBar';
import { LazyReadOnScreen, LazySentChip, LazyTidyCard, usePreloadedParts } from '~/conversation/lazyParts';
import { QuestionDock } from '~/conversation/questions/QuestionDock';
import { AgentMessageRow } from '~/conversation/rows/AgentMessageRow';
import { type EarlierMessages, EarlierRow } from '~/conversation/rows/EarlierRow';
import { Messages } from '~/conversation/rows/Messages';
import { UserMessageRow } from '~/conversation/rows/UserMessageRow';
import { WorkingIndicator } from '~/conversation/rows/WorkingIndicator';
import { ReplyChips } from '~/conversation/suggestions/ReplyChips';
import { useReplyDraft } from '~/conversation/suggestions/useReplyDraft';
import { useSuggestions } from '~/conversation/suggestions/useSuggestions';
import { markRunOn, newestReplyText, type TimelineItem, timelineKey } from '~/conversation/timeline/timeline';
import { useSelectionActions } from '~/conversation/useSelectionActions';
import { type Jump, JumpContext } from '~/conversation/viewport/jumpToMessage';
import { useConversationScroll } from '~/conversation/viewport/useConversationScroll';
import { useFirstPaintWindow } from '~/conversation/viewport/useFirstPaintWindow';
import type { ThreadVoice } from '~/conversation/voice/input/useVoiceMachines';
import { createVoiceLink, LazyVoiceInput, VoiceSlot } from '~/conversation/voice/input/voiceLink';
import type { ReplyAction, ReplySuggestion, Working } from '~/core/thread/state';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { createStore, useStore } from '~/lib/store';
import { usePartLater } from '~/shell/start/firstContent';
import { Note } from '~/shell/ui/Note';
import { ReplayBelowContext } from '~/speech/player/playerSlots';
import './thread.css';

/** What the agent is doing, and how to stop it. */
interface AgentActivity {
  /**
   * For a chat with a person this alone does not show work; `working` must be set too.
   */
  isRunning: boolean;
  /** The user has stopped it, and it still works. */
  isStopping?: boolean;
  working: Working | null;
  workingAt: number;
  onStop: (mode: StopMode) => void;
}

/** What the newest reply suggests: answers, and things to do. */
interface OfferedReplies {
  suggestions: ReplySuggestion[];
  replyActions: ReplyAction[];
  onReplyAction: (action: ReplyAction) => Promise<void>;
}

/** What the screen puts into the view, from top to bottom. */
export interface ViewSlots {
  /**
   * Shown only while there are no items.
   */
  empty?: ReactNode;
  /**
   * Gives way to the row that loads earlier messages when `earlier` is given and there are items.
   */
  beforeMessages?: ReactNode;
  afterMessages?: ReactNode;
  strip?: ReactNode;
  /** The open question. */
  dock?: ReactNode;
  /** May render into the slot under the composer, through `ReplayBelowContext`. */
  speechBar?: ReactNode;
  status?: ReactNode;
  /**
   * Left out of a read-only view, as are `tools` and `statusLine`, which belong to the composer.
   */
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
  onSend?: OnSend;
  options: ViewOptions;
  slots: ViewSlots;
  activity?: AgentActivity;
  /**
   * Without this group no reply chips are rendered.
   */
  replies?: OfferedReplies;
  /** Given while the thread has messages before the loaded ones. */
  earlier?: EarlierMessages;
  jumpTo?: Jump | null;
  threadVoice?: ThreadVoice;
}

const rows = { user: UserMessageRow, assistant: AgentMessageRow };
/**
 * These defaults live outside the component, so a screen that leaves the props out gets the same
 * objects on every render.
 */
const sendsNothing: OnSend = async () => false;
const idle: AgentActivity = { isRunning: false, working: null, workingAt: 0, onStop: () => {} };

/**
 * One conversation: its messages, what is happening in it, and the place to write. It holds no server state. Each
 * feature is one hook here, or one component that reads `useThreadRuntime`.
 */
export function ThreadView(props: ThreadViewProps) {
  const { items, composer, options, slots, activity = idle, replies, earlier, jumpTo, threadVoice } = props;
  const { onSend = sendsNothing } = props;
  const t = useTranslate();
  const { isRunning, isStopping = false, onStop } = activity;
  const viewport = useRef<HTMLDivElement>(null);
  const { key } = useLocation();
  // A docked thread sits on another page, whose history entry says nothing about this
  // conversation, so it passes an empty key to the scroll hook.
  const historyKey = options.docked ? '' : key;
  // The element under the composer that the speech bar may render into. It is state and not a ref,
  // because the speech bar has to render again once the composer bar reports the element.
  const [replaySlot, setReplaySlot] = useState<HTMLElement | null>(null);
  // The first paint may show fewer rows than there are items, so `markRunOn` also gets the full
  // list. Scrolling, sending and the timeline work with all items, not with the shown ones.
  const shown = markRunOn(useFirstPaintWindow(items, viewport, Boolean(jumpTo)), items);
  const scroll = useConversationScroll({ viewport, items, isRunning, jumpTo, historyKey });
  const last = items.at(-1);
  // Callbacks read the items from here, so that they keep their identity while a reply streams.
  const [timeline] = useState(() => createStore(items));
  // A layout effect brings the store up to date before the browser paints, so a press on what is
  // now on screen finds the matching items. During the render itself the store still has the
  // previous ones.
  useLayoutEffect(() => timeline.set(items), [timeline, items]);
  const sending = useSending({ composer, options, timeline, onSend, beforeSend: scroll.awaitAnswer });
  const { send, setReplyingTo, tidy } = sending;
  const sendKey = useSendKey(composer.text, send);
  useSelectionActions({ viewport, items, options, setReplyingTo });
  usePreloadedParts();
  const canMarkRead = usePartLater(LazyReadOnScreen, false);
  // An open question replaces the reply chips, and the suggestions, the working indicator and the
  // runtime's readers are told of it.
  const asking = Boolean(slots.dock);
  const fill = composer.handle.put;
  const chips = useSuggestions({ suggestions: replies?.suggestions, asking, post: sending.sendChip, fill });
  const draft = useReplyDraft({ composer, timeline, tidy, readOnly: options.readOnly });
  // Reads the store when it is called, so it gives the newest reply of that moment and not of the
  // render that created it.
  const answeredText = () => newestReplyText(timeline.get());

  // One link for the life of the view, shared through the runtime. Its controls can be empty,
  // which counts as not busy.
  const [voice] = useState(createVoiceLink);
  const voiceBusy = useStore(voice.controls, (controls) => controls?.busy ?? false);

  // The rule remembers earlier presses, so it must be created once; a new one on each render would
  // take every press for the first. Presses at 0 s and 4 s give `auto` and `silence`, and one at
  // 10 s gives `auto` again.
  const [stopMode] = useState(createStopRule);
  const stop = () => onStop(stopMode(performance.now()));
  // A person's answer may take hours and can't be stopped, so their chat shows only the work that the server reports.
  const showsWork = isRunning && (!options.toPerson || activity.working !== null);
  // The message that the stop key belongs to, if there is one. When work shows but no message
  // qualifies, the working indicator is asked to offer the stop instead, so there is a way to stop
  // in both cases.
  const stopOn = showsWork ? stopKeyMessage(items) : undefined;
  // Holds the stop key's place and state under a fixed identity; the effect below copies in each
  // change before the paint.
  const [stopKey] = useState(() => createStore({ on: stopOn, isStopping }));
  useLayoutEffect(() => stopKey.set({ on: stopOn, isStopping }), [stopKey, stopOn, isStopping]);

  const runtime = {
    options,
    composer,
    viewport,
    liveText: scroll.liveText,
    voice,
    isRunning,
    asking,
    send,
    sendKey,
    cancel: stop,
  };
  // A read-only view drops the reply chips and everything from the composer chip down to the
  // composer bar. The strip, the question, the speech bar and the status still show, so a
  // read-only thread can have an open question.
  return (
    <ThreadRuntimeContext value={runtime}>
      <TurnStopContext value={{ stop, key: stopKey }}>
        <div className={classNames('thread', options.docked && 'docked')}>
          <div className="viewport" ref={viewport} tabIndex={-1}>
            {/* A live log would be read out word by word; `useAnnounceReplies` announces the finished replies. */}
            <div className="messages" role="log" aria-live="off">
              {!items.length && slots.empty}
              {earlier && items.length > 0 ? (
                <EarlierRow earlier={earlier} onPress={() => scroll.holdWhile(earlier.load)} />
              ) : (
                slots.beforeMessages
              )}
              <JumpContext value={jumpTo ?? null}>
                <Messages items={shown} rows={rows} />
              </JumpContext>
              {slots.afterMessages}
              <div className="messages-end">
                {replies && !asking && !options.readOnly && (
                  <ReplyChips
                    chips={chips}
                    draft={draft}
                    actions={replies.replyActions}
                    onAction={replies.onReplyAction}
                    context={answeredText}
                  />
                )}
                <WorkingIndicator
                  working={activity.working}
                  workingAt={activity.workingAt}
                  thinking={showsWork}
                  asking={asking}
                  stop={showsWork && !stopOn}
                  after={last && timelineKey(last)}
                />
              </div>
            </div>
            <div className="footer">
              {canMarkRead && <LazyReadOnScreen viewport={viewport} timeline={timeline} />}
              <FloatingPills scroll={scroll} earlier={earlier} timeline={timeline} onResync={threadVoice?.onResync} />
              {slots.strip}
              {slots.dock && (
                <>
                  <VoiceSlot name="question" />
                  <QuestionDock>{slots.dock}</QuestionDock>
                </>
              )}
              <ReplayBelowContext value={replaySlot}>{slots.speechBar}</ReplayBelowContext>
              {chips.undo && (
                <LazySentChip key={chips.undo.at} sent={chips.undo} chips={chips} context={answeredText} />
              )}
              {slots.status}
              {!options.readOnly && (
                <>
                  {slots.composerChip}
                  <SilentBar />
                  <LazyVoiceInput
                    thread={threadVoice}
                    timeline={timeline}
                    sending={sending}
                    chips={chips.voice}
                    working={activity.working !== null}
                    hasPlayer={Boolean(slots.speechBar)}
                  />
                  {tidy.note && <Note testId="tidy-note">{t(tidy.note)}</Note>}
                  {draft.note && <Note testId="draft-note">{draft.note}</Note>}
                  {tidy.held && <LazyTidyCard tidy={tidy} />}
                  <ComposerBar
                    sending={sending}
                    tools={slots.tools}
                    keys={
                      tidy.available && (
                        <TidyKey text={composer.text} busy={tidy.held !== null || voiceBusy} onTidy={tidy.tidyBox} />
                      )
                    }
                    statusLine={slots.statusLine}
                    onReplaySlot={setReplaySlot}
                  />
                </>
              )}
            </div>
          </div>
        </div>
      </TurnStopContext>
    </ThreadRuntimeContext>
  );
}
