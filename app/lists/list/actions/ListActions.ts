import { isOtherServerInUse } from '~/core/pairing/pairings';
import { sessionActions } from '~/core/sessions/changes/actions';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { sessionTitle } from '~/core/sessions/rows/knownSessions';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { translate } from '~/i18n/runtime';
import type { useLateFailure } from '~/lib/async/lateFailure';
import { createStore } from '~/lib/store';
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
  /** Asks before agents are stopped in the middle of their work. */
  | { kind: 'stop'; action: ThreadAction; targets: RowTarget[]; working: number }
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
  runOnEach(actionName('mark-read'), chatsFor('mark-read', target), ({ session }) => sessionActions.markRead(session));

/** Whether a row is ticked: any of the chats that it stands for is selected. */
export const isTicked = (ticked: ReadonlySet<string>, rooms: SessionRow[]): boolean =>
  rooms.some(({ session }) => ticked.has(session));

interface BulkChange {
  action: ThreadAction;
  /** What messages call it. */
  name: string;
  chats: SessionRow[];
  /** How many rows they are for the user. */
  count: number;
  runOne: RunAction;
  /** Takes it back. It gets the chats as they were before. */
  undo?: RunAction;
  isUndo?: boolean;
}

/** Why an action failed may come when another list is open, or none. It waits there. */
const toast = createStore<ListToast | undefined>(undefined);

/** What the user is doing with the rows of one list screen: its toast, its selection and its open sheet. */
export class ListActions {
  readonly toast = toast;
  /** The selected chats, whichever rows show; absent while not selecting. */
  readonly selection = createStore<ReadonlySet<string> | undefined>(undefined);
  readonly sheet = createStore<ListSheet | undefined>(undefined);

  readonly reload: () => void;

  /** `beginChange` prepares to tell how something went wherever the user is, once the list has gone. */
  constructor(
    reload: () => void,
    private readonly beginChange: ReturnType<typeof useLateFailure> = () => () => {},
  ) {
    this.reload = reload;
    if (!toast.get()?.failed) toast.set(undefined);
  }

  clearToast = () => this.toast.set(undefined);
  say = (text: string) => this.toast.set({ text });

  /**
   * Call it when an action begins, such as "archive:42". What it returns shows how that went, with a way to take it back.
   * `thing` names the row: who has left no longer sees it.
   */
  begin(action: string, thing: string): (result: ActionResult, undo?: () => void) => void {
    const report = this.beginChange(thing || undefined, action);
    return ({ ok, message }, undo) => {
      const next = message ? { text: message, failed: !ok, undo } : undefined;
      // The success of one action must not hide why another has just failed.
      this.toast.set((shown) => (ok && shown?.failed ? shown : next));
      report(ok ? undefined : new Error(message));
    };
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

  /** Undo archives or takes back those that have changed, and can be tried again. */
  private async archive(session: string, chats: SessionRow[], archived: boolean, isUndo = false): Promise<void> {
    this.clearToast();
    const action = archived ? 'archive' : 'unarchive';
    const end = this.begin(`${action}:${session}`, sessionTitle(session));
    const { ok, message, done } = await runOnEach(actionName(action), chats, ({ session }) =>
      sessionActions.archive(session, archived),
    );
    const left = chats.filter((chat) => !done.includes(chat));
    if (isUndo) end({ ok, message: ok ? '' : message }, () => void this.archive(session, left, archived, true));
    else end({ ok, message }, done.length ? () => void this.archive(session, done, !archived, true) : undefined);
  }

  /** Archives all chats of a row, or takes them back. */
  swipeArchive(target: RowTarget, archived: boolean): Promise<void> {
    const chats = chatsFor(archived ? 'archive' : 'unarchive', target);
    return this.archive(target.row.session, chats, archived);
  }

  async swipeRead(target: RowTarget, { unread, unheard }: { unread: boolean; unheard: boolean }): Promise<void> {
    const { session } = target.row;
    this.clearToast();
    const marksRead = unread || unheard;
    const end = this.begin(`${marksRead ? 'mark-read' : 'mark-unread'}:${session}`, sessionTitle(session));
    if (unheard) await markSessionHeard(session);
    const result = await (marksRead ? markTargetRead(target) : sessionActions.mark(session, { unread: true }));
    end(result);
    if (result.ok) this.reload();
  }

  /** Runs an action on many rows and reports once, with the way to take it back. */
  async runOnMany(action: ThreadAction, targets: RowTarget[], runOne: RunAction, undo?: RunAction): Promise<void> {
    this.stopSelecting();
    this.closeSheet();
    const chats = targets.flatMap((target) => chatsFor(action, target));
    await this.runOnChats({ action, name: actionName(action), chats, count: targets.length, runOne, undo });
  }

  private async runOnChats({ action, name, chats, count, runOne, undo, isUndo }: BulkChange): Promise<void> {
    const words = { action: name, count };
    const end = this.begin(`${action}:${chats.map(({ session }) => session)}`, translate('threads.bulkTitle', words));
    this.say(translate('threads.bulkWorking', words));
    const { ok, message, done } = await runOnEach(name, chats, runOne);
    this.reload();
    const result = { ok, message: ok ? translate('threads.bulkDone', words) : message };
    const left = chats.filter((chat) => !done.includes(chat));
    const again = { action, name, chats: left, count: left.length, runOne, isUndo };
    // An Undo that was refused can be tried again.
    if (isUndo) return end(result, ok ? undefined : () => void this.runOnChats(again));
    const back = { action, name: translate('home.undo'), chats: done, count: ok ? count : done.length, isUndo: true };
    end(result, undo && done.length ? () => void this.runOnChats({ ...back, runOne: undo }) : undefined);
  }

  /** Runs an action that needs no further input. */
  async runMany(action: ThreadAction, targets: RowTarget[]): Promise<void> {
    const { does, undoneBy } = threadActions[action];
    const undo = undoneBy && threadActions[undoneBy].does;
    if (typeof does === 'function') {
      await this.runOnMany(action, targets, does, typeof undo === 'function' ? undo : undefined);
    }
  }
}
