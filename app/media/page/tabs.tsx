import { type ComponentType, lazy } from 'react';
import type { TextKey } from '~/i18n/runtime';
import type { MediaTab, WatchKind } from './tabNames';

/** What a tab's content is given. It is mounted afresh whenever one of these changes. */
export interface TabProps {
  /** The query that the search across all media handed to this list. */
  seedQuery?: string;
  watchKind: WatchKind;
}

interface Tab {
  label: TextKey;
  Content?: ComponentType<TabProps>;
}

const ChatsTab = lazy(async () => ({ default: (await import('./ChatsTab')).ChatsTab }));

/** The page's tabs. The code of each loads when it is first shown. */
export const tabs: Record<MediaTab, Tab> = {
  now: { label: 'media.title' },
  music: { label: 'media.kindMusic' },
  podcast: { label: 'media.kindPodcasts' },
  book: { label: 'media.kindBooks' },
  chats: { label: 'media.kindChats', Content: ChatsTab },
  practice: { label: 'media.practice' },
  watch: { label: 'media.watch' },
};

export const watchKindLabels: Record<WatchKind, TextKey> = { movie: 'media.watchMovies', tv: 'media.watchShows' };
