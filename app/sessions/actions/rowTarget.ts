import { holdOf, quietMarks, reminderOf } from '~/core/sessions/holds/holds';
import { currentMute } from '~/core/sessions/holds/mutes';
import { isBridgedSession } from '~/core/sessions/ids';
import { isArchived, isSealed } from '~/core/sessions/overrides';
import { chatRowTests } from '~/core/sessions/rowTests';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { liveReaders, useStore } from '~/lib/store';
import type { ActionToggles } from '~/sessions/menu/menuItemFor';
import type { ThreadAction, ThreadFacts } from '~/sessions/menu/threadActions';

/** A row that the user acts on. */
export interface RowTarget {
  row: SessionRow;
  /** All the chats that it stands for: a person's, or only itself. */
  rooms: SessionRow[];
}

/** What decides which actions a row's menu offers. */
export function menuFacts({ row, rooms }: RowTarget, canMute: boolean): ThreadFacts {
  const { live, needsYou } = chatRowTests({});
  return {
    live: live(row),
    archived: isArchived(row.session, row.archived),
    sealed: rooms.every((room) => isSealed(room.session, room.sealed)),
    top: rooms.some(({ top }) => top),
    unread: rooms.some(needsYou),
    movePending: Boolean(row.move_pending),
    quick: row.harness === 'quick',
    local: isBridgedSession(row.session),
    canMute,
  };
}

type Test = (chat: SessionRow) => boolean;
const sealed: Test = ({ session, sealed: listed }) => isSealed(session, listed);
const archived: Test = ({ session, archived: listed }) => isArchived(session, listed);
const pinned: Test = ({ top }) => Boolean(top);
const not =
  (test: Test): Test =>
  (chat) =>
    !test(chat);

/** These go to every chat that a row stands for and that they change. The others are about one, the newest. */
const forWholeRow: Partial<Record<ThreadAction, Test>> = {
  top: not(pinned),
  untop: pinned,
  'mark-read': (chat) => chatRowTests({}).needsYou(chat),
  speech: not(sealed),
  quiet: not(sealed),
  mute: not(sealed),
  remind: not(sealed),
  seal: not(sealed),
  unseal: sealed,
  archive: not(archived),
  unarchive: archived,
};

/** The chats of a row that an action changes. */
export function chatsFor(action: ThreadAction, { row, rooms }: RowTarget): SessionRow[] {
  const changes = forWholeRow[action];
  const chats = rooms.length > 1 && changes ? rooms.filter(changes) : [];
  return chats.length ? chats : [row];
}

/** The value that all items share, if they do. */
export const shared = <T>(values: T[]): T | undefined => (new Set(values).size === 1 ? values[0] : undefined);

/** The marks and holds that are in force on every one of the chats. Where their ends differ, they have none. */
function sharedToggles(rows: SessionRow[]): ActionToggles {
  const mutes = rows.flatMap((row) => currentMute(row.session, row.muted) ?? []);
  const holds = rows.flatMap((row) => holdOf(row.session, row.quiet) ?? []).filter(({ remind }) => !remind);
  const reminders = rows.flatMap((row) => reminderOf(row.session, row.remind) ?? []);
  const onAll = (marks: unknown[]) => marks.length === rows.length;
  const sameHold = shared(holds.map(({ until, rule }) => `${until} ${rule?.rule} ${rule?.source}`)) && holds[0];
  const mixedHold = { until: null, at: 0, rule: holds.find(({ rule }) => rule)?.rule };
  return {
    markHereOnly: rows.every(({ mark_carried }) => mark_carried === false),
    markedUnread: rows.every(({ marked_unread }) => marked_unread),
    muted: onAll(mutes) ? { until: shared(mutes.map(({ until }) => until)) ?? null } : null,
    quiet: onAll(holds) ? sameHold || mixedHold : null,
    remind: onAll(reminders) && shared(reminders.map(({ at }) => at)) ? reminders[0] : null,
  };
}

const readers = liveReaders({ sharedToggles }, quietMarks);

/** `sharedToggles` for components, which re-render when one of them changes. */
export const useSharedToggles = (rows: SessionRow[]) => useStore(readers).sharedToggles(rows);
