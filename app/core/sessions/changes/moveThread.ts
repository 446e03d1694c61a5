/*
 * Moves threads between projects and cancels moves that still wait. `sendMove` reduces the
 * server's answer to one question, whether `movePending` is set, and both the kept fields and the
 * message of `moveThread` follow from it. Cancelling clears the waiting move and an earlier
 * failure from the row.
 */
import { cancelSessionMove, moveSession } from '~/core/api/conversations/sessionMarks';
import { inServerTime } from '~/core/net/routing/serverClock';
import { projectLabel } from '~/core/sessions/projects';
import { type TextKey, translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { type ActionResult, attempt } from './attempt';

/**
 * Other reasons, "turn" and a missing one included, get the message about the end of the turn.
 */
const waits: Partial<Record<string, TextKey>> = {
  question: 'thread.movedWhenAnswered',
  agents: 'thread.movedWhenAgentsFinish',
};

/** What a move to a project waits for. */
export const moveWaitMessage = (project: string, reason?: string | null, t = translate): string =>
  t(own(waits, reason ?? '') ?? 'thread.movedWhenTurnEnds', { project });

async function sendMove(session: string, project: string) {
  const answer = await moveSession(session, { project });
  const { cwd, why_waiting, move_pending } = answer;
  // Stands in when the answer is pending but describes no move. An empty or missing reason becomes
  // "turn".
  const waiting = { project, cwd, since: inServerTime(session), why_waiting: why_waiting || 'turn' };
  return { ...answer, movePending: answer.pending ? (move_pending ?? waiting) : undefined };
}

/** Moves a thread to another project, immediately or once it is idle. */
export const moveThread = (session: string, project: string): Promise<ActionResult> =>
  attempt({
    session,
    send: () => sendMove(session, project),
    // While the move waits, the row keeps its project and folder. Once it is done, the server's
    // project name wins over the requested one, and `cwd` changes only if the answer has it. An
    // earlier failure is cleared either way.
    keep: ({ movePending, project: moved, cwd }) => ({
      ...(!movePending && { project: moved || project, ...(cwd !== undefined && { cwd }) }),
      move_pending: movePending,
      move_failed: undefined,
    }),
    // A waiting move is reported first. A folder error gives `ok: false` although `keep` has put
    // the thread into the new project, because only its files stayed behind.
    say({ movePending, folder_error: error, restarted }) {
      const name = projectLabel(project);
      if (movePending) return { ok: true, message: moveWaitMessage(name, movePending.why_waiting), movePending };
      if (error) return { ok: false, message: translate('thread.movedFilesStayed', { project: name, error }) };
      return translate(restarted ? 'thread.movedRestarted' : 'thread.moved', { project: name });
    },
    failed: 'thread.notMoved',
  });

/** `project` is where the thread was to go. */
export const cancelMove = (session: string, project: string): Promise<ActionResult> =>
  attempt({
    session,
    send: () => cancelSessionMove(session),
    keep: () => ({ move_pending: undefined, move_failed: undefined }),
    say: () => translate('thread.moveCancelled', { project }),
    failed: 'thread.moveNotCancelled',
  });
