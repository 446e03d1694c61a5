/*
 * Lists the open threads and lets the user go to one or close it on all screens. The rows come
 * from the shared store in `openMarks`, which the poll, the first load and each close refresh, so
 * nothing is copied into local state. A row reports back through `onOpen` and `close`; the sheet
 * does the work and keeps the failure note.
 */
import { X } from 'lucide-react';
import { useState } from 'react';
import { threadPath } from '~/core/net/links/threadLinks';
import { useKnownSession } from '~/core/sessions/rows/knownSessions';
import { useChanged } from '~/core/sessions/rows/rowStore';
import { useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';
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
  /**
   * The thread this sheet was opened from. It gets no close key, and pressing it only shuts the
   * sheet.
   */
  isHere: boolean;
  onOpen: () => void;
  /** Closes it on every screen. `tried` says so, for who has left when that fails. */
  close: (tried: string) => Promise<void>;
}

function OpenThreadRow({ thread, isHere, onOpen, close }: OpenThreadRowProps) {
  const t = useTranslate();
  const { session } = thread;
  const row = useKnownSession(session);
  // The title falls back from the open thread to the known row, and then to the first eight
  // characters of the session.
  const { title } = useChanged({ session, title: thread.title || row?.title || session.slice(0, 8) });
  const [closing, setClosing] = useState(false);
  const closeLabel = t('thread.openListClose', { title });

  const closeKey = (
    <Key
      look="icon"
      data-testid="open-thread-close"
      aria-label={closeLabel}
      busy={closing}
      onClick={async () => {
        // The key is busy until `close` settles. That function catches its own failure, so the
        // last step is reached either way and the key can be pressed again.
        setClosing(true);
        await close(closeLabel);
        setClosing(false);
      }}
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
  const begin = useLateFailure();
  const close = async (session: string, tried: string) => {
    // A new attempt removes the note of the last one.
    setFailed(false);
    // Begun before the request, so that a failure can still be reported by the key's label after
    // the sheet has gone.
    const report = begin(tried);
    await closeOpenThread(session).catch((error) => {
      setFailed(true);
      report.failed(toError(error));
    });
  };
  useOpenMarksPolling();
  // The load gives only the waiting and error state, as the refresh returns no data. Once the
  // store has threads, a load error is hidden and the last known list stays. Null shows the load
  // state, an empty list the text for empty.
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
            close={(tried) => close(thread.session, tried)}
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
