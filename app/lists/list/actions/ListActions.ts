import { isOtherServerInUse } from '~/core/pairing/pairings';
import { sessionActions } from '~/core/sessions/actions';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { chatRowTests } from '~/core/sessions/chats/rowTests';
import { type ThreadAction, threadActionLabels } from '~/core/sessions/menu/threadActions';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { translate } from '~/i18n/runtime';
import { createStore } from '~/lib/store';
import { markSessionHeard } from '~/speech/store/heard/heardMarks';
import { BulkRunner } from './BulkRunner';

/** A row that the user acts on. */
export interface RowTarget {
  row: SessionRow;
  /** All the rooms that it stands for: a person's, or only itself. */
  rooms: SessionRow[];
}

export interface MenuTarget extends RowTarget {
  title: string;
}

/** The actions that ask something in a sheet first. */
export const bulkSheetNames = ['tags', 'move', 'speech', 'quiet', 'mute', 'remind'] as const;
export const rowSheetNames = [...bulkSheetNames, 'issue', 'rename', 'handoff', 'share'] as const;
export type BulkSheetName = (typeof bulkSheetNames)[number];
export type RowSheetName = (typeof rowSheetNames)[number];

type ListSheet =
  | { kind: 'row'; name: RowSheetName | 'menu'; target: MenuTarget }
  | { kind: 'bulk'; name: BulkSheetName | 'menu'; targets: RowTarget[] }
  | { kind: 'bubble-blocked' };

interface ListToast {
  text: string;
  failed?: boolean;
  undo?: () => void;
}

type RunOne = (target: RowTarget) => Promise<ActionResult>;

/** Such a conversation cannot float as a bubble. */
export const isOnOtherServer = ({ server }: SessionRow) => server !== undefined && isOtherServerInUse(server.base);

/** Marks a row read, and with it every unread room of its person. */
export async function markTargetRead({ row, rooms }: RowTarget): Promise<ActionResult> {
  const { needsYou } = chatRowTests({});
  const others = rooms.filter((room) => room.session !== row.session && needsYou(room));
  const results = await Promise.all([row, ...others].map(({ session }) => sessionActions.markRead(session)));
  return results.find(({ ok }) => !ok) ?? { ok: true, message: '' };
}

/** Why an action failed may come when another list is open, or none. It waits there. */
const toast = createStore<ListToast | undefined>(undefined);

/** What the user is doing with the rows of one list screen: its toast, its selection and its open sheet. */
export class ListActions {
  readonly toast = toast;
  /** The ticked sessions; absent while not selecting. */
  readonly selection = createStore<ReadonlySet<string> | undefined>(undefined);
  readonly sheet = createStore<ListSheet | undefined>(undefined);

  readonly reload: () => void;

  constructor(reload: () => void) {
    this.reload = reload;
    if (!toast.get()?.failed) toast.set(undefined);
  }

  /** Call it when an action begins. */
  clearToast = () => this.toast.set(undefined);
  say = (text: string) => this.toast.set({ text });

  /** The success of one action must not hide why another has just failed. */
  private succeed = (toast?: ListToast) => this.toast.set((shown) => (shown?.failed ? shown : toast));

  /** Shows a result's message, if it has one. */
  showResult = ({ ok, message }: ActionResult) => {
    const toast = message ? { text: message, failed: !ok } : undefined;
    if (ok) this.succeed(toast);
    else this.toast.set(toast);
  };

  /** Shows only a failure: a success is seen in the list itself. */
  toastResult = (result: ActionResult) => (result.ok ? this.succeed() : this.showResult(result));

  showAndReload = (result: ActionResult) => {
    this.showResult(result);
    if (result.ok) this.reload();
  };

  playFailed = () => this.showResult({ ok: false, message: translate('threads.playUnheardFailed') });

  openMenu = (target: MenuTarget) => this.sheet.set({ kind: 'row', name: 'menu', target });
  closeSheet = () => this.sheet.set(undefined);

  /** Ticks rows in addition to those already ticked. */
  select = (sessions: string[]) => this.selection.set((ticked) => new Set([...(ticked ?? []), ...sessions]));
  stopSelecting = () => this.selection.set(undefined);

  toggle(session: string): void {
    const ticked = new Set(this.selection.get());
    if (!ticked.delete(session)) ticked.add(session);
    this.selection.set(ticked.size ? ticked : undefined);
  }

  async swipeArchive(session: string, archived: boolean): Promise<void> {
    this.clearToast();
    const result = await sessionActions.archive(session, archived);
    if (!result.ok) return this.showResult(result);
    const undo = () => {
      this.clearToast();
      void sessionActions.archive(session, !archived).then(this.toastResult);
    };
    this.succeed({ text: result.message, undo });
  }

  async swipeRead(target: RowTarget, { unread, unheard }: { unread: boolean; unheard: boolean }): Promise<void> {
    const { session, server } = target.row;
    this.clearToast();
    if (unheard) await markSessionHeard(session, undefined, server?.base);
    this.showAndReload(
      await (unread || unheard ? markTargetRead(target) : sessionActions.mark(session, { unread: true })),
    );
  }

  /** Runs an action on many rows and reports once. `undo` is offered when all of them succeeded. */
  async runOnMany(id: ThreadAction, targets: RowTarget[], runOne: RunOne, undo?: () => void): Promise<void> {
    this.stopSelecting();
    this.closeSheet();
    const action = translate(threadActionLabels[id]);
    const count = targets.length;
    this.say(translate('threads.bulkWorking', { action, count }));
    const { done, failure } = await BulkRunner(targets, runOne);
    this.reload();
    if (!failure) return this.succeed({ text: translate('threads.bulkDone', { action, count }), undo });
    const text = translate('threads.bulkPartial', { action, done: done.length, count, why: failure.message });
    this.toast.set({ text, failed: true });
  }

  archiveMany(targets: RowTarget[], archived: boolean, undoable = true): Promise<void> {
    return this.runOnMany(
      archived ? 'archive' : 'unarchive',
      targets,
      ({ row }) => sessionActions.archive(row.session, archived),
      undoable ? () => void this.archiveMany(targets, !archived, false) : undefined,
    );
  }
}
