import { useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { openWhenShown } from '~/composer/composerBox';
import { shareQueue } from '~/core/files/ShareQueue';
import { mergeShares } from '~/core/files/sharedWords';
import { type SharedItem, shareJob, waitingShares } from '~/core/native/files/shareIn';
import { boxOf } from '~/core/sessions/drafts/box';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { SubPage } from '~/shell/nav/SubPage';
import { Note } from '~/shell/ui/Note';
import type { ShareAction } from './actions';
import { ShareActions } from './ShareActions';
import { SharedFiles } from './SharedFiles';
import { FailedFile } from './sendFiles';
import { dropFiles, filesOf, withoutFiles } from './sharedItems';
import { useShareAction } from './useShareAction';
import './share.css';

function SharedContent() {
  const t = useTranslate();
  const navigate = useNavigate();
  const { state } = useLocation();
  const waiting = useStore(waitingShares);
  const job = useStore(shareJob);
  const { start, retry, last, error, outcome } = useShareAction();
  /** What the last action is about. It stays on screen until the next page has loaded. */
  const [taken, setTaken] = useState<SharedItem[]>([]);

  const isOver = waiting.length === 0;
  const shown = isOver ? taken : waiting;
  const { text, failed } = mergeShares(shown);
  const files = filesOf(shown);
  const note = isOver ? outcome.note : outcome.named;
  const result = note && <Note>{note}</Note>;
  const unreadable = failed > 0 && <Note failed>{t('share.unreadable', { count: failed })}</Note>;
  if (!text && !files.length) return unreadable || result || <p className="page-note">{t('share.nothingShared')}</p>;

  const shareInto = (draftKey: string, title: string, address: string) => {
    // The next screen may take a moment to load; a second tap must not add it all again, or what came since.
    if (isOver || waitingShares.get() !== waiting) return;
    setTaken(waiting);
    boxOf(draftKey).put({ text });
    void shareQueue.add(draftKey, title, files);
    waitingShares.set([]);
    openWhenShown(draftKey);
    // Back would otherwise lead from the page to itself.
    void (state?.from === address ? navigate(-1) : navigate(address, { replace: true, state: { title } }));
  };
  const begin = (name: string, action: ShareAction, items = waiting) => {
    setTaken(items);
    start(name, action, items);
  };
  // What was shared since has yet to be put somewhere.
  const retryTaken = () => void retry(taken);
  const failedFile = error instanceof FailedFile ? error : undefined;
  const removeFile = (path: string) => {
    dropFiles([path]);
    const others = withoutFiles(taken, [path]);
    setTaken(others);
    // The others were asked to go, too.
    if (failedFile?.path === path) retry(others);
  };
  return (
    // A failure moves what stands below it, when it comes and when it goes.
    <SortedKeys order={error?.message ?? ''}>
      <section className="shared-content" aria-label={t('share.whatShared')}>
        {text && <p>{text}</p>}
        {files.length > 0 && (
          <SharedFiles
            files={files}
            failed={failedFile}
            onRetry={retryTaken}
            onRemove={isOver ? undefined : removeFile}
          />
        )}
      </section>
      {unreadable}
      {result}
      {!(isOver && note) && (
        <ShareActions
          // Something else may be shared while an action runs. That is offered its own actions afterwards.
          items={job?.items ?? shown}
          shareInto={shareInto}
          start={begin}
          retry={retryTaken}
          last={last}
          error={error}
        />
      )}
    </SortedKeys>
  );
}

/** Shows what was shared with the app, and puts it where the user wants it: into a box, where nothing is sent yet, or away. */
export function SharePage() {
  const t = useTranslate();
  return (
    <SubPage title={t('share.title')} className="received-page">
      <SharedContent />
    </SubPage>
  );
}
