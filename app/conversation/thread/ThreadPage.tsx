/*
 * Gathers everything known about one conversation and hands it to the view that draws it. The live
 * state comes first, the facts and the timeline are derived from it, and the props of the view are
 * built from all three. Actions run the other way, through one `deps` object that sending, the
 * message operations and the compact action share. Failures of stopping and of changing settings
 * end up as notes in the status line. For a sealed thread, the title is replaced and the approval
 * and the news are withheld.
 */
import { useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import * as v from 'valibot';
import { useSessionSettings } from '~/composer/tools/useSessionSettings';
import { useComposer } from '~/composer/useComposer';
import { AgentTools, PlanHint } from '~/conversation/footer/AgentTools';
import { StatusLine } from '~/conversation/footer/StatusLine';
import { ApprovalCard } from '~/conversation/questions/ApprovalCard';
import { QuestionDock } from '~/conversation/questions/QuestionDock';
import { runReplyAction } from '~/conversation/suggestions/runReplyAction';
import { DocFolderContext } from '~/conversation/text/contexts';
import { stopSession } from '~/core/api/conversations/conversations';
import { errorText } from '~/core/net/apiError';
import { isLocalChat } from '~/core/sessions/ids';
import { isRoom } from '~/core/sessions/rowKinds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import type { ReplyAction } from '~/core/thread/state';
import { useThreadLive } from '~/core/thread/useThreadLive';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { createStore } from '~/lib/store';
import { useQuestionUp } from '~/shell/bars/useQuestionUp';
import { useStatusNote } from '~/shell/notices/useStatusNote';
import { EmptyThread } from './EmptyThread';
import { ConvertedFrom } from './header/ConvertedFrom';
import { HiddenTitle } from './header/HiddenTitle';
import { ThreadHeader } from './header/ThreadHeader';
import { ThreadStrips } from './header/ThreadStrips';
import { useThreadTitle } from './header/useThreadTitle';
import { sendMessage } from './send/sendMessage';
import { threadOperations } from './send/threadOperations';
import { ThreadView } from './ThreadView';
import { useHeardNews } from './useHeardNews';
import { useJumpFromUrl } from './useJumpFromUrl';
import { useOpenThread } from './useOpenThread';
import { useThreadFacts } from './useThreadFacts';
import { useTimeline } from './useTimeline';

/**
 * Each field has its own fallback, so one bad value doesn't cost the others: `{ title: 'Plan',
 * notice: 5 }` gives the title 'Plan', an empty notice and `fresh: false`.
 */
const text = v.fallback(v.string(), '');
/**
 * The outer fallback covers a state that is no object at all, such as the null of a visit without
 * navigation state. Parsing therefore doesn't throw while the page renders.
 */
const arrivalSchema = v.fallback(v.object({ title: text, notice: text, fresh: v.fallback(v.boolean(), false) }), {
  title: '',
  notice: '',
  fresh: false,
});

/** What the empty text box says, where it is not the usual. */
function placeholderOf(t: Translate, row: SessionRow | undefined, closed: boolean): string | undefined {
  // A room is tested first, so its wording wins even when the row is also frozen or closed.
  if (isRoom(row)) {
    // Only the first word of the name is used: ' Mary Ann ' gives 'Mary'. A missing or blank name
    // splits into one empty string, which leads to the anonymous wording.
    const [name] = (row?.contact?.name ?? '').trim().split(/\s+/);
    return name ? t('thread.roomPlaceholder', { name }) : t('thread.roomPlaceholderAnon');
  }
  if (row?.frozen?.host) return t('thread.frozen.placeholder', { host: row.frozen.host });
  return closed ? t('thread.closedPlaceholder') : undefined;
}

/** The screen of one conversation. */
export function ThreadPage({ session }: { session: string }) {
  const t = useTranslate();
  const navigate = useNavigate();
  // State keeps the value of the first render, so the title and the notice that came with the
  // navigation stay the same when the location state changes later.
  const [arrival] = useState(v.parse(arrivalSchema, useLocation().state));
  const live = useThreadLive(session);
  const { thread } = live;
  const { row, agent, canBranch, sealed, ended, state, closed } = useThreadFacts(session, live);
  const name = useThreadTitle(session, live.title, [arrival.title, row?.title]);
  const title = sealed ? t('threads.sealedTitle') : name;
  const composer = useComposer(session);
  const notes = useStatusNote(arrival.notice);
  const showNote = notes.show;
  const { jumpTo, go } = useJumpFromUrl(thread);
  useOpenThread(session, live.messages.length, row);
  // The timeline, the question hook, the news, the settings and the dock all use this value
  // instead of `live.approval`. That way they agree that a sealed thread has no open question.
  const approval = sealed ? null : live.approval;
  const { items, hideMessage } = useTimeline(session, live, sealed, approval);
  useQuestionUp(approval !== null, approval?.key);
  useHeardNews(sealed ? null : live, approval);
  // One store for the lifetime of the page, shared by the tools that are given it and by the
  // sending code in `deps`. The page doesn't subscribe to it, so a change there doesn't render the
  // page again.
  const [runNow] = useState(() => createStore(false));
  // A running agent blocks changes unless it is held up by an approval: running without one gives
  // false, running with one gives true, provided that the thread can branch and isn't sealed.
  const mayChange = canBranch && !sealed && (!live.isRunning || approval !== null);
  const settings = useSessionSettings(session, mayChange, (why) => showNote({ text: why, failed: true }));

  // Built anew on each render, so that the callbacks made from it see the current row and agent.
  // An empty agent in the settings falls back to the one from the thread's facts, because of `||`.
  const deps = {
    session,
    thread,
    composer: composer.handle,
    isRoom: isRoom(row),
    ownAgent: settings.settings?.agent || agent,
    runNow,
    showNote,
    hideMessage,
    navigate,
  };
  // `goTo` comes after the spread, so it would win over an operation of the same name.
  const operations = { ...threadOperations(deps, canBranch), goTo: (id: string) => void go(id) };

  const stop = (speech: 'silence' | 'auto') => {
    // The promise isn't returned to the caller, so a failure has to be caught here to become a
    // note.
    stopSession({ session, speech }).catch((error) => showNote({ text: errorText(error), failed: true }));
  };
  const act = async (action: ReplyAction) => {
    showNote(null);
    // Read from the store at the time of the press, not from the last render, so the action
    // applies to the newest reply. Without a reply, the id is an empty string.
    const reply = thread.view.get().messages.findLast(({ role }) => role === 'assistant');
    // Compacting is sent as a message, by the same route as typed words.
    const compact = () => void sendMessage(deps, '/compact');
    const told = await runReplyAction(action, { session, reply: reply?.id ?? '', navigate, compact });
    if (told?.text) showNote(told);
  };

  // An ended thread counts as neither running nor working, whatever the live state still says. The
  // error goes to the status line only when there are items; otherwise `EmptyThread` gets the
  // whole live state. The key on the approval card makes React mount a new card for another
  // approval, so nothing entered for the last one carries over.
  return (
    <SessionIdContext value={session}>
      <DocFolderContext value={live.cwd ?? row?.cwd ?? ''}>
        <main className="page thread-page">
          <HiddenTitle title={title} />
          <ThreadHeader
            session={session}
            title={title}
            row={row}
            sealed={sealed}
            state={state}
            background={live.background}
            stale={live.stale}
            polling={live.transport === 'poll'}
            fresh={arrival.fresh}
            onNote={showNote}
          />
          <ThreadStrips
            session={session}
            handedTo={live.handedTo}
            movePending={live.movePending}
            moveFailed={live.moveFailed}
            quota={live.quota}
            onNote={showNote}
          />
          <ThreadView
            items={items}
            isRunning={live.isRunning && !ended}
            working={ended ? null : live.working}
            workingAt={live.workingAt}
            suggestions={live.suggestions}
            replyActions={isRoom(row) ? undefined : live.actions}
            onReplyAction={act}
            composer={composer}
            onSend={(words, options) => sendMessage(deps, words, options)}
            onStop={stop}
            operations={operations}
            placeholder={placeholderOf(t, row, closed)}
            readOnly={isLocalChat(session)}
            older={live.older && !live.stale}
            earlier={live.earlier}
            onLoadEarlier={() => thread.history.loadEarlier()}
            jumpTo={jumpTo}
            beforeMessages={row?.converted_from && <ConvertedFrom from={row.converted_from} />}
            empty={items.length === 0 && <EmptyThread session={session} live={live} row={row} sealed={sealed} />}
            dock={
              approval && (
                <QuestionDock>
                  <ApprovalCard key={approval.key} approval={approval} />
                  <PlanHint {...settings} />
                </QuestionDock>
              )
            }
            tools={canBranch && <AgentTools {...settings} agent={agent} runNow={runNow} />}
            status={<StatusLine notes={notes} error={items.length ? live.error : ''} />}
          />
        </main>
      </DocFolderContext>
    </SessionIdContext>
  );
}
