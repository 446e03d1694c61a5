/*
 * Changes a thread's pin, unread mark and tracked issue, and marks it as read. `markSession`
 * touches only the marks that its change names. `markSessionRead` builds on it: it notes the
 * thread as seen, takes back an unread mark if there is one, and then reports the reading and
 * hearing, whose failures don't affect the result.
 */
import {
  type MarkChange,
  markSession as postMark,
  postSessionRead,
  setSessionIssue,
} from '~/core/api/conversations/sessionMarks';
import { markThreadHeard } from '~/core/api/speech/heard';
import { forgeIssueRef } from '~/core/git/forge';
import { markSeen } from '~/core/notices/seen';
import { knownSession } from '~/core/sessions/knownSessions';
import { isRoom } from '~/core/sessions/rowKinds';
import type { Issue } from '~/core/sessions/sessionRow';
import { translate } from '~/i18n/runtime';
import { nowSeconds } from '~/lib/time';
import { type ActionResult, attempt } from './attempt';

/** Pins a thread to the top or marks it unread, or takes that back. */
export function markSession(session: string, change: MarkChange): Promise<ActionResult> {
  // Read before the change, since `show` needs the present pin: a thread pinned at 1000 keeps 1000
  // when pinned again, and one without a pin gets the current time.
  const row = knownSession(session);
  const { top, unread } = change;
  return attempt({
    session,
    show: {
      ...(top !== undefined && { top: top ? (row?.top ?? nowSeconds()) : null }),
      ...(unread !== undefined && { marked_unread: unread }),
    },
    send: () => postMark({ session, ...change }),
    // Takes the values from the answer, but only for the marks that were to change; undefined
    // means untouched, while false takes a mark back.
    keep: (answer) => ({
      ...(top !== undefined && { top: answer.top }),
      ...(unread !== undefined && { marked_unread: answer.marked_unread }),
    }),
    // Silent unless the thread was marked unread and `carried` is exactly false; an answer without
    // `carried` gives no message.
    say({ carried }) {
      if (!unread || carried !== false) return '';
      return translate('thread.markedHereOnly', { network: row?.network?.name || translate('thread.theNetwork') });
    },
    failed: 'thread.markFailed',
  });
}

/** Counts a thread as read and its replies as heard, here, on its server and in its network. */
export async function markSessionRead(session: string): Promise<ActionResult> {
  const row = knownSession(session);
  markSeen(session);
  if (row?.marked_unread) {
    // A failure here ends the whole action with its message, before anything is reported as read
    // or heard.
    const unmarked = await markSession(session, { unread: false });
    if (!unmarked.ok) return unmarked;
  }
  // Only chats with people get this report. A rejection is swallowed, so the replies still count
  // as heard afterwards.
  if (row && isRoom(row)) await postSessionRead({ session, why: 'button' }).catch(() => {});
  await markThreadHeard(session).catch(() => {});
  return { ok: true, message: '' };
}

/**
 * The forge wording needs the wish to file as well as a repo and a number in the answer. Without
 * one of them, the message falls back to the issue's state.
 */
function issueMessage(issue: Issue | null, forge: boolean): string {
  if (!issue) return translate('thread.issueStopped');
  const { repo, number } = issue.forge ?? {};
  if (forge && repo && number) return translate('thread.issueOnForge', { ref: forgeIssueRef(repo, number) });
  return translate(issue.state === 'done' ? 'thread.issueMarkedDone' : 'thread.issueTracked');
}

/** Sets a thread's issue state, or stops tracking it (null). `forge` also files the issue on the forge. */
export const trackIssue = (session: string, state: 'open' | 'done' | null, forge = false): Promise<ActionResult> =>
  attempt({
    session,
    send: () => setSessionIssue(session, state, forge),
    // An answer without an issue is kept as null, which clears the row's issue.
    keep: ({ issue = null }) => ({ issue }),
    say: ({ issue }) => issueMessage(issue ?? null, forge),
    failed: 'thread.notChanged',
  });
