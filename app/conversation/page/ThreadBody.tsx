/*
 * Connects the state of one thread page to the view that draws it. Live data passes through the
 * reading clock and the timeline builder to become items, while the options, slots, activity and
 * reply actions are worked out beside it on each render. Three conditions cut across all of this:
 * a sealed thread gives up its messages and its approval, a room swaps the agent's tools and reply
 * actions for its own, and a docked page leaves out the voice rows. Sending and stopping go
 * through the thread actions, and short messages to the user go through the page's note.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { Link } from 'react-router';
import { focusComposerSoon } from '~/composer/composerBox';
import type { useSessionSettings } from '~/composer/tools/useSessionSettings';
import { useThreadActions } from '~/conversation/actions/context';
import { ThreadTasks } from '~/conversation/agents/ThreadTasks';
import { LazyRoomTools, LazySealedThread } from '~/conversation/context/lazyPageParts';
import { type ThreadPageModel, useThreadPage } from '~/conversation/context/pageContext';
import type { ViewOptions } from '~/conversation/context/threadRuntime';
import { AgentTools, PlanHint } from '~/conversation/footer/AgentTools';
import { ThreadStatusLine } from '~/conversation/footer/StatusLine';
import { StatusNoteLine } from '~/conversation/footer/StatusNoteLine';
import { loadActionRunner } from '~/conversation/lazyParts';
import { ThreadView, type ViewSlots } from '~/conversation/page/ThreadView';
import { ApprovalCard } from '~/conversation/questions/ApprovalCard';
import { TimelineBuilder } from '~/conversation/timeline/timeline';
import type { Jump } from '~/conversation/viewport/jumpToMessage';
import { UnheardRow } from '~/conversation/voice/marks/UnheardRow';
import { LazyThreadPlayer } from '~/conversation/voice/reading/LazyThreadPlayer';
import { useReadingClock } from '~/conversation/voice/reading/useReadingClock';
import { useLaunchOptions, useThreadVoice } from '~/conversation/voice/useThreadVoice';
import { errorText } from '~/core/model/apiError';
import { agentLabel } from '~/core/model/harnesses';
import { isLocalChat } from '~/core/model/ids';
import type { Approval } from '~/core/model/messageTypes';
import type { SessionRow } from '~/core/model/sessionRow';
import { threadPath } from '~/core/net/links/threadLinks';
import { usePageServer } from '~/core/net/pageServer';
import { useServerStatus } from '~/core/net/routing/serverStatus';
import { usePhoneMediaNote } from '~/core/phone/companion/media';
import { useKnownSession } from '~/core/sessions/rows/knownSessions';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { onSendOutcome } from '~/core/sessions/sends/sends';
import { onAnsweredElsewhere } from '~/core/thread/answers';
import type { ReplyAction } from '~/core/thread/state';
import type { ThreadLive } from '~/core/thread/useThreadLive';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useNewsRelay } from '~/news/newsRelay';
import { useQuestionUp } from '~/shell/bars/useQuestionUp';
import { isTextFieldFocused } from '~/shell/gestures/keyboard';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { useAnnounceReplies } from './useAnnounceReplies';

/** Links a copied chat to its original. */
function ConvertedFrom({ from }: { from: NonNullable<SessionRow['converted_from']> }) {
  const t = useTranslate();
  const { session, host } = from;
  // The title is there only if this device knows the original session; otherwise the link falls
  // back to a general text, so it never ends up without words.
  const title = useKnownSession(session)?.title;
  const agent = agentLabel(from.agent ?? '');
  return (
    <p className="converted-from" data-testid="converted-from">
      {host ? t('thread.continueIn.fromHost', { agent, host }) : t('thread.continueIn.from', { agent })}{' '}
      <Link to={threadPath(session)}>{title || t('thread.continueIn.fromOpen')}</Link>
    </p>
  );
}

/** A chat that lives on another device, without a copy that this one can show. */
const isElsewhere = (session: string, { localCopy }: ThreadLive) => isLocalChat(session) && !localCopy?.full;

interface EmptyThreadProps {
  session: string;
  live: ThreadLive;
  row?: SessionRow;
}

