import { type TextKey, translate } from '~/i18n/runtime';

/** The label of each thread action. */
export const threadActionLabels = {
  select: 'thread.actionSelect',
  top: 'thread.actionTop',
  untop: 'thread.actionUntop',
  'mark-unread': 'thread.actionMarkUnread',
  'mark-heard': 'thread.actionMarkHeard',
  'mark-unheard': 'thread.actionMarkUnheard',
  'mark-read': 'thread.read.markRead',
  link: 'thread.actionLink',
  share: 'thread.actionShare',
  insert: 'thread.actionInsert',
  rename: 'thread.actionRename',
  tags: 'thread.actionTags',
  handoff: 'thread.actionHandoff',
  move: 'thread.actionMove',
  'cancel-move': 'thread.moveCancel',
  speech: 'thread.actionSpeech',
  inview: 'thread.actionInView',
  quiet: 'thread.actionQuiet',
  mute: 'thread.actionMute',
  remind: 'thread.actionRemind',
  issue: 'thread.actionIssue',
  exit: 'thread.actionExit',
  archive: 'thread.actionArchive',
  unarchive: 'thread.actionUnarchive',
  'exit-archive': 'thread.actionExitArchive',
  seal: 'thread.actionSeal',
  unseal: 'thread.actionUnseal',
  bubble: 'thread.actionBubble',
} as const satisfies Record<string, TextKey>;

export type ThreadAction = keyof typeof threadActionLabels;

/** What a message calls an action: its label, without the “…” for the sheet that it opens. */
export const actionName = (action: ThreadAction): string =>
  translate(action === 'quiet' ? 'thread.quietMark' : threadActionLabels[action]).replace(/…$/, '');

/** `hereOnly`: the unread mark cannot reach the chat's own network. */
export const actionLabelKey = (action: ThreadAction, hereOnly = false): TextKey =>
  action === 'mark-unread' && hereOnly ? 'thread.actionMarkUnreadHere' : threadActionLabels[action];

/** What decides which actions a thread offers. */
export interface ThreadFacts {
  live?: boolean;
  archived?: boolean;
  sealed?: boolean;
  /** Absent while unknown. */
  top?: boolean;
  /** Absent while unknown. */
  unread?: boolean;
  movePending?: boolean;
  /** A chat that no agent has taken on yet. */
  quick?: boolean;
  /** The phone itself holds the chat. */
  local?: boolean;
  canMute?: boolean;
}

/** Options from the screen that shows the menu. */
export interface MenuPlace {
  onThreadPage?: boolean;
  /** A chat with people. */
  isRoom?: boolean;
  /** The thread can float as a bubble. */
  bubble?: boolean;
  canRename?: boolean;
  heardAction?: 'mark-heard' | 'mark-unheard';
}

const notForLocal: ThreadAction[] = ['move', 'cancel-move', 'exit', 'exit-archive'];

function pinAndReadActions({ top, unread }: ThreadFacts, onThreadPage?: boolean): ThreadAction[] {
  if (top === undefined) return [];
  const pin = top ? 'untop' : 'top';
  return onThreadPage && unread === undefined ? [pin] : [pin, unread ? 'mark-read' : 'mark-unread'];
}

function closingActions({ live, archived, quick }: ThreadFacts): ThreadAction[] {
  if (quick || !live) return [archived ? 'unarchive' : 'archive'];
  return archived ? ['exit', 'unarchive'] : ['exit-archive'];
}

/** The actions of a thread's menu, in order. */
export function threadActionList(facts: ThreadFacts, place: MenuPlace = {}): ThreadAction[] {
  const { sealed, movePending, quick, local, canMute } = facts;
  const { onThreadPage, isRoom, bubble, canRename = true, heardAction } = place;
  if (sealed) return ['unseal'];

  const actions: (ThreadAction | false | undefined)[] = [
    bubble && 'bubble',
    ...pinAndReadActions(facts, onThreadPage),
    quick && 'handoff',
    onThreadPage && !isRoom ? 'link' : 'share',
    canRename && 'rename',
    'tags',
    !quick && 'move',
    !quick && movePending && 'cancel-move',
    'speech',
    heardAction,
    'quiet',
    canMute && 'mute',
    'remind',
    'issue',
    'seal',
    ...closingActions(facts),
  ];
  const offered = actions.filter((action) => action !== false && action !== undefined);
  return local ? offered.filter((action) => !notForLocal.includes(action)) : offered;
}

const visibility: ThreadAction[] = ['top', 'untop', 'mark-unread', 'mark-read', 'quiet', 'mute', 'remind', 'seal'];

/** Groups the actions that affect how a thread shows in lists under one entry, if there are several. */
export function splitInViewActions(actions: ThreadAction[]): { menu: ThreadAction[]; inView: ThreadAction[] } {
  const inView = actions.filter((action) => visibility.includes(action));
  if (inView.length < 2) return { menu: actions, inView: [] };
  const others = actions.filter((action) => !visibility.includes(action));
  const speech = others.indexOf('speech');
  const at = speech >= 0 ? speech + 1 : actions.findIndex((action) => visibility.includes(action));
  return { menu: [...others.slice(0, at), 'inview', ...others.slice(at)], inView };
}

const bulk: ThreadAction[] = [
  'top',
  'untop',
  'mark-unread',
  'mark-read',
  'tags',
  'move',
  'speech',
  'quiet',
  'mute',
  'remind',
  'seal',
  'unseal',
  'exit',
  'exit-archive',
  'archive',
  'unarchive',
];

/** The actions a thread supports in a multi-selection. */
export function bulkThreadActions(facts: ThreadFacts): ThreadAction[] {
  const offered = threadActionList(facts);
  return bulk.filter((action) => offered.includes(action));
}

/** What can be done to several threads, and to how many of them. */
export function bulkActionCounts(threads: ThreadFacts[]): { action: ThreadAction; count: number }[] {
  const offered = threads.flatMap(bulkThreadActions);
  return bulk
    .map((action) => ({ action, count: offered.filter((one) => one === action).length }))
    .filter(({ count }) => count > 0);
}

/** The agents that a chat can be handed to. */
export const handoffAgents = ['claude', 'codex', 'pi', 'opencode', 'antigravity', 'grok', 'hermes'];
