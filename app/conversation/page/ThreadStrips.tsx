import { useState } from 'react';
import { Link } from 'react-router';
import { LazyDelegateStrip, LazyFindBar } from '~/conversation/context/lazyPageParts';
import { useLiveField, useThreadPage } from '~/conversation/context/pageContext';
import type { MovePending } from '~/core/model/sessionRow';
import { threadPath } from '~/core/net/links/threadLinks';
import { cancelMove, moveWaitMessage } from '~/core/sessions/changes/moveThread';
import { projectLabel } from '~/core/sessions/projects';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { sameJson } from '~/lib/data/records';
import { useLocalOverride } from '~/lib/useLocalOverride';
import { quotaPauseText } from '~/sessions/stateTexts';
import { Key } from '~/shell/ui/Key';

/** The stream's pending or failed move. A move made or cancelled here shows until the stream reports a change. */
function useMove() {
  const reported = { pending: useLiveField('movePending'), failed: useLiveField('moveFailed') };
  const [move, setMove] = useLocalOverride(reported);
  // The move sheet writes its answer into the row.
  const inRow = useThreadPage().row?.move_pending ?? null;
  const [lastInRow, setLastInRow] = useState(inRow);
  if (!sameJson(inRow, lastInRow)) {
    setLastInRow(inRow);
    if (inRow) setMove({ pending: inRow, failed: null });
    else if (!reported.pending) setMove({ ...move, pending: null });
  }
  return { ...move, hide: () => setMove({ pending: null, failed: null }) };
}

/** A move to another project that is waiting, or has failed. */
function MoveStrip() {
  const t = useTranslate();
  const { session, showNote } = useThreadPage();
  const { pending, failed, hide } = useMove();
  const { busy, run } = useAction({ quiet: true });
  const move: MovePending | null = pending ?? failed;
  if (!move) return null;
  const project = move.project ? projectLabel(move.project, undefined, t) : (move.cwd ?? '');

  const cancel = async () => {
    const { ok, message } = await cancelMove(session, project);
    if (ok) hide();
    if (pending || !ok) showNote({ text: message, failed: !ok });
  };
  return (
    <div className={pending ? 'thread-strip move-pending' : 'thread-strip move-pending failed'} role="status">
      <span>
        {pending
          ? moveWaitMessage(project, pending.why_waiting, t)
          : t('thread.moveFailedNote', { project, error: failed?.error })}
      </span>
      <Key look="quiet" busy={busy} onClick={() => run('cancel', cancel)}>
        {t(pending ? 'thread.moveCancel' : 'common.dismiss')}
      </Key>
    </div>
  );
}

interface ThreadStripsProps {
  /** How often the user has asked for the find bar since it opened; 0 while it is closed. */
  finds: number;
}

/** The strips under the header: who answers, a handoff, a move, a usage limit, and the find bar. */
export function ThreadStrips({ finds }: ThreadStripsProps) {
  const t = useTranslate();
  const { session, thread, row, sealed, delegation, setFinding, goTo } = useThreadPage();
  const handedTo = useLiveField('handedTo') ?? row?.handed_to;
  const quota = useLiveField('quota');
  return (
    <>
      {delegation.active && <LazyDelegateStrip />}
      {handedTo && (
        <div className="thread-strip" role="status">
          <span>{t('thread.handedOff')}</span>
          <Link className="key quiet" to={threadPath(handedTo)}>
            {t('thread.openHandoff')}
          </Link>
        </div>
      )}
      <MoveStrip />
      {quota && (
        <div className="thread-strip" role="status">
          <span>{quotaPauseText(t, quota)}</span>
        </div>
      )}
      {finds > 0 && !sealed && (
        <LazyFindBar
          session={session}
          loaded={() => thread.view.get().messages}
          asked={finds}
          onGo={({ message, at }, terms) => void goTo(message, at, terms)}
          onClose={() => setFinding(false)}
        />
      )}
    </>
  );
}
