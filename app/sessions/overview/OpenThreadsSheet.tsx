import { X } from 'lucide-react';
import { useState } from 'react';
import { threadPath } from '~/core/links/threadLinks';
import { useKnownSession } from '~/core/sessions/rows/knownSessions';
import { useChanged } from '~/core/sessions/rows/rowStore';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { OpenMark } from '~/sessions/OpenMark';
import {
  closeOpenThread,
  type OpenThread,
  refreshOpenMarks,
  useOpenMarksPolling,
  useOpenThreads,
} from '~/sessions/openMarks';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { OverviewSheet, useOpenFromSheet } from './OverviewSheet';

interface OpenThreadRowProps {
  thread: OpenThread;
  isHere: boolean;
  onOpen: () => void;
  setFailed: (failed: boolean) => void;
}

function OpenThreadRow({ thread, isHere, onOpen, setFailed }: OpenThreadRowProps) {
  const t = useTranslate();
  const { session } = thread;
  const row = useKnownSession(session);
  const { title } = useChanged({ session, title: thread.title || row?.title || session.slice(0, 8) });
  const [closing, setClosing] = useState(false);

  const close = async () => {
    setClosing(true);
    setFailed(false);
    await closeOpenThread(session).catch(() => setFailed(true));
    setClosing(false);
  };
  const closeKey = (
    <Key
      look="icon"
      data-testid="open-thread-close"
      aria-label={t('thread.openListClose', { title })}
      busy={closing}
      onClick={close}
    >
      <X size="1em" aria-hidden />
    </Key>
  );
  return (
    <ListRow
      testId="open-thread"
      data-session={session}
      label={title}
      hint={
        <>
          <OpenMark mark={thread} /> {isHere && t('thread.openListHere')}
        </>
      }
      end={!isHere && closeKey}
      onClick={onOpen}
    />
  );
}

/** Lists the threads that are open on some screen, and closes them everywhere. */
export function OpenThreadsSheet({ here, onClose }: { here: string; onClose: () => void }) {
  const t = useTranslate();
  const open = useOpenFromSheet(onClose);
  const threads = useOpenThreads();
  const [failed, setFailed] = useState(false);
  useOpenMarksPolling();
  const load = useLoad('open threads', refreshOpenMarks);
  return (
    <OverviewSheet title={t('thread.openList')} onClose={onClose}>
      <LoadState
        of={{ ...load, data: threads ?? undefined, error: threads ? undefined : load.error }}
        empty={threads?.length === 0 && t('thread.openListEmpty')}
      />
      <List testId="open-threads">
        {threads?.map((thread) => (
          <OpenThreadRow
            key={thread.session}
            thread={thread}
            isHere={thread.session === here}
            onOpen={thread.session === here ? onClose : () => open(threadPath(thread.session))}
            setFailed={setFailed}
          />
        ))}
      </List>
      {failed && <Note failed>{t('thread.openListFailed')}</Note>}
      <p className="hint">{t('thread.openListNote')}</p>
      <KeyRow>
        <Key onClick={onClose}>{t('common.close')}</Key>
      </KeyRow>
    </OverviewSheet>
  );
}
