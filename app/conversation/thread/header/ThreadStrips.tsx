/*
 * Shows up to three kinds of strips under a thread's header: a handoff, a usage pause, and a move
 * that is either pending or failed. The live records arrive unchecked, so each is parsed against
 * its row schema first, and one that doesn't parse shows no strip. Cancelling a move goes to the
 * server, and on success the record it was about is remembered here and hidden.
 */
import { type ReactNode, useState } from 'react';
import { Link } from 'react-router';
import * as v from 'valibot';
import { threadPath } from '~/core/links/threadPath';
import { cancelMove, moveWaitMessage } from '~/core/sessions/changes/moveSession';
import { projectLabel } from '~/core/sessions/order/projects';
import { quotaPauseText } from '~/core/sessions/quotaPause';
import { type MovePending, rowFields } from '~/core/sessions/sessionRow';
import type { ThreadLiveState } from '~/core/thread/state';
import { useTranslate } from '~/i18n/runtime';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { Key } from '~/shell/ui/Key';

/**
 * Gives undefined instead of throwing, so a malformed record costs its own strip and not the whole
 * render.
 */
const read = <T,>(schema: v.GenericSchema<unknown, T>, record: unknown): T | undefined => {
  const result = v.safeParse(schema, record);
  return result.success ? result.output : undefined;
};

const Strip = ({ className, children }: { className?: string; children: ReactNode }) => (
  <div className={className ? `thread-strip ${className}` : 'thread-strip'} role="status">
    {children}
  </div>
);

interface ThreadStripsProps extends Pick<ThreadLiveState, 'handedTo' | 'movePending' | 'moveFailed' | 'quota'> {
  session: string;
  onNote: (note: StatusNote) => void;
}

/** What stands in a thread's way, under its header: a move, a limit, or that it goes on elsewhere. */
export function ThreadStrips({ session, handedTo, movePending, moveFailed, quota, onNote }: ThreadStripsProps) {
  const t = useTranslate();
  /** The move that was called off here, until the server tells of another. */
  const [cancelled, setCancelled] = useState<unknown>(null);
  // The raw record, not the parsed one: parsing may build a new object on each render, and the
  // comparison below goes by identity.
  const told = movePending ?? moveFailed;
  // A record that arrives later is another object, so its strip shows even if it says the same as
  // the one called off.
  const isOff = told === cancelled;
  const pending = isOff ? null : read(rowFields.move_pending, movePending);
  // A pending move hides an earlier failure, so the two strips never show together.
  const failed = isOff || pending ? null : read(rowFields.move_failed, moveFailed);
  const pause = read(rowFields.quota, quota);

  // Falls back from the project's label to the working folder, and to an empty string when the
  // record has neither.
  const placeOf = ({ project, cwd }: MovePending) => (project ? projectLabel(project, undefined, t) : (cwd ?? ''));
  // Serves both keys. Calling off a pending move reports success too, while dismissing a failure
  // speaks up only if that goes wrong. The handler keeps the record from the render it was made
  // in, so a move that arrives during the request isn't hidden with it.
  const cancel = (place: string, tells: boolean) => async () => {
    const { ok, message } = await cancelMove(session, place);
    if (ok) setCancelled(told);
    if (tells || !ok) onNote({ text: message, failed: !ok });
  };
  return (
    <>
      {typeof handedTo === 'string' && handedTo && (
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
      {pause && (
        <Strip>
          <span>{quotaPauseText(t, pause)}</span>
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
