import type { SessionRow } from '~/core/model/sessionRow';
import { isOtherServerInUse } from '~/core/servers/pairings';
import { sessionActions } from '~/core/sessions/changes/actions';
import { sessionTitle } from '~/core/sessions/rows/knownSessions';
import { translate } from '~/i18n/runtime';
import type { useLateFailure } from '~/lib/async/lateFailure';
import { createStore } from '~/lib/store';
import { actionToast, beginToast } from '~/sessions/menu/actionToast';
import { type ActionOutcome, chatsFor, type RowTarget, runWithUndo } from '~/sessions/menu/rowTarget';
import {
  actionName,
  type BulkSheetAction,
  type RunAction,
  type SheetAction,
  type ThreadAction,
  threadActions,
} from '~/sessions/menu/threadActions';
import { markSessionHeard } from '~/speech/store/heardMarks';

export interface MenuTarget extends RowTarget {
  title: string;
}

/** The menu, or the sheet that one of its actions opens. */
type ListSheet =
  | { kind: 'row'; name: SheetAction | 'menu'; target: MenuTarget }
  | { kind: 'bulk'; name: BulkSheetAction | 'menu'; targets: RowTarget[] }
  /** Asks before agents are stopped in the middle of their work. */
  | { kind: 'stop'; action: ThreadAction; targets: RowTarget[]; working: number }
  | { kind: 'bubble-blocked' };

/** Such a conversation cannot float as a bubble. */
export const isOnOtherServer = ({ server }: SessionRow) => server !== undefined && isOtherServerInUse(server.base);

/** Whether a row is ticked: any of the chats that it stands for is selected. */
export const isTicked = (ticked: ReadonlySet<string>, rooms: SessionRow[]): boolean =>
  rooms.some(({ session }) => ticked.has(session));

function runOf(action: ThreadAction): RunAction | undefined {
  const { does } = threadActions[action];
  return typeof does === 'function' ? does : undefined;
}

/** What the user is doing with the rows of one list screen: its toast, its selection and its open sheet. */
export class ListActions {
  readonly toast = actionToast;
  /** The selected chats, whichever rows show; absent while not selecting. */
  readonly selection = createStore<ReadonlySet<string> | undefined>(undefined);
  readonly sheet = createStore<ListSheet | undefined>(undefined);

  /** `beginChange` prepares to tell how something went wherever the user is, once the list has gone. */
  constructor(
    readonly reload: () => void,
    private readonly beginChange: ReturnType<typeof useLateFailure> = () => ({ worked() {}, failed() {} }),
  ) {
    const last = actionToast.get();
    if (!last?.failed && !last?.undo) actionToast.set(undefined);
  }

  clearToast = () => this.toast.set(undefined);
  say = (text: string) => this.toast.set({ text });

  /**
   * Call it when an action begins, such as "archive:42". What it returns shows how that went, with a way to take it back.
   * `thing` names the row: who has left no longer sees it. What is said of several names them itself.
   */
  begin(action: string, thing: string, isOne = true): ReturnType<typeof beginToast> {
    // Its Undo or Retry has been pressed, or the user has gone on.
    this.clearToast();
    return beginToast(this.beginChange(thing || undefined, action), isOne ? thing : '');
  }

  playFailed = () => this.toast.set({ text: translate('threads.playUnheardFailed'), failed: true });

  openMenu = (target: MenuTarget) => this.sheet.set({ kind: 'row', name: 'menu', target });
  closeSheet = () => this.sheet.set(undefined);

  /** Selects chats in addition to those already selected. */
  select = (sessions: string[]) => this.selection.set((ticked) => new Set([...(ticked ?? []), ...sessions]));
  stopSelecting = () => this.selection.set(undefined);

  /**
   * Ticks a row, or takes away its tick. A finger that takes away the last one ends the selection; from the keyboard, the
   * next press must tick again.
   */
  toggle(rooms: SessionRow[], fromKeyboard = false): void {
    const ticked = new Set(this.selection.get());
    const wasTicked = isTicked(ticked, rooms);
    for (const { session } of rooms) ticked.delete(session);
    if (!wasTicked) for (const { session } of rooms) ticked.add(session);
    this.selection.set(ticked.size || fromKeyboard ? ticked : undefined);
  }

  /**
   * Call it when an action on one row begins. What the lists show by themselves isn't told, unless it can be taken back:
   * the row may go out of sight, and with it the way to do so.
   */
  beginOnRow(action: ThreadAction, session: string, title: string): (outcome: ActionOutcome) => void {
    const end = this.begin(`${action}:${session}`, title);
    const { shownByLists, reloads } = threadActions[action];
    return ({ undo, ...result }) => {
      const isSeen = result.ok && !undo && (shownByLists || result.showsInLists);
      end(isSeen ? { ok: true, message: '' } : result, undo);
      if (result.ok && (reloads || result.movePending)) this.reload();
    };
  }

  /** Runs an action on all chats of a row. */
  async runOnRow(action: ThreadAction, target: RowTarget, does = runOf(action)): Promise<void> {
    if (!does) return;
    const { session } = target.row;
    const run = { action, chats: chatsFor(action, target), does, undo: threadActions[action].undo };
    await runWithUndo(run, () => this.beginOnRow(action, session, sessionTitle(session)));
  }

  async swipeRead(target: RowTarget, { unread, unheard }: { unread: boolean; unheard: boolean }): Promise<void> {
    if (!unread && !unheard) return this.runOnRow('mark-unread', target);
    const heard = unheard && markSessionHeard(target.row.session);
    return this.runOnRow('mark-read', target, async ({ session }) => {
      // It can be taken back only if it comes first.
      await heard;
      return sessionActions.markRead(session);
    });
  }

  /** Runs an action on many rows and reports once, with the way to take it back. */
  async runOnMany(
    action: ThreadAction,
    targets: RowTarget[],
    does = runOf(action),
    undo = threadActions[action].undo,
  ): Promise<void> {
    this.stopSelecting();
    this.closeSheet();
    if (!does) return;
    const rows = targets.map((target) => chatsFor(action, target));
    // A person's chats count as one.
    const rowsOf = (some: SessionRow[]) => rows.filter((chats) => chats.some((chat) => some.includes(chat))).length;
    await runWithUndo({ action, chats: rows.flat(), does, undo, rowsOf }, ({ chats, isUndo }) => {
      const words = { action: actionName(action, isUndo), count: rowsOf(chats) };
      const id = String(chats.map(({ session }) => session));
      const end = this.begin(`${action}:${id}`, translate('threads.bulkTitle', words), false);
      this.say(translate('threads.bulkWorking', words));
      return ({ ok, message, undo: next }) => {
        this.reload();
        end({ ok, message: ok ? translate('threads.bulkDone', words) : message }, next);
      };
    });
  }
}
