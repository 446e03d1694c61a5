import * as v from 'valibot';
import type { TextKey } from '~/i18n/runtime';
import { derivedStore, type ReadableStore, type Store, storedFlag, tabText } from '~/lib/store';
import { chatsSortLabels } from '~/sessions/chats/chatsLabels';
import {
  type ChatsShow,
  type ChatsSort,
  type ChatsView,
  chatsQuery,
  chatsShowOptions,
  chatsSortOptions,
  chatsView,
  chatsViewSchema,
  defaultChatsView,
} from '~/sessions/chats/chatsView';
import { threadSort } from '~/sessions/chats/listChoices';
import { type ThreadSort, threadSortLabels, threadSorts } from '~/sessions/chats/listItems';
import {
  type MessagesSort,
  messagesShowOptions,
  messagesSortLabels,
  messagesSortOptions,
  messagesView,
  messagesViewSchema,
} from './messagesView';
import { setThreadView, threadFilter, threadFilterSchema, threadShowOptions } from './threadFilter';

export type ListMode = 'threads' | 'chats' | 'messages';
type ListSort = ThreadSort | ChatsSort | MessagesSort;

/** The view of any of the three lists. A field that a list does not offer has its neutral value. */
export interface ListView extends Omit<ChatsView, 'sort'> {
  mode: ListMode;
  sort: ListSort;
  project: string | null;
}

/** Everything that one list stores, and what its menus offer. */
interface ListSettings {
  view: ReadableStore<ListView>;
  /** Stores the fields that this list has, and ignores the others. */
  change: (fields: Partial<ListView>) => void;
  query: Store<string>;
  compact: Store<boolean>;
  fullTitles: Store<boolean>;
  shows: readonly ChatsShow[];
  /** The label of each sort, in menu order. */
  sorts: ReadonlyMap<ListSort, TextKey>;
}

const neutral = { ...defaultChatsView, project: null };

const displaySwitches = (mode: ListMode) => ({
  compact: storedFlag(`mivora.chat.compactRows.${mode}`),
  fullTitles: storedFlag(`mivora.chat.fullTitles.${mode}`),
});

export const listSettings: Record<ListMode, ListSettings> = {
  threads: {
    view: derivedStore([threadFilter, threadSort], () => {
      const filter = threadFilter.get();
      const kind = filter.harness ? 'all' : 'agents';
      return { ...neutral, ...filter, mode: 'threads', kind, people: false, sort: threadSort.get() };
    }),
    change: (fields) =>
      setThreadView(
        v.parse(threadFilterSchema, { ...threadFilter.get(), ...fields }),
        threadSorts.find((sort) => sort === fields.sort),
      ),
    query: tabText('mivora.chat.threadsQuery'),
    ...displaySwitches('threads'),
    shows: threadShowOptions,
    sorts: new Map(threadSorts.map((sort) => [sort, threadSortLabels[sort]])),
  },
  chats: {
    view: derivedStore([chatsView], () => ({ ...neutral, ...chatsView.get(), mode: 'chats' })),
    change: (fields) => chatsView.set((view) => v.parse(chatsViewSchema, { ...view, ...fields })),
    query: chatsQuery,
    ...displaySwitches('chats'),
    shows: chatsShowOptions,
    sorts: new Map(chatsSortOptions.map((sort) => [sort, chatsSortLabels[sort]])),
  },
  messages: {
    view: derivedStore([messagesView], () => ({ ...neutral, ...messagesView.get(), mode: 'messages', kind: 'people' })),
    change: (fields) => messagesView.set((view) => v.parse(messagesViewSchema, { ...view, ...fields })),
    query: tabText('mivora.chat.messagesQuery'),
    ...displaySwitches('messages'),
    shows: messagesShowOptions,
    sorts: new Map(messagesSortOptions.map((sort) => [sort, messagesSortLabels[sort]])),
  },
};
