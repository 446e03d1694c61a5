/*
 * Maps the words a chat view stores to translation keys, which still have to go through a
 * translate function before they are shown. Each record is typed by its full set of words, so a
 * word added in `chatsView` fails the type check until it has a label here.
 */
import type { TextKey } from '~/i18n/runtime';
import type { ChatsKind, ChatsShow, ChatsSort, filterStates, speechLevels } from './chatsView';

export const chatsKindLabels: Record<ChatsKind, TextKey> = {
  all: 'chats.kindAll',
  people: 'chats.kindPeople',
  agents: 'chats.kindAgents',
};

/**
 * The keys do not always follow the words: `waiting` takes 'threads.showAwaiting', and `unread`
 * comes from the 'messages' group.
 */
export const chatsShowLabels: Record<ChatsShow, TextKey> = {
  active: 'threads.showActive',
  unread: 'messages.showUnread',
  live: 'threads.showLive',
  closed: 'threads.showClosed',
  quiet: 'threads.showQuiet',
  remind: 'threads.showRemind',
  issues: 'threads.showIssues',
  changes: 'threads.showChanges',
  archived: 'threads.showArchived',
  viewed: 'threads.showViewed',
  drafts: 'threads.showDrafts',
  sent: 'threads.showSent',
  waiting: 'threads.showAwaiting',
  queued: 'threads.showQueued',
  all: 'threads.showAll',
};

export const chatsSortLabels: Record<ChatsSort, TextKey> = {
  needs: 'chats.sortNeeds',
  recent: 'threads.sortRecent',
  name: 'messages.sortName',
  project: 'threads.sortProject',
  service: 'chats.sortService',
};

/**
 * Here `waiting` is a session's state, apart from the "show" option of the same name.
 */
export const stateFilterLabels: Record<(typeof filterStates)[number], TextKey> = {
  approval: 'threads.stateFilterApproval',
  working: 'threads.stateFilterWorking',
  waiting: 'threads.stateFilterWaiting',
};

export const speechFilterLabels: Record<(typeof speechLevels)[number], TextKey> = {
  interrupt: 'threads.speechFilterInterrupt',
  auto: 'threads.speechFilterAuto',
  pocket: 'threads.speechFilterPocket',
  normal: 'threads.speechFilterNormal',
  quiet: 'threads.speechFilterQuiet',
};
