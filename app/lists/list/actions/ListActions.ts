import { isOtherServerInUse } from '~/core/pairing/pairings';
import { sessionActions } from '~/core/sessions/changes/actions';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { sessionTitle } from '~/core/sessions/rows/knownSessions';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { translate } from '~/i18n/runtime';
import { createStore } from '~/lib/store';
import { dotted } from '~/lib/text';
import { chatsFor, type RowTarget, runOnEach } from '~/sessions/menu/rowTarget';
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
  | { kind: 'bubble-blocked' };

interface ListToast {
  text: string;
  failed?: boolean;
  undo?: () => void;
}

/** Such a conversation cannot float as a bubble. */
export const isOnOtherServer = ({ server }: SessionRow) => server !== undefined && isOtherServerInUse(server.base);

/** Marks all unread chats of a row read. */
const markTargetRead = (target: RowTarget): Promise<ActionResult> =>
  runOnEach('mark-read', chatsFor('mark-read', target), ({ session }) => sessionActions.markRead(session));

/** Whether a row is ticked. A person's row keeps its tick when another of their chats becomes the newest. */
export const isTicked = (ticked: ReadonlySet<string>, rooms: SessionRow[]): boolean =>
  rooms.some(({ session }) => ticked.has(session));

/** Why an action failed may come when another list is open, or none. It waits there. */
const toast = createStore<ListToast | undefined>(undefined);

/** What the user is doing with the rows of one list screen: its toast, its selection and its open sheet. */
export class ListActions {
  readonly toast = toast;
  /** The ticked sessions; absent while not selecting. */
  readonly selection = createStore<ReadonlySet<string> | undefined>(undefined);
  readonly sheet = createStore<ListSheet | undefined>(undefined);

  readonly reload: () => void;

  /** `tellLate` tells of a failure wherever the user is, once the list has gone. */
  constructor(
    reload: () => void,
    private readonly tellLate: (failure: Error) => void = () => {},
  ) {
    this.reload = reload;
    if (!toast.get()?.failed) toast.set(undefined);
  }

  /** Call it when an action begins. */
  clearToast = () => this.toast.set(undefined);
  say = (text: string) => this.toast.set({ text });

  /** The success of one action must not hide why another has just failed. */
  private succeed = (toast?: ListToast) => this.toast.set((shown) => (shown?.failed ? shown : toast));

  /** Who has left no longer sees which row it is about. */
  private fail(text: string, { title, undo }: { title?: string; undo?: () => void } = {}): void {
    this.toast.set({ text, failed: true, undo });
    this.tellLate(new Error(dotted(title, text)));
  }

  /** Shows a result's message, if it has one. */
  showResult = ({ ok, message }: ActionResult, title?: string) => {
    if (ok) this.succeed(message ? { text: message } : undefined);
    else this.fail(message, { title });
  };

  /** Shows only a failure: a success is seen in the list itself. */
  toastResult = (result: ActionResult, title?: string) => (result.ok ? this.succeed() : this.showResult(result, title));

  showAndReload = (result: ActionResult, title?: string) => {
    this.showResult(result, title);
    if (result.ok) this.reload();
  };

  playFailed = () => this.toast.set({ text: translate('threads.playUnheardFailed'), failed: true });

  openMenu = (target: MenuTarget) => this.sheet.set({ kind: 'row', name: 'menu', target });
  closeSheet = () => this.sheet.set(undefined);

  /** Ticks rows in addition to those already ticked. */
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
    if (!wasTicked && rooms[0]) ticked.add(rooms[0].session);
    this.selection.set(ticked.size || fromKeyboard ? ticked : undefined);
  }

  private archive(chats: SessionRow[], archived: boolean) {
    this.clearToast();
    const action = archived ? 'archive' : 'unarchive';
    return runOnEach(action, chats, ({ session }) => sessionActions.archive(session, archived));
  }

  /** Archives all chats of a row, or takes them back. Undo does so for those that have changed, and can be tried again. */
  async swipeArchive(target: RowTarget, archived: boolean): Promise<void> {
    const chats = chatsFor(archived ? 'archive' : 'unarchive', target);
    const title = sessionTitle(target.row.session);
    const { ok, message, done } = await this.archive(chats, archived);
    const undo = async (changed: SessionRow[]): Promise<void> => {
      const undone = await this.archive(changed, !archived);
      const left = changed.filter((chat) => !undone.done.includes(chat));
      if (undone.ok) this.succeed();
      else this.fail(undone.message, { title, undo: () => void undo(left) });
    };
    const takeBack = done.length ? () => void undo(done) : undefined;
    if (ok) this.succeed({ text: message, undo: takeBack });
    else this.fail(message, { title, undo: takeBack });
  }

  async swipeRead(target: RowTarget, { unread, unheard }: { unread: boolean; unheard: boolean }): Promise<void> {
    const { session } = target.row;
    this.clearToast();
    if (unheard) await markSessionHeard(session);
    this.showAndReload(
      await (unread || unheard ? markTargetRead(target) : sessionActions.mark(session, { unread: true })),
      sessionTitle(session),
    );
  }

  /** Runs an action on many rows and reports once. Undo runs the opposite on the chats that have changed. */
  async runOnMany(action: ThreadAction, targets: RowTarget[], runOne: RunAction, undoable = true): Promise<void> {
    this.stopSelecting();
    this.closeSheet();
    const chats = targets.flatMap((target) => chatsFor(action, target));
    const words = { action: actionName(action), count: targets.length };
    this.say(translate('threads.bulkWorking', words));
    const { ok, message, done } = await runOnEach(action, chats, runOne);
    this.reload();
    const opposite = undoable && done.length ? threadActions[action].undoneBy : undefined;
    const rows = done.map((row) => ({ row, rooms: [row] }));
    const takeBack = opposite && (() => void this.runMany(opposite, rows, false));
    const left = chats.filter((chat) => !done.includes(chat)).map((row) => ({ row, rooms: [row] }));
    // What was to be undone can be tried again.
    const undoAgain = undoable ? undefined : () => void this.runOnMany(action, left, runOne, false);
    if (ok) this.succeed({ text: translate('threads.bulkDone', words), undo: takeBack });
    else this.fail(message, { undo: undoAgain ?? takeBack });
  }

  /** Runs an action that needs no further input. */
  async runMany(action: ThreadAction, targets: RowTarget[], undoable?: boolean): Promise<void> {
    const { does } = threadActions[action];
    if (typeof does === 'function') await this.runOnMany(action, targets, does, undoable);
  }
}
