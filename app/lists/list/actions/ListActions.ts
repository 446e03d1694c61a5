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

/** What an action changes, for one row of the list or for several. */
interface Change {
  /** What messages call it. */
  name: string;
  chats: SessionRow[];
  /** The one row that it is about. */
  row?: [id: string, title: string];
  /** How many rows it is about, if it was asked for several. */
  count?: number;
  isUndo?: boolean;
}

function runOf(action: ThreadAction): RunAction | undefined {
  const { does } = threadActions[action];
  return typeof does === 'function' ? does : undefined;
}

/** Why an action failed may come when another list is open, or none. It waits there. */
const toast = createStore<ListToast | undefined>(undefined);

/** What the user is doing with the rows of one list screen: its toast, its selection and its open sheet. */
export class ListActions {
  readonly toast = toast;
  /** The selected chats, whichever rows show; absent while not selecting. */
  readonly selection = createStore<ReadonlySet<string> | undefined>(undefined);
  readonly sheet = createStore<ListSheet | undefined>(undefined);

  /** How many actions have begun. */
  private begun = 0;

  readonly reload: () => void;

  /** `beginChange` prepares to tell how something went wherever the user is, once the list has gone. */
  constructor(
    reload: () => void,
    private readonly beginChange: ReturnType<typeof useLateFailure> = () => () => {},
  ) {
    this.reload = reload;
    const last = toast.get();
    if (!last?.failed && !last?.undo) toast.set(undefined);
  }

  clearToast = () => this.toast.set(undefined);
  say = (text: string) => this.toast.set({ text });

  /**
   * Call it when an action begins, such as "archive:42". What it returns shows how that went, with a way to take it back.
   * `thing` names the row: who has left no longer sees it.
   */
  begin(action: string, thing: string): (result: ActionResult, undo?: () => void) => void {
    const report = this.beginChange(thing || undefined, action);
    // Its Undo or Retry has been pressed, or the user has gone on.
    this.clearToast();
    this.begun += 1;
    const turn = this.begun;
    return ({ ok, message }, undo) => {
      const next = message ? { text: message, failed: !ok, undo } : undefined;
      // The success of one action must not hide why another has just failed, nor take the place of a later one's Undo.
      this.toast.set((shown) => (shown && ok && (shown.failed || turn !== this.begun) ? shown : next));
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

  /** Runs an action that can be taken back on all chats of a row, which may then go out of sight. */
  runOnRow(action: ThreadAction, target: RowTarget): Promise<void> {
    const { session } = target.row;
    const chats = chatsFor(action, target);
    return this.run(action, { name: actionName(action), chats, row: [session, sessionTitle(session)] });
  }

  async swipeRead(target: RowTarget, { unread, unheard }: { unread: boolean; unheard: boolean }): Promise<void> {
    const { session } = target.row;
    const marksRead = unread || unheard;
    const end = this.begin(`${marksRead ? 'mark-read' : 'mark-unread'}:${session}`, sessionTitle(session));
    if (unheard) await markSessionHeard(session);
    const result = await (marksRead ? markTargetRead(target) : sessionActions.mark(session, { unread: true }));
    end(result);
    if (result.ok) this.reload();
  }

  /** Runs an action on many rows and reports once, with the way to take it back. */
  async runOnMany(action: ThreadAction, targets: RowTarget[], does?: RunAction, undo?: RunAction): Promise<void> {
    this.stopSelecting();
    this.closeSheet();
    const chats = targets.flatMap((target) => chatsFor(action, target));
    await this.run(action, { name: actionName(action), chats, count: targets.length }, does, undo);
  }

  /** Undo takes back those that have changed. One that was refused can be tried again for the rest. */
  private async run(
    action: ThreadAction,
    change: Change,
    does = runOf(action),
    undo = threadActions[action].undo,
  ): Promise<void> {
    if (!does) return;
    const { name, chats, count, row, isUndo } = change;
    const words = { action: name, count };
    const [id, title] = row ?? [String(chats.map(({ session }) => session)), translate('threads.bulkTitle', words)];
    const end = this.begin(`${action}:${id}`, title);
    if (!row) this.say(translate('threads.bulkWorking', words));
    const { ok, message, done } = await runOnEach(name, chats, does);
    if (!row) this.reload();
    const said = row ? (isUndo ? '' : message) : translate('threads.bulkDone', words);
    const rest = chats.filter((chat) => !done.includes(chat));
    const again = { ...change, chats: rest, count: rest.length };
    const back = {
      ...change,
      name: translate('home.undo'),
      chats: done,
      count: ok ? count : done.length,
      isUndo: true,
    };
    let next: (() => void) | undefined;
    if (isUndo && !ok) next = () => void this.run(action, again, does);
    if (!isUndo && undo && done.length) next = () => void this.run(action, back, undo);
    end({ ok, message: ok ? said : message }, next);
  }
}
