import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation } from 'react-router';
import { findComposerBox, focusComposer } from '~/composer/composerBox';
import { useSessionSettings } from '~/composer/tools/useSessionSettings';
import { useComposer } from '~/composer/useComposer';
import { ThreadActionsContext } from '~/conversation/actions/context';
import { type Participants, ThreadActions, type ThreadActionsPage } from '~/conversation/actions/ThreadActions';
import { readArrival, useJumpFromUrl, useThreadLinks } from '~/conversation/context/arrival';
import { LazyAgentsStrip, LazyThreadSheets } from '~/conversation/context/lazyPageParts';
import { ThreadPageContext, type ThreadPageModel, type ThreadSheet } from '~/conversation/context/pageContext';
import { ThreadHeader } from '~/conversation/header/ThreadHeader';
import { useHeaderState } from '~/conversation/header/useHeaderState';
import { ThreadServer } from '~/conversation/page/ThreadServer';
import { AnswerContext } from '~/conversation/questions/answerContext';
import { useDelegation } from '~/conversation/rooms/useDelegation';
import { DocFolderContext } from '~/conversation/text/contexts';
import { usePageVoice } from '~/conversation/voice/useThreadVoice';
import { isLocalChat } from '~/core/model/ids';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { useThreadLive } from '~/core/thread/useThreadLive';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { LoadNewsRelay } from '~/news/newsRelay';
import { SkipKey } from '~/shell/focus/SkipKey';
import { useFollow } from '~/shell/notices/useFollow';
import { useStatusNote } from '~/shell/notices/useStatusNote';
import { pageSelector } from '~/shell/pageSelectors';
import { longestCoverOfSavedMs, useLayoutPending } from '~/shell/start/bootCover';
import { useContentLoading, useIdlePreload } from '~/shell/start/firstContent';
import { useTightHeader } from '~/shell/threadColumn';
import { ThreadBody } from './ThreadBody';
import { ThreadStrips } from './ThreadStrips';
import { useOpenThread, useThreadFacts, useThreadTitle } from './threadFacts';

/**
 * How long the messages wait, when the app opens, for what may push them: a question, which is never saved, and the tags
 * of a thread that is new to the device. Both were asked for before the page rendered, so they have mostly come by then.
 * They wait longer for a question that the device knows of.
 */
const lateAnswerMs = 200;

/** Calls `open` when the tags key in the full-screen corner is pressed. */
function useOpenTagsEvent(enabled: boolean, open: () => void): void {
  const onEvent = useEffectEvent(open);
  useEffect(() => {
    if (!enabled) return;
    const listener = () => onEvent();
    window.addEventListener('mivora:open-tags', listener);
    return () => window.removeEventListener('mivora:open-tags', listener);
  }, [enabled]);
}

/** The actions of the page's thread. They keep their identity, and hear who takes part once that is known. */
function useThreadActionsOf(participants: Participants, page: () => ThreadActionsPage): ThreadActions {
  const [actions] = useState(() => new ThreadActions(page(), participants));
  const { isRoom, hasAgent, agent } = participants;
  useEffect(() => actions.setParticipants({ isRoom, hasAgent, agent }), [actions, isRoom, hasAgent, agent]);
  return actions;
}

/** A question hides the text box, and has one of its own. */
function goToTextBox(): void {
  if (findComposerBox()?.checkVisibility()) focusComposer();
  else document.querySelector<HTMLElement>(`${pageSelector.questionDock} ${pageSelector.questionCard}`)?.focus();
}

interface ThreadPageProps {
  session: string;
  dock?: ThreadPageModel['dock'];
}

/** The screen of one conversation. */
export const ThreadPage = (props: ThreadPageProps) => (
  <ThreadServer session={props.session}>
    <ThreadScreen {...props} />
  </ThreadServer>
);

