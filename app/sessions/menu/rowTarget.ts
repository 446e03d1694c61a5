import { errorText } from '~/core/model/apiError';
import { isBridgedSession } from '~/core/model/ids';
import type { SessionRow } from '~/core/model/sessionRow';
import { isOnPhoneOnly } from '~/core/phone/sync/phoneOnly';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { currentMute, holdOf, quietMarks, reminderOf } from '~/core/sessions/holds/holds';
import { isUnread } from '~/core/sessions/rows/rowTests';
import { translate } from '~/i18n/runtime';
import { settleFew } from '~/lib/async/oneAtATime';
import { liveReaders, useStore } from '~/lib/store';
import {
  type ActionToggles,
  actionName,
  isArchived,
  type RowFacts,
  type RunAction,
  type ThreadAction,
  threadActions,
} from './threadActions';

/** A row that the user acts on. */
export interface RowTarget {
  row: SessionRow;
  /** All the chats that it stands for: a person's, or only itself. */
  rooms: SessionRow[];
}

/** What a row tells of the actions that it offers. */
export const rowFacts = ({ row, rooms }: RowTarget): RowFacts => ({
  live: row.live === true,
  archived: isArchived(row),
  sealed: rooms.every(({ sealed }) => sealed),
  top: rooms.some(({ top }) => Boolean(top)),
  unread: rooms.some(isUnread),
  movePending: Boolean(row.move_pending),
  quick: row.harness === 'quick',
  local: isBridgedSession(row.session),
  onPhoneOnly: isOnPhoneOnly(row.session),
});

/** The chats of a row that an action changes. */
export function chatsFor(action: ThreadAction, { row, rooms }: RowTarget): SessionRow[] {
  const { changes } = threadActions[action];
  const chats = rooms.length > 1 && changes ? rooms.filter(changes) : [];
  return chats.length ? chats : [row];
}

/** The value that all items share, if they do. */
export const shared = <T>(values: T[]): T | undefined => (new Set(values).size === 1 ? values[0] : undefined);

/** The marks and holds that are in force on every one of the chats. Where their ends differ, they have none. */
function sharedToggles(rows: SessionRow[]): ActionToggles {
  const mutes = rows.flatMap((row) => currentMute(row.muted, row.session) ?? []);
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

/** Why typed words were refused stands beside them: the sheet that held them has closed. */
export async function naming(typed: string, job: Promise<ActionResult>): Promise<ActionResult> {
  const result = await job;
  if (result.ok || !typed) return result;
  return { ...result, message: translate('common.labelled', { label: typed, value: result.message }) };
}

/** The outcome for all items together. */
export interface BulkResult<T> extends ActionResult {
  /** Those for which it worked. */
  done: T[];
}

/**
 * Runs an action on every item, a few at a time, and never stops at a failure. `name` is what messages call it, and
 * `countOf` how many they count some of the items as. Without `countOf`, the failure of a single item gives its reason
 * alone.
 */
export async function runOnEach<T>(
  name: string,
  items: T[],
  runOne: (item: T) => Promise<ActionResult>,
  countOf?: (some: T[]) => number,
): Promise<BulkResult<T>> {
  const outcomes = await settleFew(items, runOne);
  const results = outcomes.map((outcome) =>
    outcome.status === 'fulfilled' ? outcome.value : { ok: false, message: errorText(outcome.reason) },
  );
  const done = items.filter((_, at) => results[at]?.ok);
  const failure = results.find(({ ok }) => !ok);
  if (!failure || (items.length === 1 && !countOf)) return { ok: true, message: '', ...(failure ?? results[0]), done };
  const sizeOf = countOf ?? ((some: T[]) => some.length);
  const count = sizeOf(items);
  const counts = { action: name, done: count - sizeOf(items.filter((item) => !done.includes(item))), count };
  return { ok: false, message: translate('threads.bulkPartial', { ...counts, why: failure.message }), done };
}

/** How an action went, with the way to take it back. */
export interface ActionOutcome extends ActionResult {
  undo?: () => void;
}

/** An action, or its Undo, on some chats. */
export interface ActionRun {
  action: ThreadAction;
  chats: SessionRow[];
  does: RunAction;
  /** Takes it back. It gets the chats as they were before. */
  undo?: RunAction;
  isUndo?: boolean;
  /** How many rows some of the chats are. */
  rowsOf?: (chats: SessionRow[]) => number;
}

/**
 * Runs an action. `begin` is called when it begins, and again for its Undo; what it returns shows how that went. Undo takes
 * back what has changed. Where it is refused, it can be tried again for the rest.
 */
export async function runWithUndo(run: ActionRun, begin: (run: ActionRun) => (outcome: ActionOutcome) => void) {
  const { action, chats, does, undo, isUndo, rowsOf } = run;
  const name = actionName(action, isUndo);
  const end = begin(run);
  const { ok, done, ...result } = await runOnEach(name, chats, does, rowsOf);
  let next: ActionRun | undefined;
  if (isUndo && !ok) next = { ...run, chats: chats.filter((chat) => !done.includes(chat)) };
  if (undo && done.length) next = { action, chats: done, does: undo, isUndo: true, rowsOf };
  // Undo needs a line to stand in, also where the change itself says nothing.
  const message = result.message || (next ? translate('threads.bulkDone', { action: name, count: done.length }) : '');
  end({ ...result, ok, message, undo: next && (() => void runWithUndo(next, begin)) });
}
