import { closeSession } from '~/core/api/conversations/conversations';
import {
  type MarkChange,
  markSession as postMark,
  postSessionRead,
  setContactTags,
  setSessionArchived,
  setSessionIssue,
  setSessionRemind,
  setSessionSealed,
  setSessionTags,
} from '~/core/api/conversations/sessionMarks';
import { markThreadHeard } from '~/core/api/speech/heard';
import { dropCachedThread } from '~/core/cache/threads';
import { errorText, statusOf } from '~/core/model/apiError';
import { forgeIssueRef } from '~/core/model/git/forge';
import type { Issue, Reminder } from '~/core/model/sessionRow';
import { closeBubble } from '~/core/native/notify/bubbles';
import { inServerTime } from '~/core/net/routing/serverClock';
import { clearDueReminder, dropDueReminder, isReminderDue } from '~/core/sessions/holds/holds';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { changeRow, forgetChange } from '~/core/sessions/rows/rowChanges';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { markSeen } from '~/core/sessions/seen/seen';
import { translate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { dotted } from '~/lib/text';
import { type ActionResult, attempt } from './attempt';
import { muteSession, quietSession, remindSession, setSpeechLevel } from './holdSession';
import { cancelMove, moveThread } from './moveThread';

/** Ends a session's run; a new message resumes it. */
export const exitSession = (session: string): Promise<ActionResult> =>
  attempt({
    session,
    show: { live: false, pane: null },
    send: () => closeSession(session),
    say: ({ closed }) => translate(closed ? 'thread.sessionEnded' : 'thread.notRunning'),
    failed: 'thread.notEnded',
  });

/** A due reminder keeps a thread in the lists, so archiving clears it. `reminder` sets it again. */
function sendArchived(session: string, archived: boolean, reminder?: Reminder) {
  const remind = archived && isReminderDue(session) ? null : reminder;
  const archived_at = archived ? inServerTime(session) : undefined;
  return {
    session,
    show: { archived, archived_at, ...(remind !== undefined && { remind }) },
    async send() {
      const answer = await setSessionArchived(session, archived);
      if (remind === undefined) return answer;
      const setting = remind
        ? setSessionRemind(session, remind.at, remind.held ?? undefined).then(() => remind)
        : dropDueReminder(session);
      // A server may refuse a reminder whose time is over. The thread is where it should be all the same.
      return { ...answer, remind: await setting.catch(() => remind) };
    },
    keep(answer: { archived: boolean; remind?: Reminder | null }) {
      if (archived && answer.archived) void closeBubble(session);
      return { ...answer, archived_at };
    },
  };
}

/** Archives a thread, or takes it out of the archive, with the reminder that had brought it back before. */
export const archiveSession = (session: string, archived: boolean, reminder?: Reminder): Promise<ActionResult> =>
  attempt({
    ...sendArchived(session, archived, reminder),
    say: (answer) => translate(answer.archived ? 'thread.archived' : 'thread.unarchived'),
    failed: archived ? 'thread.notArchived' : 'thread.notUnarchived',
  });

export async function exitAndArchiveSession(session: string): Promise<ActionResult> {
  const request = sendArchived(session, true);
  const archiving = changeRow(session, request.show);
  const ended = await exitSession(session);
  archiving.undo();
  if (!ended.ok) return ended;
  return attempt({
    ...request,
    say: () => translate('thread.endedAndArchived'),
    failed: 'thread.endedNotArchived',
  });
}

/** Asks the server to encrypt or decrypt everything it stores of a thread. */
export const sealSession = (session: string, sealed: boolean): Promise<ActionResult> =>
  attempt({
    session,
    send: () => setSessionSealed(session, sealed),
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

/** Pins a thread to the top or marks it unread, or takes that back. */
export function markThread(session: string, change: MarkChange): Promise<ActionResult> {
  const row = knownSession(session);
  const { top, unread } = change;
  const pinnedAt = top ? (row?.top ?? inServerTime(session)) : null;
  const fields = (told: { top?: number | null; marked_unread?: boolean } = {}) => ({
    ...(top !== undefined && { top: told.top ?? pinnedAt }),
    ...(unread !== undefined && { marked_unread: told.marked_unread ?? unread }),
  });
  return attempt({
    session,
    show: fields(),
    send: () => postMark({ session, ...change }),
    keep: fields,
    say({ carried }) {
      if (!unread) return '';
      if (carried !== false) return { ok: true, message: translate('thread.markedUnread'), showsInLists: true };
      return translate('thread.markedHereOnly', { network: row?.network?.name || translate('thread.theNetwork') });
    },
    failed: 'thread.markFailed',
  });
}

/** Counts a thread as read and its replies as heard, here, on its server and in its network. */
export async function markSessionRead(session: string): Promise<ActionResult> {
  const row = knownSession(session);
  void clearDueReminder(session);
  markSeen(session);
  if (row?.marked_unread) {
    const unmarked = await markThread(session, { unread: false });
    if (!unmarked.ok) return unmarked;
  }
  try {
    await Promise.all([
      row && isRoom(row) && postSessionRead({ session, why: 'button' }),
      // A server without speech refuses it.
      markThreadHeard(session).catch(() => {}),
    ]);
  } catch (error) {
    // Nobody keeps such marks for the phone's own chats.
    if (statusOf(error) !== 404)
      return { ok: false, message: translate('thread.read.failed', { why: errorText(error) }) };
  }
  return { ok: true, message: '' };
}

/** Sets a reminder for a thread, or clears it (null). With one, the thread counts as read until then. */
async function remindThread(session: string, at: number | null, held?: number): Promise<ActionResult> {
  const reminded = await remindSession(session, at, held);
  if (!reminded.ok || at === null || !knownSession(session)?.marked_unread) return reminded;
  const unmarked = await markThread(session, { unread: false });
  return unmarked.ok ? reminded : { ok: false, message: dotted(reminded.message, unmarked.message) };
}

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
    keep: (fields) => fields,
    say: ({ issue }) => issueMessage(issue, forge),
    failed: 'thread.notChanged',
  });

/** A person whose own tags are set too: all chats with them carry those. */
interface TaggedPerson {
  id: Id;
  tags: string[];
}

/** Sets a thread's tags. `auto` lists the server-assigned tags that the user kept. */
export const tagSession = (
  session: string,
  tags: string[],
  person?: TaggedPerson | null,
  auto?: string[] | null,
): Promise<ActionResult> =>
  attempt({
    session,
    async send() {
      const own = await setSessionTags(session, tags, auto ?? undefined);
      const persons = person ? await setContactTags(person.id, person.tags, session) : undefined;
      return { own: own.tags, persons: persons?.tags };
    },
    keep({ own, persons }) {
      const row = knownSession(session);
      if (!row || !isRoom(row)) return { tags: own };
      const person_tags = persons ?? row.person_tags ?? [];
      const label_tags = (row.label_tags ?? []).filter((tag) => !person_tags.includes(tag));
      const auto_tags = auto ?? row.auto_tags ?? [];
      const all = [...new Set([...own, ...auto_tags, ...person_tags, ...label_tags])];
      return { chat_tags: own, auto_tags, person_tags, label_tags, tags: all };
    },
    say: () => translate('thread.tagsSaved'),
    failed: 'thread.tagsNotSaved',
  });

/** Every action in a thread's menus. Each returns an `ActionResult` and never rejects. */
export const sessionActions = {
  exit: exitSession,
  archive: archiveSession,
  exitAndArchive: exitAndArchiveSession,
  seal: sealSession,
  move: moveThread,
  cancelMove,
  speech: setSpeechLevel,
  quiet: quietSession,
  mute: muteSession,
  remind: remindThread,
  issue: trackIssue,
  tags: tagSession,
  mark: markThread,
  markRead: markSessionRead,
};
