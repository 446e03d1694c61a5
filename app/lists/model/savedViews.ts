import * as v from 'valibot';
import { filledText, text, validItems } from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';
import { isWriteRefused } from '~/lib/storage';
import { storedStore } from '~/lib/store';
import { type ChatsView, chatsViewSchema, defaultChatsView } from '~/sessions/chats/chatsView';

export const mostSavedViews = 50;
export const longestViewName = 80;

const storageKey = 'mivora.chat.savedViews.v1';

const savedView = v.object({
  id: filledText,
  name: v.pipe(
    v.string(),
    v.trim(),
    v.nonEmpty(),
    v.transform((name) => name.slice(0, longestViewName)),
  ),
  view: v.fallback(chatsViewSchema, defaultChatsView),
  query: text,
});

/** A named view of the list of chats, with its search words. */
export type SavedView = v.InferOutput<typeof savedView>;

export const savedViewList = v.pipe(
  validItems(savedView),
  v.filterItems(({ id }, at, all) => all.findIndex((other) => other.id === id) === at),
  v.transform((views) => views.slice(0, mostSavedViews)),
);

function readJson(stored: string): unknown {
  try {
    return JSON.parse(stored);
  } catch {
    console.warn('Saved chat views could not be read');
    return [];
  }
}

export const savedViews = storedStore<SavedView[]>(storageKey, savedViewList, [], {
  read: readJson,
  write: JSON.stringify,
});

/** Returns false when the storage refused; the views then last until the page reloads. */
export function saveSavedViews(views: SavedView[]): boolean {
  savedViews.set(views);
  if (!isWriteRefused(storageKey)) return true;
  console.warn('Saved chat views could not be kept');
  return false;
}

const comparable = (view: ChatsView) => ({ ...v.parse(chatsViewSchema, view), spaces: [...view.spaces].sort() });

/** Whether a saved view is the one in force, whatever the order in which its spaces were chosen. */
export const sameSavedView = (saved: SavedView, view: ChatsView, query: string) =>
  saved.query === query && sameJson(comparable(saved.view), comparable(view));
