/*
 * Builds the commands that change a chosen set of rows together. Most pass through the local run
 * helper, which gives actions.runOnMany the action's name, the rows and a call to make for one
 * row; archiving goes to actions.archiveMany instead. Commands without input are kept by action id
 * in immediate, while the others take the user's choice as arguments.
 */
import type { QuietChoice } from '~/core/api/conversations/sessionMarks';
import { sessionActions } from '~/core/sessions/actions';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { holdStartTime } from '~/core/sessions/holds/holdOrder';
import { effectiveProject } from '~/core/sessions/overrides';
import type { SessionRow } from '~/core/sessions/sessionRow';
import type { RowTarget } from '~/sessions/actions/rowTarget';
import type { ThreadAction } from '~/sessions/menu/threadActions';
import { bulkTagsFor } from '~/sessions/naming/tags';
import type { ListActions } from './ListActions';

const { mark, markRead, exit, exitAndArchive, seal, quiet, mute, remind, speech, move, tags } = sessionActions;

/** The changes that can be made to several rows at once. */
export function bulkCommands(actions: ListActions, targets: RowTarget[]) {
  // The rows default to all targets, and move passes a shorter list. The callback gets the whole
  // row because some changes, such as quiet and tags, need more than its session.
  const run = (action: ThreadAction, runOne: (row: SessionRow) => Promise<ActionResult>, on = targets) =>
    actions.runOnMany(action, on, runOne);

  /** The actions that need no further input, by id. */
  const immediate: Partial<Record<ThreadAction, () => Promise<void>>> = {
    'mark-read': () => run('mark-read', ({ session }) => markRead(session)),
    'mark-unread': () => run('mark-unread', ({ session }) => mark(session, { unread: true })),
    top: () => run('top', ({ session }) => mark(session, { top: true })),
    untop: () => run('untop', ({ session }) => mark(session, { top: false })),
    exit: () => run('exit', ({ session }) => exit(session)),
    'exit-archive': () => run('exit-archive', ({ session }) => exitAndArchive(session)),
    seal: () => run('seal', ({ session }) => seal(session, true)),
    unseal: () => run('unseal', ({ session }) => seal(session, false)),
    archive: () => actions.archiveMany(targets, true),
    unarchive: () => actions.archiveMany(targets, false),
  };

  return {
    immediate,
    quiet: (choice: QuietChoice) => run('quiet', (row) => quiet(row.session, choice, holdStartTime(row))),
    mute: (until: number | null | false) => run('mute', ({ session }) => mute(session, until)),
    // False becomes null and is sent without a start time. A number is sent with the holdStartTime
    // of the same row, so the start is worked out row by row while the time asked for is shared.
    remind: (at: number | false) =>
      run('remind', (row) => (at === false ? remind(row.session, null) : remind(row.session, at, holdStartTime(row)))),
    speech: (level: string) => run('speech', ({ session }) => speech(session, level)),
    move(project: string) {
      // Rows that already belong to the project are left out, judged by effectiveProject and not
      // by row.project alone. With rows in a, b and b, moving to b runs on the first row only.
      const elsewhere = targets.filter(({ row }) => effectiveProject(row.session, row.project) !== project);
      return run('move', ({ session }) => move(session, project), elsewhere);
    },
    tags: (add: string[], remove: string[]) =>
      run('tags', async (row) => {
        // The same add and remove lists can give a different result for each row. When bulkTagsFor
        // returns nothing for a row, it counts as a success with an empty message and tags is not
        // called.
        const changed = bulkTagsFor(row, add, remove);
        return changed ? tags(row.session, changed) : { ok: true, message: '' };
      }),
  };
}
