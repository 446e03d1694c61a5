import { useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import * as v from 'valibot';
import { useComposer } from '~/composer/useComposer';
import { ApprovalCard } from '~/conversation/questions/ApprovalCard';
import { QuestionDock } from '~/conversation/questions/QuestionDock';
import { DocFolderContext, SessionIdContext } from '~/conversation/text/contexts';
import { TimelineBuilder } from '~/conversation/timeline/timeline';
import { stopSession } from '~/core/api/conversations';
import { errorText } from '~/core/net/apiError';
import { isLocalChat } from '~/core/sessions/ids';
import { usePendingTitle } from '~/core/sessions/titles';
import { type ThreadLive, useThreadLive } from '~/core/thread/useThreadLive';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { StatusLine } from './StatusLine';
import { sendMessage } from './sendMessage';
import { ThreadHeader } from './ThreadHeader';
import { ThreadView } from './ThreadView';
import { threadOperations } from './threadOperations';
import { useJumpFromUrl } from './useJumpFromUrl';
import { useOpenThread } from './useOpenThread';
import { useStatusNote } from './useStatusNote';
import { useThreadRow } from './useThreadRow';

const text = v.fallback(v.string(), '');
const arrivalSchema = v.fallback(v.object({ title: text, notice: text }), { title: '', notice: '' });

/** Harnesses whose threads are no agent's. */
const withoutAgent = ['matrix', 'quick'];

function emptyText({ error, loaded, missing }: ThreadLive): TextKey | null {
  if (error) return null;
  if (!loaded) return 'common.loading';
  return missing ? 'thread.nothingYet' : 'thread.noMessages';
}

/** The screen of one conversation. */
export function ThreadPage({ session }: { session: string }) {
  const t = useTranslate();
  const navigate = useNavigate();
  const [arrival] = useState(v.parse(arrivalSchema, useLocation().state));
  const live = useThreadLive(session);
  const row = useThreadRow(session);
  const composer = useComposer(session);
  const notes = useStatusNote(arrival.notice);
  const [timeline] = useState(() => new TimelineBuilder());
  const { jumpTo, go } = useJumpFromUrl(live.thread);
  useOpenThread(session, live.messages.length, row);

  const harness = row?.harness ?? '';
  const isRoom = harness === 'matrix';
  const sealed = live.sealed || Boolean(row?.sealed);
  const known = live.title || arrival.title || row?.title || session.slice(0, 8);
  const title = usePendingTitle(session, known);

  const showNote = notes.show;
  const doors = {
    session,
    thread: live.thread,
    composer: composer.handle,
    ownAgent: withoutAgent.includes(harness) ? '' : harness,
    showNote,
    navigate,
  };
  const operations = { ...threadOperations(doors, !withoutAgent.includes(harness)), goTo: (id: string) => void go(id) };
  const approval = sealed ? null : live.approval;
  const items = timeline.build({
    session,
    messages: sealed ? [] : live.messages,
    approval,
    live: live.live,
    liveId: live.liveId,
    optimistic: live.optimistic,
    dock: true,
    retracted: live.retracted,
  });

  const stop = (speech: 'silence' | 'auto') => {
    stopSession({ session, speech }).catch((error) => showNote({ text: errorText(error), failed: true }));
  };
  const empty = sealed ? 'thread.sealedBody' : emptyText(live);

  return (
    <SessionIdContext value={session}>
      <DocFolderContext value={live.cwd ?? row?.cwd ?? ''}>
        <main className="thread-page">
          <ThreadHeader live={live} title={sealed ? t('threads.sealedTitle') : title} />
          <ThreadView
            items={items}
            isRunning={live.isRunning}
            working={live.working}
            workingAt={live.workingAt}
            composer={composer}
            onSend={(words, { replyTo }) => sendMessage(doors, words, replyTo)}
            onStop={stop}
            operations={operations}
            placeholder={isRoom ? t('thread.roomPlaceholderAnon') : undefined}
            readOnly={isLocalChat(session)}
            older={live.older && !live.stale}
            earlier={live.earlier}
            onLoadEarlier={() => live.thread.loadEarlier()}
            jumpTo={jumpTo}
            empty={
              <p className={live.loaded ? 'thread-empty' : 'thread-empty delayed'}>{empty ? t(empty) : live.error}</p>
            }
            dock={
              approval && (
                <QuestionDock>
                  <ApprovalCard key={approval.key} approval={approval} />
                </QuestionDock>
              )
            }
            status={<StatusLine notes={notes} error={items.length ? live.error : ''} />}
          />
        </main>
      </DocFolderContext>
    </SessionIdContext>
  );
}
