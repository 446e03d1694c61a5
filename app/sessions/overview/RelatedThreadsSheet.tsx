import { Lock, LockOpen } from 'lucide-react';
import { useState } from 'react';
import { fetchRelatedThreads } from '~/core/api/conversations/relatedThreads';
import { threadPath } from '~/core/links/threadPath';
import { threadServer } from '~/core/net/routing/threadServers';
import { sealSession } from '~/core/sessions/changes/endSession';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { OverviewSheet, useOpenFromSheet } from './OverviewSheet';
import { PrivateThreads, RelatedNotes, ThreadsWithSharedNotes } from './relatedSections';

const nothing = { related: [], private: [], links: [], zettels: [] };

/** The threads and notes that are connected to a thread and, on request, the private threads close to it. */
export function RelatedThreadsSheet({ session, onClose }: { session: string; onClose: () => void }) {
  const t = useTranslate();
  const open = useOpenFromSheet(onClose);
  const [withPrivate, setWithPrivate] = useState(false);
  /** The sealed thread that the user wants to open. */
  const [toUnseal, setToUnseal] = useState<string>();
  const [note, setNote] = useState<StatusNote>();
  const load = useLoad(
    [session, withPrivate],
    (signal) => fetchRelatedThreads(session, signal, { private: withPrivate }),
    { keepPrevious: true },
  );

  const { related, links, zettels, private: nearby } = load.data ?? nothing;
  const privateThreads = withPrivate ? nearby : [];
  const isEmpty = related.length + links.length + zettels.length + privateThreads.length === 0;

  const unseal = async (sealed: string) => {
    setToUnseal(undefined);
    setNote({ text: t('threads.unsealing') });
    const { ok, message } = await sealSession(sealed, false);
    if (ok) open(threadPath(sealed));
    else setNote({ text: message, failed: true });
  };
  const togglePrivate = () => {
    setToUnseal(undefined);
    setWithPrivate(!withPrivate);
  };
  const LockIcon = withPrivate ? LockOpen : Lock;

  return (
    <OverviewSheet title={t('thread.related.title')} onClose={onClose}>
      <LoadState of={load} empty={isEmpty && t('thread.related.empty')} emptyTestId="related-empty" />
      <ThreadsWithSharedNotes threads={related} open={open} />
      <PrivateThreads
        threads={privateThreads}
        onPick={(thread) => (thread.sealed ? setToUnseal(thread.session) : open(threadPath(thread.session)))}
      />
      {withPrivate && !load.loading && !load.error && privateThreads.length === 0 && (
        <p className="hint" data-testid="related-private-none">
          {t('thread.related.privateNone')}
        </p>
      )}
      <RelatedNotes links={links} zettels={zettels} server={threadServer(session)} open={open} />
      {toUnseal && (
        <Confirm
          question={t('thread.related.unsealAsk')}
          confirmLabel={t('thread.related.unsealGo')}
          testId="related-unseal-ask"
          confirmTestId="related-unseal-go"
          onConfirm={() => unseal(toUnseal)}
          onCancel={() => setToUnseal(undefined)}
        />
      )}
      {note && (
        <Note failed={note.failed} testId="related-unseal-note">
          {note.text}
        </Note>
      )}
      <KeyRow>
        <Key on={withPrivate} aria-pressed={withPrivate} data-testid="related-include-private" onClick={togglePrivate}>
          <LockIcon size="1em" aria-hidden />
          {t('thread.related.includePrivate')}
        </Key>
        <Key onClick={onClose}>{t('common.close')}</Key>
      </KeyRow>
    </OverviewSheet>
  );
}
