/*
 * Ends, archives and seals threads by handing `attempt` a description of each change: `send` makes
 * the request, `show` and `keep` give row fields, `say` and `failed` give the messages.
 * `sendArchived` holds what archiving alone and archiving after an exit have in common. The
 * combined action ends the run first and archives only if that succeeded.
 */
import { closeSession } from '~/core/api/conversations/conversations';
import { setSessionArchived, setSessionSealed } from '~/core/api/conversations/sessionMarks';
import { dropCachedThread } from '~/core/cache/threads';
import { closeBubble } from '~/core/native/notify/bubbles';
import { changeRow, forgetChange } from '~/core/sessions/rowChanges';
import { translate } from '~/i18n/runtime';
import { type ActionResult, attempt } from './attempt';

/** Ends a session's run; a new message resumes it. */
export const exitSession = (session: string): Promise<ActionResult> =>
  attempt({
    session,
    show: { live: false, pane: null },
    send: () => closeSession(session),
    say: ({ closed }) => translate(closed ? 'thread.sessionEnded' : 'thread.notRunning'),
    failed: 'thread.notEnded',
  });

const sendArchived = (session: string, archived: boolean) => ({
  session,
  show: { archived },
  send: () => setSessionArchived(session, archived),
  keep(answer: { archived: boolean; archived_at?: number }) {
    // Needs both the wish and the server's confirmation, so unarchiving leaves the bubble alone.
    // The result doesn't wait for the closing.
    if (archived && answer.archived) void closeBubble(session);
    return answer;
  },
});

export const archiveSession = (session: string, archived: boolean): Promise<ActionResult> =>
  attempt({
    ...sendArchived(session, archived),
    say: (answer) => translate(answer.archived ? 'thread.archived' : 'thread.unarchived'),
    failed: archived ? 'thread.notArchived' : 'thread.notUnarchived',
  });

export async function exitAndArchiveSession(session: string): Promise<ActionResult> {
  // `exitSession` shows only the ended run, so the row is marked as archived here for as long as
  // that request takes.
  const archiving = changeRow(session, { archived: true });
  const ended = await exitSession(session);
  // Undone on either outcome: a failed exit must not leave the row archived, and after a
  // successful one `sendArchived` brings its own `show`.
  archiving.undo();
  if (!ended.ok) return ended;
  return attempt({
    ...sendArchived(session, true),
    say: () => translate('thread.endedAndArchived'),
    failed: 'thread.endedNotArchived',
  });
}

/** Asks the server to encrypt or decrypt everything it stores of a thread. */
export const sealSession = (session: string, sealed: boolean): Promise<ActionResult> =>
  attempt({
    session,
    send: () => setSessionSealed(session, sealed),
    // `sealed` is the server's answer here and hides the parameter. Sealing blanks the title, so
    // unsealing has to forget that change.
    keep({ sealed }) {
      // The lists have its name.
      if (!sealed) forgetChange(session, 'title');
      if (!sealed) return { sealed };
      void dropCachedThread(session);
      return { sealed, live: false, pane: null, title: '' };
    },
    say: (answer) => translate(answer.sealed ? 'thread.sealed' : 'thread.unsealed'),
    failed: sealed ? 'thread.notSealed' : 'thread.notUnsealed',
  });