/** Owns what the pieces share and gives it to them as `useThreadPage`, so that a new piece is one component here and needs no props. */
function ThreadScreen({ session, dock }: ThreadPageProps) {
  const t = useTranslate();
  const { state: navigationState } = useLocation();
  const follow = useFollow();
  const [arrival] = useState(() => readArrival(dock ? { title: dock.title } : navigationState));
  const live = useThreadLive(session);
  const { thread } = live;
  const { row, agent: harness, hasAgent, project, sealed, ended, state, closed } = useThreadFacts(session, live);
  const name = useThreadTitle(session, live.title, [arrival.title, row?.title], !dock);
  const title = sealed ? t('threads.sealedTitle') : name;
  const composer = useComposer(session);
  const { note, show: showNote, begin, dismiss } = useStatusNote(arrival.notice);
  const [sheet, openSheet] = useState<ThreadSheet | null>(null);
  // A sheet that closes itself after a slow request must not close one that was opened since.
  const closeSheet = () => openSheet((open) => (open === sheet ? null : open));
  const fail = (text: string) => showNote({ text, failed: true });
  const { jumpTo, go: goTo } = useJumpFromUrl(thread, fail, !dock);
  const [finds, setFinds] = useState(0);
  const delegation = useDelegation(session, live.loaded && !live.stale ? live.delegate : (row?.delegate ?? null));
  const place = { session, row, project, liveCwd: live.cwd, startedIn: arrival.cwd };
  const { cwd, newChatTo, docsLink } = useThreadLinks(place);
  const isIdle = !live.isRunning || live.approval !== null;
  const settings = useSessionSettings(session, !isRoom(row) && !sealed && isIdle, showNote);
  const agent = settings.settings?.agent || harness;
  const header = useHeaderState(useTightHeader());
  useLayoutPending(!live.error && !live.loaded);
  useLayoutPending(!live.error && live.loaded && (live.stale || !row), lateAnswerMs);
  useLayoutPending(!live.error && live.stale && state === 'approval', longestCoverOfSavedMs);
  useOpenTagsEvent(row !== undefined && !sealed && !dock, () => openSheet({ name: 'action', action: 'tags' }));
  useIdlePreload(LazyThreadSheets.load);
  useContentLoading(!live.loaded && !live.error && live.messages.length === 0);
  useOpenThread(dock ? '' : session, live, row);
  const voice = usePageVoice(session, thread);
  const participants = { isRoom: isRoom(row), hasAgent, agent };
  const actions = useThreadActionsOf(participants, () => ({
    thread,
    box: composer.handle,
    ...voice,
    docked: dock !== undefined,
    showNote,
    begin,
    continueHere: (text) => openSheet({ name: 'continueIn', text }),
    goTo: (id) => void goTo(id),
    follow,
  }));

  const facts = { row, title, agent, hasAgent, sealed, ended, state, closed, project, cwd, newChatTo, docsLink };
  const page: ThreadPageModel = {
    session,
    thread,
    arrival,
    dock,
    ...facts,
    ...voice,
    delegation,
    composer,
    follow,
    showNote,
    begin,
    openSheet,
    setFinding: (on) => setFinds((asked) => (on ? asked + 1 : 0)),
    goTo,
  };
  // Nobody can type behind an open sheet: the code of this one is late, and the user has gone on.
  const onInput = sheet ? closeSheet : undefined;
  // Apart from the body, so that a streamed word does not render it again.
  const top = (
    <>
      {!isLocalChat(session) && <SkipKey onClick={goToTextBox}>{t('composer.toTextBox')}</SkipKey>}
      <ThreadHeader {...header} />
      <ThreadStrips finds={finds} />
      {header.open && !sealed && Boolean(live.agents?.total) && (
        <div className="agents-place">
          <LazyAgentsStrip session={session} counts={live.agents} />
        </div>
      )}
    </>
  );
  const body = (
    <ThreadBody
      live={live}
      settings={settings}
      headerOpen={header.open && !dock}
      note={note}
      onDismissNote={dismiss}
      jumpTo={jumpTo}
    />
  );
  return (
    <ThreadPageContext value={page}>
      <ThreadActionsContext value={actions}>
        <AnswerContext value={actions}>
          <SessionIdContext value={session}>
            <DocFolderContext value={cwd}>
              {dock ? (
                <dock.Frame onClose={dock.onClose} onInput={onInput}>
                  {body}
                </dock.Frame>
              ) : (
                <main
                  className={classNames(
                    'page thread-page',
                    header.peeking && 'header-peek',
                    !header.open && 'header-folded',
                  )}
                  data-tags={!sealed && row?.tags?.length ? '' : undefined}
                  onInput={onInput}
                >
                  {top}
                  {body}
                </main>
              )}
              <LoadNewsRelay />
              {sheet && <LazyThreadSheets sheet={sheet} onClose={closeSheet} />}
            </DocFolderContext>
          </SessionIdContext>
        </AnswerContext>
      </ThreadActionsContext>
    </ThreadPageContext>
  );
}
