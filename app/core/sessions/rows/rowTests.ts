import type { SessionRow } from '~/core/model/sessionRow';
import { isReminderDue } from '~/core/sessions/holds/holds';
import type { StateMap } from '~/core/sessions/reads/states';
import { isBack, isNewerThanSeen, isUnseen } from '~/core/sessions/seen/seen';
import { highestFirst } from '~/lib/data/lists';
import { isRoom, readUntil } from './rowKinds';

/** Whether the user has not read what was written at a time (in seconds), here or on another device. */
const isNew = (row: SessionRow, at: number): boolean =>
  at > readUntil(row) && isNewerThanSeen(row.session, at * 1_000, !isRoom(row));

/** Whether people or an agent have written what the user has not read, here or on another device, by the server's clock. */
export const isUnread = (row: SessionRow): boolean =>
  row.marked_unread === true || isUnseen(row.session) || isNew(row, row.recap?.at ?? 0);

/** Whether a thread's reply of this time is unread. What has come there since, such as a question, doesn't count. */
export const isReplyUnread = (row: SessionRow, at: number): boolean =>
  row.marked_unread === true || isBack(row.session) || isNew(row, at);

/**
 * The unread chat that a row for several opens. The row shows the newest message, so that is the newest chat, and the one that
 * waits longest only if that is read.
 */
export const longestUnread = (newest: SessionRow, rooms: SessionRow[]): SessionRow | undefined =>
  isUnread(newest) ? newest : highestFirst(rooms.filter(isUnread), ({ recap }) => -(recap?.at ?? 0))[0];

/** Row predicates for lists, which include local changes that the servers have not confirmed yet. */
export interface ChatRowTests {
  isArchived: (row: SessionRow) => boolean;
  live: (row: SessionRow) => boolean;
  stateOf: (row: SessionRow) => string | undefined;
}

export function chatRowTests(states: StateMap): ChatRowTests {
  const live = (row: SessionRow) => row.live === true;
  return {
    isArchived: ({ session, archived, remind }) => archived === true && !isReminderDue(session, remind),
    live,
    stateOf: (row) => (live(row) ? states[row.session] : undefined),
  };
}
