import { markThreadUnheard } from '~/core/api/speech/heard';
import type { Mute, Reminder, SessionRow } from '~/core/model/sessionRow';
import { inServerTime, serverTime } from '~/core/net/routing/serverClock';
import { serverOf } from '~/core/net/routing/threadServers';
import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { sessionActions } from '~/core/sessions/changes/actions';
import { type ActionResult, attempt } from '~/core/sessions/changes/attempt';
import { backMarkLabel, muteLabel, quietLabel } from '~/core/sessions/holds/holdLabels';
import { type Hold, isDue } from '~/core/sessions/holds/holdRules';
import { currentMute } from '~/core/sessions/holds/holds';
import { projectLabel } from '~/core/sessions/projects';
import { chatRowTests, isUnread } from '~/core/sessions/rows/rowTests';
import { type TextKey, type Translate, translate } from '~/i18n/runtime';
import { noteAskedFor } from '~/speech/store/playUnheard';

/** What a thread itself says of the actions that it offers. `rowFacts` reads it from its row. */
export interface RowFacts {
  live: boolean;
  archived: boolean;
  sealed: boolean;
  /** Undefined while unknown; so is `unread`. */
  top: boolean | undefined;
  unread: boolean | undefined;
  movePending: boolean;
  /** A chat that no agent has taken on yet. */
  quick: boolean;
  /** The phone itself holds the chat. */
  local: boolean;
  /** No server keeps its settings. */
  onPhoneOnly: boolean;
}

/** What decides which actions a thread offers: the thread itself, its server, and the screen that shows its menu. */
export interface ThreadFacts extends RowFacts {
  canMute: boolean;
  canRename: boolean;
  heardAction: 'mark-heard' | 'mark-unheard' | undefined;
  /** It can float as a bubble. */
  bubble: boolean;
  /** The menu is that of a list, where several threads can be selected. */
  inList: boolean;
  /** The menu is that of an agent's own page. */
  onAgentPage: boolean;
}

/** The states in force on a thread, or on all of the selected ones. */
export interface ActionToggles {
  /** An unread mark does not reach the chat's network. */
  markHereOnly?: boolean;
  markedUnread?: boolean;
  muted?: Mute | null;
  quiet?: Hold | null;
  remind?: Reminder | null;
  /** With these a tap ends the state at once, without its sheet. */
  muteOff?: () => void;
  quietOff?: () => void;
  /** Given when the action applies to only some of the selected threads. */
  count?: number;
}

/** Runs on one chat. */
export type RunAction = (chat: SessionRow) => Promise<ActionResult>;

interface ThreadActionInfo {
  label: TextKey;
  /** The label where the change doesn't reach the chat's network. */
  labelHere?: TextKey;
  /** What messages call it. By default that is the label, without the “…” for a sheet. */
  name?: TextKey;
  group: 'notify' | 'organise' | 'chat';
  /** Whether a thread offers it. */
  offered: (facts: ThreadFacts) => unknown;
  /** A sealed thread offers it, too. */
  forSealed?: true;
  /** It works without a server. */
  onPhone?: true;
  /** What it does: asks something in a sheet, runs on a chat, or is left to the screen. */
  does: 'sheet' | 'screen' | RunAction;
  /** What shows while it runs. */
  progress?: TextKey;
  /** It goes to every chat of a row that passes this. Without it, it is about one, the newest. */
  changes?: (chat: SessionRow) => boolean;
  /** It also works for several selected threads. */
  forSeveral?: true;
  /** Takes it back. It gets the chat as it was before. With it, the action offers Undo wherever it is run. */
  undo?: RunAction;
  /** What messages call its Undo, if that is an action of its own. */
  undoName?: TextKey;
  /** The state that it has put in force, for its key. A tap on that runs `end`, if there is one. */
  state?: (toggles: ActionToggles, t: Translate) => { label: string; end?: () => void } | false | null | undefined;
  /** Its place among the actions that only change how a thread shows in the lists. */
  inView?: number;
  /** What a chat's network must support to be told of it. */
  network?: keyof NetworkCaps['caps'];
  /** It ends the run of an agent that may be at work. */
  stopsAgents?: true;
  /** The lists show by themselves that it has worked. */
  shownByLists?: true;
  /** The server may have changed more than its answer tells. */
  reloads?: true;
  /** It puts the thread away, so its page closes. */
  closesPage?: true;
  /** The thread's stream, which the server refuses while it is sealed, must be opened anew. */
  restartsStream?: true;
  /** Its sheet needs the thread's row. The page says this while that is still loading. */
  withoutRow?: TextKey;
  testId?: string;
}