/** Shown in place of the messages while there are none. */
function EmptyThread({ session, live, row }: EmptyThreadProps) {
  // The order of the checks matters. A chat on another device comes first, because neither an
  // error nor a loading text would tell the user where it is. An error comes before loading, so
  // that a failed first load offers a retry in place of waiting on. Only a loaded thread can be
  // called empty.
  const t = useTranslate();
  if (isElsewhere(session, live)) {
    const device = row?.device_name;
    return (
      <div className="thread-empty" data-testid="local-elsewhere">
        <p>{device ? t('thread.localElsewhere', { device }) : t('thread.localElsewhereAnon')}</p>
        <p className="hint">{t('thread.localElsewhereNote')}</p>
      </div>
    );
  }
  if (live.error) {
    // Reloading restarts the whole thread connection. LoadState gets no data and loading false, so
    // it is handed a plain failure with this as its way to retry.
    const reload = () => live.thread.restart();
    return (
      <div className="thread-empty">
        <LoadState of={{ data: undefined, error: new Error(live.error), loading: false, reload }} />
      </div>
    );
  }
  if (!live.loaded) return <p className="thread-empty delayed">{t('common.loading')}</p>;
  return <p className="thread-empty">{t(live.missing ? 'thread.nothingYet' : 'thread.noMessages')}</p>;
}

/** The text box's placeholder, if it differs from the default. */
function placeholderOf(t: Translate, row: SessionRow | undefined, closed: boolean): string | undefined {
  if (isRoom(row)) {
    // Uses the first word of the contact's name: ' Ada Lovelace ' gives 'Ada'. A missing or blank
    // name splits into one empty string, which leads to the anonymous text.
    const [name] = (row?.contact?.name ?? '').trim().split(/\s+/);
    return name ? t('thread.roomPlaceholder', { name }) : t('thread.roomPlaceholderAnon');
  }
  // A frozen thread is named before a closed one, since its text can say which host it belongs to.
  // Undefined leaves the default placeholder in force.
  if (row?.frozen?.host) return t('thread.frozen.placeholder', { host: row.frozen.host });
  return closed ? t('thread.closedPlaceholder') : undefined;
}

/** The options of the thread view for the page's thread. */
function useViewOptions(): ViewOptions {
  const t = useTranslate();
  const { session, row, title, closed, sealed, newChatTo } = useThreadPage();
  const attachBlocked = usePhoneMediaNote(session);
  const launch = useLaunchOptions();
  const toTeam = useNewsRelay(session);
  // The launch options are spread first, so the keys below win over them. A docked launch drops
  // newChatTo, and a sealed room gets no toPerson. For the placeholder, relaying to the team comes
  // first, then a sealed thread keeps the default.
  return {
    ...launch,
    readOnly: isLocalChat(session),
    slashFor: { session },
    shareFrom: { session, title },
    newChatTo: launch.docked ? undefined : newChatTo,
    toPerson: isRoom(row) && !sealed ? row?.contact?.name || title || 'someone' : undefined,
    attachBlocked,
    placeholder: toTeam ? t('composer.toTeam') : sealed ? undefined : placeholderOf(t, row, closed),
  };
}

/** A thread's timeline items. */
function useTimeline({ session, row, sealed }: ThreadPageModel, live: ThreadLive, approval: Approval | null) {
  // The initializer runs once, so the same builder serves every render of this component and is
  // not made anew for each update.
  const [timeline] = useState(() => new TimelineBuilder());
  const { unsent } = live;
  // Leaves out messages whose ids are in the unsent set. With an empty set the original array is
  // passed on, so its identity doesn't change without need.
  const messages = unsent.size ? live.messages.filter(({ id }) => !unsent.has(id)) : live.messages;
  return timeline.build({
    session,
    inRoom: isRoom(row),
    messages: sealed ? [] : messages,
    approval,
    live: live.live,
    liveId: live.liveId,
    optimistic: live.optimistic,
    retracted: live.retracted,
    sessionLive: live.sessionLive,
  });
}

/**
 * One shared array, so that a room passes the same reference on every render.
 */
const noActions: ReplyAction[] = [];

interface ThreadBodyProps {
  live: ThreadLive;
  settings: ReturnType<typeof useSessionSettings>;
  /** The open header shows the repository, so the status line does not. */
  headerOpen: boolean;
  note: StatusNote | null;
  onDismissNote: () => void;
  jumpTo: Jump | null;
}

