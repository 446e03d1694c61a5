import { isNewerThanSeen, isUnseen } from '~/core/notices/seen';
import { isReminderDue } from '~/core/sessions/holds/holds';
import type { StateMap } from '~/core/sessions/reads/states';
import { highestFirst } from '~/lib/data/lists';
import { isRoom } from './rowKinds';
import type { SessionRow } from './sessionRow';

type ReadFields = Pick<SessionRow, 'session' | 'harness' | 'marked_unread' | 'read_up_to' | 'recap'>;

/** Whether people or an agent have written what the user has not read, here or on another device. */
export function isUnread({ session, harness, marked_unread, read_up_to, recap }: ReadFields): boolean {
  if (marked_unread) return true;
  if (read_up_to?.at && recap?.at && read_up_to.at >= recap.at) return false;
  const isAgent = !isRoom({ harness });
  return isUnseen(session) || Boolean(recap?.at && isNewerThanSeen(session, recap.at * 1_000, isAgent));
}

/** Of several chats, the one whose unread message waits longest. */
export const longestUnread = (rows: SessionRow[]): SessionRow | undefined =>
  highestFirst(rows.filter(isUnread), ({ recap }) => -(recap?.at ?? 0))[0];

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
