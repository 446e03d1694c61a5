import { isNewerThanSeen, isUnseen } from '~/core/notices/seen';
import { isReminderDue } from '~/core/sessions/holds/holds';
import type { StateMap } from '~/core/sessions/reads/states';
import { pendingTitle } from './overrides';
import { isRoom } from './rowKinds';
import type { SessionRow } from './sessionRow';

/** Whether people have written what the user has not read, here or on another device. */
export function isUnread({ session, marked_unread, read_up_to, recap }: SessionRow): boolean {
  if (marked_unread) return true;
  if (read_up_to?.at && recap?.at && read_up_to.at >= recap.at) return false;
  return isUnseen(session) || Boolean(recap?.at && isNewerThanSeen(session, recap.at * 1_000));
}

/** Row predicates for lists, which include local changes that the servers have not confirmed yet. */
export interface ChatRowTests {
  isArchived: (row: SessionRow) => boolean;
  titleOf: (row: SessionRow) => string;
  live: (row: SessionRow) => boolean;
  /** Something has come that the user has not seen. */
  needsYou: (row: SessionRow) => boolean;
  stateOf: (row: SessionRow) => string | undefined;
}

export function chatRowTests(states: StateMap): ChatRowTests {
  const live = (row: SessionRow) => row.live === true;
  return {
    isArchived: ({ session, archived, remind }) => archived === true && !isReminderDue(session, remind),
    titleOf: ({ session, title }) => pendingTitle(session) ?? title,
    live,
    needsYou: (row) => row.marked_unread || (isRoom(row) ? isUnread(row) : isUnseen(row.session)),
    stateOf: (row) => (live(row) ? states[row.session] : undefined),
  };
}
