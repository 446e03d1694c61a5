import { closeSession } from '~/core/api/conversations/conversations';
import { setSessionArchived, setSessionSealed } from '~/core/api/conversations/sessionMarks';
import { dropCachedThread } from '~/core/cache/threads';
import { closeBubble } from '~/core/native/notify/bubbles';
import { patchCachedSession } from '~/core/sessions/knownSessions';
import {
  clearLocalLive,
  markLocalLive,
  restoreArchivedOverride,
  setArchivedOverride,
  setSealedOverride,
} from '~/core/sessions/overrides';
import { translate } from '~/i18n/runtime';
import { type ActionResult, attempt } from './attempt';

/** Ends a session's run; a new message resumes it. */
export function exitSession(session: string): Promise<ActionResult> {
  markLocalLive(session);
  return attempt({
    about: `exit ${session}`,
    send: () => closeSession(session),
    keep: () => patchCachedSession(session, { live: false, pane: null }),
    undo: () => clearLocalLive(session),
    say: ({ closed }) => translate(closed ? 'thread.sessionEnded' : 'thread.notRunning'),
    failed: 'thread.notEnded',
  });
}

const sendArchived = (session: string, archived: boolean, before: ReturnType<typeof setArchivedOverride>) => ({
  about: `archive ${session}`,
  send: () => setSessionArchived(session, archived),
  keep(answer: { archived: boolean }) {
    patchCachedSession(session, answer);
    if (archived && answer.archived) void closeBubble(session);
  },
  undo: () => void restoreArchivedOverride(session, before),
});

export function archiveSession(session: string, archived: boolean): Promise<ActionResult> {
  const before = setArchivedOverride(session, archived);
  return attempt({
    ...sendArchived(session, archived, before),
    say: (answer) => translate(answer.archived ? 'thread.archived' : 'thread.unarchived'),
    failed: archived ? 'thread.notArchived' : 'thread.notUnarchived',
  });
}

export async function exitAndArchiveSession(session: string): Promise<ActionResult> {
  const before = setArchivedOverride(session, true);
  const ended = await exitSession(session);
  if (!ended.ok) {
    restoreArchivedOverride(session, before);
    return ended;
  }
  return attempt({
    ...sendArchived(session, true, before),
    say: () => translate('thread.endedAndArchived'),
    failed: 'thread.endedNotArchived',
  });
}

/** Asks the server to encrypt or decrypt everything it stores of a thread. */
export const sealSession = (session: string, sealed: boolean): Promise<ActionResult> =>
  attempt({
    about: `seal ${session}`,
    send: () => setSessionSealed(session, sealed),
    keep(answer) {
      setSealedOverride(session, answer.sealed);
      patchCachedSession(
        session,
        answer.sealed ? { sealed: true, live: false, pane: null, title: '' } : { sealed: false },
      );
      if (!answer.sealed) return;
      markLocalLive(session);
      void dropCachedThread(session);
    },
    say: (answer) => translate(answer.sealed ? 'thread.sealed' : 'thread.unsealed'),
    failed: sealed ? 'thread.notSealed' : 'thread.notUnsealed',
  });
