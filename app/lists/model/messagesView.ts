/*
 * Defines the stored view of the messages list. The two option arrays feed the types, the labels
 * and the schema, and parsing an empty object with that schema yields the store's starting value.
 */
import * as v from 'valibot';
import type { TextKey } from '~/i18n/runtime';
import { windowStore } from '~/lib/store';
import { chatsViewFields } from '~/sessions/chats/chatsView';

export const messagesShowOptions = ['active', 'unread', 'quiet', 'remind', 'archived', 'all'] as const;
export const messagesSortOptions = ['recent', 'unread', 'name', 'service'] as const;
export type MessagesSort = (typeof messagesSortOptions)[number];

export const messagesSortLabels: Record<MessagesSort, TextKey> = {
  recent: 'threads.sortRecent',
  unread: 'messages.sortUnread',
  name: 'messages.sortName',
  service: 'messages.sortService',
};

const { net, people, tag } = chatsViewFields;

/**
 * Fields are repaired one at a time: a stored sort of 'title' becomes 'recent', while a valid show
 * of 'unread' beside it is kept.
 */
export const messagesViewSchema = v.object({
  show: v.fallback(v.picklist(messagesShowOptions), 'active'),
  sort: v.fallback(v.picklist(messagesSortOptions), 'recent'),
  net,
  people,
  tag,
});

/** What the list of messages shows, and in which order. */
export const messagesView = windowStore(
  'mivora.chat.messagesView',
  messagesViewSchema,
  v.parse(messagesViewSchema, {}),
);
