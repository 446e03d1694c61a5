/*
 * Gathers what is known of one conversation and shares it with the header, strips, body and sheets
 * below it. The live stream comes first, since the thread object and the facts derive from it; the
 * facts then supply the row that the title and the open-thread hook use. Most of the result goes
 * down through context, while the body also takes the live object, the status note and the jump
 * target as props.
 */
import { useState } from 'react';
import { useLocation } from 'react-router';
import { useComposer } from '~/composer/useComposer';
import { DocFolderContext } from '~/conversation/text/contexts';
import { HiddenTitle } from '~/conversation/thread/header/HiddenTitle';
import { ThreadHeader } from '~/conversation/thread/header/ThreadHeader';
import { useThreadTitle } from '~/conversation/thread/header/useThreadTitle';
import { useThreadLive } from '~/core/thread/useThreadLive';
import { SessionIdContext } from '~/files/chips/sessionContext';
import { useTranslate } from '~/i18n/runtime';
import { useStatusNote } from '~/shell/notices/useStatusNote';
import { useContentLoading } from '~/shell/start/firstContent';
import { readArrival } from './arrival';
import { ThreadPageContext, type ThreadPageModel, type ThreadSheet } from './pageContext';
import { ThreadBody } from './ThreadBody';
import { ThreadSheets } from './ThreadSheets';
import { ThreadStrips } from './ThreadStrips';
import { useJumpFromUrl } from './useJumpFromUrl';
import { useOpenThread } from './useOpenThread';
import { useThreadFacts } from './useThreadFacts';

/**
 * The screen of one conversation. It owns what its pieces share and gives it to them as `useThreadPage`, so that a new
 * piece is one component here and needs no props.
 */
export function ThreadPage({ session }: { session: string }) {
  const t = useTranslate();
  // State keeps the arrival of the first render, so a later change of the navigation state has no
  // effect while the page stays mounted.
  const [arrival] = useState(readArrival(useLocation().state));
  const live = useThreadLive(session);
  const { thread } = live;
  const { row, agent, hasAgent, sealed, ended, state, closed } = useThreadFacts(session, live);
  const name = useThreadTitle(session, live.title, [arrival.title, row?.title]);
  // A sealed thread gives its real name to none of the readers of `title`, which get one general
  // text instead.
  const title = sealed ? t('threads.sealedTitle') : name;
  const composer = useComposer(session);
  const { note, show: showNote } = useStatusNote(arrival.notice);
  // One slot for all sheets: opening a second replaces the first, and null unmounts whatever is
  // open.
  const [sheet, openSheet] = useState<ThreadSheet | null>(null);
  const { jumpTo, go: goTo } = useJumpFromUrl(thread);
  // An error or a single message is enough to end the loading state, even before `loaded` turns
  // true.
  useContentLoading(!live.loaded && !live.error && live.messages.length === 0);
  useOpenThread(session, live.messages.length, row);

  const facts = { row, title, agent, hasAgent, sealed, ended, state, closed };
  const page: ThreadPageModel = { session, thread, arrival, ...facts, composer, showNote, openSheet, goTo };
  return (
    <ThreadPageContext value={page}>
      <SessionIdContext value={session}>
        <DocFolderContext value={live.cwd ?? row?.cwd ?? ''}>
          <main className="page thread-page">
            <HiddenTitle title={title} />
            <ThreadHeader />
            <ThreadStrips />
            <ThreadBody live={live} note={note} jumpTo={jumpTo} />
            {sheet && <ThreadSheets sheet={sheet} />}
          </main>
        </DocFolderContext>
      </SessionIdContext>
    </ThreadPageContext>
  );
}