/** Feeds the thread view from the page: the timeline, the send path, and what goes into the view's slots. */
export function ThreadBody({ live, settings, headerOpen, note, onDismissNote, jumpTo }: ThreadBodyProps) {
  const page = useThreadPage();
  const { session, thread, row, agent, sealed, ended, composer, delegation, follow, showNote, dock } = page;
  const actions = useThreadActions();
  const t = useTranslate();
  const server = usePageServer();
  const isUnpaired = useServerStatus(server) === 'unpaired';
  const options = useViewOptions();
  // Hiding the approval here is enough to keep a sealed thread's question out of the timeline, the
  // dock, the voice and the announcements, as they all take this value and not live.approval.
  const approval = sealed ? null : live.approval;
  const { resync, ...clock } = useReadingClock(session, live);
  const threadVoice = useThreadVoice(approval, resync);
  // The clock's fields are spread last and so replace the live ones of the same name. Its resync
  // is taken out beforehand and goes to the voice.
  const items = useTimeline(page, { ...live, ...clock }, approval);
  useQuestionUp(approval !== null && !dock, approval?.key);
  useAnnounceReplies(sealed ? null : live, approval);

  const fail = (text: string) => showNote({ text, failed: true });
  // An effect event sees the current translation and note function, so the subscription below
  // depends on the session alone and isn't renewed on each render.
  const sayAnswered = useEffectEvent(() => {
    fail(t('thread.answeredElsewhere'));
    // The user goes on writing in the box.
    if (isTextFieldFocused()) focusComposerSoon();
  });
  useEffect(() => onAnsweredElsewhere(session, () => sayAnswered()), [session]);
  const recheck = useEffectEvent(delegation.recheck);
  // Only an accepted send leads to a recheck of the delegation; other outcomes are ignored here.
  useEffect(() => onSendOutcome(session, (outcome) => outcome === 'accepted' && recheck()), [session]);
  const inRoom = isRoom(row);

  const onReplyAction = async (action: ReplyAction) => {
    // Called before the first await, so the value belongs to the moment of the tap and not to the
    // time when the runner has loaded.
    const followed = follow();
    showNote(null);
    // Reads the view at the time of the tap and takes the newest assistant message, skipping later
    // ones from the user. Without one the runner gets an empty reply id.
    const reply = thread.view.get().messages.findLast(({ role }) => role === 'assistant');
    const compact = () => void actions.send('/compact');
    const outcome = await loadActionRunner().then(
      ({ runReplyAction }) => runReplyAction(action, { session, reply: reply?.id ?? '', followed, compact }),
      (error) => fail(errorText(error)),
    );
    // The old note was cleared above, so an outcome without text leaves the line empty.
    if (outcome?.text) showNote(outcome);
  };

  // With no items, a load error belongs to the empty view, so the status line gets '' and the
  // error isn't shown twice. Once there are items, the status line takes it over. A sealed thread
  // has its own block and skips the empty view.
  const slots: ViewSlots = {
    empty: items.length === 0 && !sealed && <EmptyThread session={session} live={live} row={row} />,
    // Words that were not sent stay in sight below it.
    beforeMessages: sealed ? <LazySealedThread /> : row?.converted_from && <ConvertedFrom from={row.converted_from} />,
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
        unpairedFrom={isUnpaired ? server : undefined}
        onRetry={() => thread.restart()}
        onDismiss={onDismissNote}
      />
    ),
    strip: <ThreadTasks />,
    tools: inRoom ? !sealed && <LazyRoomTools /> : <AgentTools {...settings} agent={agent} runNow={actions.runNow} />,
    statusLine: <ThreadStatusLine showGit={!headerOpen} />,
  };
  // An ended thread shows neither running nor working, even if the live state still says so.
  // Earlier messages can be loaded only while older ones exist and the thread is neither stale nor
  // sealed.
  const { isStopping, workingAt } = live;
  return (
    <ThreadView
      items={items}
      composer={composer}
      onSend={actions.send}
      options={options}
      slots={slots}
      activity={{
        isRunning: live.isRunning && !ended,
        isStopping,
        working: ended ? null : live.working,
        workingAt,
        onStop: actions.stop,
      }}
      replies={{ suggestions: live.suggestions, replyActions: inRoom ? noActions : live.actions, onReplyAction }}
      earlier={
        live.older && !live.stale && !sealed ? { ...live.earlier, load: () => thread.history.loadEarlier() } : undefined
      }
      jumpTo={jumpTo}
      threadVoice={threadVoice}
    />
  );
}