const { mark, markRead, mute, archive, exit, exitAndArchive, seal, cancelMove } = sessionActions;
const isOpen = ({ sealed }: SessionRow) => !sealed;
/** A thread that a reminder has brought back is none of the archived ones. */
export const { isArchived } = chatRowTests({});
const runs = ({ live, quick, local }: ThreadFacts) => live && !quick && !local;

/** Everything that can be done with a thread, in the order of its menu. A row's menu and that of a selection have it, too. */
const infos = {
  quiet: {
    label: 'thread.actionQuiet',
    name: 'thread.quietMark',
    group: 'notify',
    offered: () => true,
    does: 'sheet',
    changes: isOpen,
    forSeveral: true,
    // A shift rule is not given up by one tap: that opens the sheet.
    state: ({ quiet, quietOff }, t) => quiet && { label: quietLabel(t, quiet), end: quiet.rule ? undefined : quietOff },
    inView: 5,
  },
  mute: {
    label: 'thread.actionMute',
    group: 'notify',
    offered: ({ canMute }) => canMute,
    does: 'sheet',
    changes: isOpen,
    forSeveral: true,
    undo({ session, muted }) {
      const before = currentMute(muted, session);
      return mute(session, before ? before.until : false);
    },
    state: ({ muted, muteOff }, t) => muted && { label: muteLabel(t, muted), end: muteOff },
    inView: 6,
    network: 'mute',
    reloads: true,
  },
  speech: {
    label: 'thread.actionSpeech',
    group: 'notify',
    offered: () => true,
    does: 'sheet',
    changes: isOpen,
    forSeveral: true,
  },
  'mark-heard': {
    label: 'thread.actionMarkHeard',
    group: 'notify',
    offered: ({ heardAction }) => heardAction === 'mark-heard',
    does: 'screen',
  },
  'mark-unheard': {
    label: 'thread.actionMarkUnheard',
    group: 'notify',
    offered: ({ heardAction }) => heardAction === 'mark-unheard',
    does: ({ session }) =>
      attempt({
        session,
        send() {
          noteAskedFor(session);
          return markThreadUnheard(session, serverOf(session));
        },
        say: () => translate('thread.markedUnheard'),
        failed: 'thread.notChanged',
      }),
  },
  top: {
    label: 'thread.actionTop',
    group: 'organise',
    offered: ({ top }) => top === false,
    does: ({ session }) => mark(session, { top: true }),
    changes: ({ top }) => !top,
    forSeveral: true,
    inView: 1,
    network: 'pin',
    reloads: true,
  },
  untop: {
    label: 'thread.actionUntop',
    group: 'organise',
    offered: ({ top }) => top,
    does: ({ session }) => mark(session, { top: false }),
    changes: ({ top }) => Boolean(top),
    forSeveral: true,
    state: (_, t) => ({ label: t('thread.menuPinned') }),
    inView: 2,
    network: 'pin',
    reloads: true,
  },
  'mark-unread': {
    label: 'thread.actionMarkUnread',
    labelHere: 'thread.actionMarkUnreadHere',
    group: 'organise',
    offered: ({ unread }) => unread === false,
    does: ({ session }) => mark(session, { unread: true }),
    forSeveral: true,
    inView: 3,
    network: 'mark_unread',
    reloads: true,
  },
  'mark-read': {
    label: 'thread.read.markRead',
    group: 'organise',
    offered: ({ unread }) => unread,
    does: ({ session }) => markRead(session),
    changes: isUnread,
    forSeveral: true,
    state: ({ markedUnread }, t) => markedUnread && { label: t('thread.menuMarkedUnread') },
    inView: 4,
    network: 'mark_unread',
    reloads: true,
    onPhone: true,
    testId: 'mark-read',
  },
  archive: {
    label: 'thread.actionArchive',
    group: 'organise',
    offered: ({ live, archived, quick }) => !archived && (quick || !live),
    does: ({ session }) => archive(session, true),
    changes: (chat) => !isArchived(chat),
    forSeveral: true,
    undo: ({ session, remind }) =>
      archive(session, false, remind && isDue(remind, inServerTime(session)) ? remind : undefined),
    undoName: 'thread.actionUnarchive',
    network: 'archive',
    shownByLists: true,
    closesPage: true,
  },
  unarchive: {
    label: 'thread.actionUnarchive',
    group: 'organise',
    offered: ({ archived }) => archived,
    does: ({ session }) => archive(session, false),
    // Those that a reminder has brought back would return to the archive.
    changes: ({ archived }) => archived === true,
    forSeveral: true,
    undo: ({ session }) => archive(session, true),
    undoName: 'thread.actionArchive',
    network: 'archive',
    shownByLists: true,
  },
  'exit-archive': {
    label: 'thread.actionExitArchive',
    group: 'organise',
    offered: (facts) => runs(facts) && !facts.archived,
    does: ({ session }) => exitAndArchive(session),
    forSeveral: true,
    stopsAgents: true,
    shownByLists: true,
    closesPage: true,
  },
  exit: {
    label: 'thread.actionExit',
    group: 'organise',
    offered: (facts) => runs(facts) && facts.archived,
    does: ({ session }) => exit(session),
    forSeveral: true,
    stopsAgents: true,
    shownByLists: true,
    closesPage: true,
  },
  tags: {
    label: 'thread.actionTags',
    group: 'organise',
    offered: () => true,
    changes: () => true,
    does: 'sheet',
    forSeveral: true,
    shownByLists: true,
    reloads: true,
    withoutRow: 'thread.tagsNotLoaded',
  },
  seal: {
    label: 'thread.actionSeal',
    group: 'organise',
    offered: () => true,
    does: ({ session }) => seal(session, true),
    progress: 'threads.sealing',
    changes: isOpen,
    forSeveral: true,
    inView: 8,
    shownByLists: true,
    closesPage: true,
    restartsStream: true,
  },
  unseal: {
    label: 'thread.actionUnseal',
    group: 'organise',
    offered: ({ sealed }) => sealed,
    forSealed: true,
    does: ({ session }) => seal(session, false),
    progress: 'threads.unsealing',
    changes: ({ sealed }) => sealed === true,
    forSeveral: true,
    shownByLists: true,
    reloads: true,
    restartsStream: true,
  },
  remind: {
    label: 'thread.actionRemind',
    group: 'organise',
    offered: () => true,
    does: 'sheet',
    changes: isOpen,
    forSeveral: true,
    state: ({ remind }, t) => remind && remind.at * 1_000 > serverTime() && { label: backMarkLabel(t, remind) },
    inView: 7,
  },
  rename: {
    label: 'thread.actionRename',
    group: 'organise',
    offered: ({ canRename }) => canRename,
    does: 'sheet',
    progress: 'thread.renaming',
    reloads: true,
  },
  move: {
    label: 'thread.actionMove',
    group: 'organise',
    offered: ({ quick, local }) => !quick && !local,
    does: 'sheet',
    forSeveral: true,
  },
  'cancel-move': {
    label: 'thread.moveCancel',
    group: 'organise',
    offered: ({ movePending, quick, local }) => movePending && !quick && !local,
    does: ({ session, move_pending: move }) => cancelMove(session, projectLabel(move?.project || move?.cwd || '')),
    reloads: true,
  },
  link: {
    label: 'thread.actionLink',
    group: 'chat',
    offered: ({ onAgentPage }) => onAgentPage,
    does: 'sheet',
  },
  share: {
    label: 'thread.actionShare',
    group: 'chat',
    offered: ({ onAgentPage }) => !onAgentPage,
    onPhone: true,
    does: 'sheet',
  },
  bubble: {
    label: 'thread.actionBubble',
    group: 'chat',
    offered: ({ bubble }) => bubble,
    onPhone: true,
    does: 'screen',
  },
  handoff: {
    label: 'thread.actionHandoff',
    group: 'chat',
    offered: ({ quick }) => quick,
    does: 'sheet',
    progress: 'thread.handingOff',
  },
  issue: {
    label: 'thread.actionIssue',
    group: 'chat',
    offered: () => true,
    does: 'sheet',
  },
  select: {
    label: 'thread.actionSelect',
    group: 'chat',
    offered: ({ inList }) => inList,
    forSealed: true,
    onPhone: true,
    does: 'screen',
  },
} as const satisfies Record<string, ThreadActionInfo>;

