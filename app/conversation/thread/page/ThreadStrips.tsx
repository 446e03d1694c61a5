import { type ReactNode, useState } from 'react';
import { Link } from 'react-router';
import { threadPath } from '~/core/links/threadPath';
import { cancelMove, moveWaitMessage } from '~/core/sessions/changes/moveSession';
import { projectLabel } from '~/core/sessions/order/projects';
import { quotaPauseText } from '~/core/sessions/quotaPause';
import type { MovePending } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { useLiveField, useThreadPage } from './pageContext';

const Strip = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={className ? `thread-strip ${className}` : 'thread-strip'} role="status">
    {children}
  </div>
);

/** What stands in a thread's way, under its header: a move, a limit, or that it goes on elsewhere. */
export function ThreadStrips() {
  const { session, showNote } = useThreadPage();
  const handedTo = useLiveField('handedTo');
  const movePending = useLiveField('movePending');
  const moveFailed = useLiveField('moveFailed');
  const quota = useLiveField('quota');
  const t = useTranslate();
  /** The move that was called off here, until the server tells of another. */
  const [cancelled, setCancelled] = useState<unknown>(null);
  const told = movePending ?? moveFailed;
  const isOff = told === cancelled;
  const pending = isOff ? null : movePending;
  const failed = isOff || pending ? null : moveFailed;

  const placeOf = ({ project, cwd }: MovePending) => (project ? projectLabel(project, undefined, t) : (cwd ?? ''));
  const cancel = (place: string, tells: boolean) => async () => {
    const { ok, message } = await cancelMove(session, place);
    if (ok) setCancelled(told);
    if (tells || !ok) showNote({ text: message, failed: !ok });
  };
  return (
    <>
      {handedTo && (
        <Strip>
          <span>{t('thread.handedOff')}</span>
          <Link className="key quiet" to={threadPath(handedTo)}>
            {t('thread.openHandoff')}
          </Link>
        </Strip>
      )}
      {pending && (
        <Strip className="move-pending">
          <span>{moveWaitMessage(placeOf(pending), pending.why_waiting, t)}</span>
          <Key look="quiet" onClick={cancel(placeOf(pending), true)}>
            {t('thread.moveCancel')}
          </Key>
        </Strip>
      )}
      {quota && (
        <Strip>
          <span>{quotaPauseText(t, quota)}</span>
        </Strip>
      )}
      {failed && (
        <Strip className="failed">
          <span>{t('thread.moveFailedNote', { project: placeOf(failed), error: failed.error })}</span>
          <Key look="quiet" onClick={cancel(placeOf(failed), false)}>
            {t('common.dismiss')}
          </Key>
        </Strip>
      )}
    </>
  );
}
