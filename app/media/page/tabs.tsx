import type { ComponentType } from 'react';
import type { TextKey } from '~/i18n/runtime';
import { lazyCode } from '~/lib/async/lazyModule';
import type { LibraryKind, MediaTab, WatchKind } from './tabNames';

/** What a tab's content is given. It is mounted afresh whenever one of these changes. */
interface TabProps {
  /** The query that the search across all media handed to this list. */
  seedQuery?: string;
  watchKind: WatchKind;
}

interface Tab {
  label: TextKey;
  /** It doesn't need the player, so it shows even when that can't be reached. */
  standsAlone?: boolean;
  Content: ComponentType<TabProps>;
}

const NowTab = lazyCode(async () => ({ default: (await import('~/media/now/NowTab')).NowTab }));
const LibraryList = lazyCode(async () => ({ default: (await import('~/media/library/LibraryList')).LibraryList }));
const PracticeList = lazyCode(async () => ({ default: (await import('~/media/practice/PracticeList')).PracticeList }));
const WatchList = lazyCode(async () => ({ default: (await import('~/media/watch/WatchList')).WatchList }));
const ChatsTab = lazyCode(async () => ({ default: (await import('./ChatsTab')).ChatsTab }));

const library = (kind: LibraryKind) => (props: TabProps) => <LibraryList kind={kind} seedQuery={props.seedQuery} />;

/** The page's tabs. The code of each loads when it is first shown. */
export const tabs: Record<MediaTab, Tab> = {
  now: { label: 'media.title', Content: NowTab },
  music: { label: 'media.kindMusic', Content: library('music') },
  podcast: { label: 'media.kindPodcasts', Content: library('podcast') },
  book: { label: 'media.kindBooks', Content: library('book') },
  chats: { label: 'media.kindChats', standsAlone: true, Content: ChatsTab },
  practice: { label: 'media.practice', standsAlone: true, Content: PracticeList },
  watch: {
    label: 'media.watch',
    standsAlone: true,
    Content: ({ watchKind, seedQuery }) => <WatchList kind={watchKind} seedQuery={seedQuery} />,
  },
};

export const watchKindLabels: Record<WatchKind, TextKey> = { movie: 'media.watchMovies', tv: 'media.watchShows' };