type Infos = typeof infos;
export type ThreadAction = keyof Infos;
type ActionsWith<Fields> = {
  [Action in ThreadAction]: Infos[Action] extends Fields ? Action : never;
}[ThreadAction];

/** The actions that ask something in a sheet first. */
export type SheetAction = ActionsWith<{ does: 'sheet' }>;
/** Those of them that also work for several threads. */
export type BulkSheetAction = ActionsWith<{ does: 'sheet'; forSeveral: true }>;
/** Each screen says what these do there; null if it doesn't offer one. */
export type ScreenAction = ActionsWith<{ does: 'screen' }>;

export const threadActions: Readonly<Record<ThreadAction, ThreadActionInfo>> = infos;

const all = Object.keys(infos) as ThreadAction[];

export const opensSheet = (action: ThreadAction): action is SheetAction => threadActions[action].does === 'sheet';
export const opensBulkSheet = (action: ThreadAction): action is BulkSheetAction =>
  opensSheet(action) && threadActions[action].forSeveral === true;

export const isForScreen = (action: ThreadAction): action is ScreenAction => threadActions[action].does === 'screen';

/** What a message calls an action, or its Undo. */
export function actionName(action: ThreadAction, isUndo = false): string {
  const { label, name = label, undoName = 'home.undo' } = threadActions[action];
  return translate(isUndo ? undoName : name).replace(/…$/, '');
}

