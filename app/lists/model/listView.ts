/*
 * Gives the three lists one common shape, `ListView`, although each stores different fields. Each
 * entry of `listSettings` derives its view from its own stores: neutral defaults first, then the
 * stored fields, then the values that its mode fixes and the sort in force. Changes go the other
 * way, through `change`, which merges them into the stored fields and parses the result against
 * that list's schema. `sortsFor` reads a derived view to choose what the sort menu offers.
 */
import * as v from 'valibot';
import type { TextKey } from '~/i18n/runtime';
import { derivedStore, type ReadableStore, type Store, storedFlag, tabText, windowStore } from '~/lib/store';
import { type ArrangedView, sortInForce } from '~/sessions/chats/arrangeList';
import { chatsShowLabels, chatsSortLabels } from '~/sessions/chats/chatsFilters';
import {
  type ChatsShow,
  type ChatsSort,
  chatsQuery,
  chatsShowOptions,
  chatsSortOptions,
  chatsView,
  chatsViewFields,
  chatsViewSchema,
  defaultChatsView,
} from '~/sessions/chats/chatsView';
import {
  setThreadView,
  type ThreadSort,
  threadFilter,
  threadFilterSchema,
  threadShowOptions,
  threadSort,
  threadSorts,
} from './threadFilter';

const threadSortLabels: Record<ThreadSort, TextKey> = {
  smart: 'threads.sortSmart',
  recent: 'threads.sortRecent',
  project: 'threads.sortProject',
};

const messagesShowOptions = ['active', 'unread', 'quiet', 'remind', 'archived', 'all'] as const;
const messagesSortOptions = ['recent', 'unread', 'name', 'service'] as const;
type MessagesSort = (typeof messagesSortOptions)[number];

const messagesSortLabels: Record<MessagesSort, TextKey> = {
  recent: 'threads.sortRecent',
  unread: 'messages.sortUnread',
  name: 'messages.sortName',
  service: 'messages.sortService',
};

const { net, older, people, tag } = chatsViewFields;

/**
 * A show or sort that its picklist lacks falls back by itself and leaves the other fields as
 * stored.
 */
const messagesViewSchema = v.object({
  show: v.fallback(v.picklist(messagesShowOptions), 'active'),
  sort: v.fallback(v.picklist(messagesSortOptions), 'recent'),
  net,
  older,
  people,
  tag,
});

/** What the list of messages shows, and in which order. */
const messagesView = windowStore('mivora.chat.messagesView', messagesViewSchema, v.parse(messagesViewSchema, {}));

export type ListMode = ArrangedView['mode'];
/** What stands for "own" is decided by the "show" option. */
type ListSort = ThreadSort | ChatsSort | MessagesSort | 'own';

/** The view of any of the three lists. */
export interface ListView extends ArrangedView {
  sort: ListSort;
}

/** Everything that one list stores, and what its menus offer. */
interface ListSettings {
  view: ReadableStore<ListView>;
  /** Stores the fields that this list has, and ignores the others. */
  change: (fields: Partial<ListView>) => void;
  /** Its stored fields, by name. */
  fields: object;
  query: Store<string>;
  compact: Store<boolean>;
  fullTitles: Store<boolean>;
  shows: readonly ChatsShow[];
  /** The label of each sort, in menu order. */
  sorts: ReadonlyMap<ListSort, TextKey>;
}

/** The orders that a list offers now: those of the user's choice, or the one that belongs to what it shows. */
export const sortsFor = ({ mode, show, sort }: ListView): ListSettings['sorts'] =>
  sort === 'own' ? new Map([[sort, chatsShowLabels[show]]]) : listSettings[mode].sorts;

/**
 * Fills the fields that a list does not store. It is spread first, so that whatever the list does
 * store wins.
 */
const neutral = { ...defaultChatsView, project: null };

/**
 * The mode is part of each key, so a switch set in one list leaves the other lists alone.
 */
const displaySwitches = (mode: ListMode) => ({
  compact: storedFlag(`mivora.chat.compactRows.${mode}`),
  fullTitles: storedFlag(`mivora.chat.fullTitles.${mode}`),
});

export const listSettings: Record<ListMode, ListSettings> = {
  threads: {
    view: derivedStore([threadFilter, threadSort], () => {
      const filter = threadFilter.get();
      // The harness 'matrix' belongs to rooms, so a chosen harness widens the kind to 'all';
      // without one the list keeps to agents.
      const kind = filter.harness ? 'all' : 'agents';
      return {
        ...neutral,
        ...filter,
        mode: 'threads',
        kind,
        people: false,
        sort: sortInForce(filter.show, threadSort.get()),
      };
    }),
    // The merge starts from the stored filter, not from the derived view. A sort that threads
    // lack, such as 'name' or 'own', is not found and reaches `setThreadView` as undefined.
    change: (fields) =>
      setThreadView(
        v.parse(threadFilterSchema, { ...threadFilter.get(), ...fields }),
        threadSorts.find((sort) => sort === fields.sort),
      ),
    fields: threadFilterSchema.entries,
    query: tabText('mivora.chat.threadsQuery'),
    ...displaySwitches('threads'),
    shows: threadShowOptions,
    sorts: new Map(threadSorts.map((sort) => [sort, threadSortLabels[sort]])),
  },
  chats: {
    view: derivedStore([chatsView], () => {
      const view = chatsView.get();
      // The sort in force comes last and masks the stored one without overwriting it, so the
      // user's choice returns once `show` no longer dictates an order.
      return { ...neutral, ...view, mode: 'chats', sort: sortInForce(view.show, view.sort) };
    }),
    change: (fields) => chatsView.set((view) => v.parse(chatsViewSchema, { ...view, ...fields })),
    fields: chatsViewFields,
    query: chatsQuery,
    ...displaySwitches('chats'),
    shows: chatsShowOptions,
    sorts: new Map(chatsSortOptions.map((sort) => [sort, chatsSortLabels[sort]])),
  },
  messages: {
    view: derivedStore([messagesView], () => {
      const view = messagesView.get();
      return { ...neutral, ...view, mode: 'messages', kind: 'people', sort: sortInForce(view.show, view.sort) };
    }),
    // `v.object` drops keys that the schema lacks, so a `mode` or `project` among the fields is
    // ignored. A sort of 'own' would be stored as 'recent', through the fallback.
    change: (fields) => messagesView.set((view) => v.parse(messagesViewSchema, { ...view, ...fields })),
    fields: messagesViewSchema.entries,
    query: tabText('mivora.chat.messagesQuery'),
    ...displaySwitches('messages'),
    shows: messagesShowOptions,
    sorts: new Map(messagesSortOptions.map((sort) => [sort, messagesSortLabels[sort]])),
  },
};