/** `hereOnly`: the action doesn't reach the chat's own network. */
export const actionLabelKey = (action: ThreadAction, hereOnly = false): TextKey =>
  (hereOnly && threadActions[action].labelHere) || threadActions[action].label;

/** The actions of a thread's menu. */
export const threadActionList = (facts: ThreadFacts): ThreadAction[] =>
  all.filter((action) => {
    const { offered, forSealed, onPhone } = threadActions[action];
    return offered(facts) && (forSealed || !facts.sealed) && (onPhone || !facts.onPhoneOnly);
  });

/** The actions that only change how a thread shows in the lists, if there are several. They have a sheet of their own. */
export function inViewActions(actions: ThreadAction[]): ThreadAction[] {
  const placeOf = (action: ThreadAction) => threadActions[action].inView ?? 0;
  const inView = actions.filter(placeOf).sort((one, other) => placeOf(one) - placeOf(other));
  return inView.length > 1 ? inView : [];
}

/** The actions that a thread supports in a selection. */
export const bulkThreadActions = (facts: ThreadFacts): ThreadAction[] =>
  threadActionList(facts).filter((action) => threadActions[action].forSeveral);

/** What can be done to several threads, and to how many of them. */
export function bulkActionCounts(threads: ThreadFacts[]): { action: ThreadAction; count: number }[] {
  const offered = threads.flatMap(bulkThreadActions);
  return all
    .map((action) => ({ action, count: offered.filter((one) => one === action).length }))
    .filter(({ count }) => count > 0);
}

/** The agents that a chat can be handed to. */
export const handoffAgents = ['claude', 'codex', 'pi', 'opencode', 'antigravity', 'grok', 'hermes'];
