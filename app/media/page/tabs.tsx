import { type ComponentType, lazy } from 'react';
import type { TextKey } from '~/i18n/runtime';
import { loadShownCode } from '~/lib/async/lazyPart';
import { kindLabels, type LibraryKind, type MediaTab, type WatchKind } from './tabNames';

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

/** Unlike a `lazyPart`, it leaves it to the page to say that it loads. */
const lazyTab = <Props extends object>(bring: () => Promise<ComponentType<Props>>) =>
  lazy(() => loadShownCode(async () => ({ default: await bring() })));

const LazyNowTab = lazyTab(async () => (await import('~/media/now/NowTab')).NowTab);
const LazyLibraryList = lazyTab(async () => (await import('~/media/library/LibraryList')).LibraryList);
const LazyPracticeList = lazyTab(async () => (await import('~/media/practice/PracticeList')).PracticeList);
const LazyWatchList = lazyTab(async () => (await import('~/media/watch/WatchList')).WatchList);
const LazyChatsTab = lazyTab(async () => (await import('./ChatsTab')).ChatsTab);

const library = (kind: LibraryKind) => (props: TabProps) => <LazyLibraryList kind={kind} seedQuery={props.seedQuery} />;

/** The page's tabs. The code of each loads when it is first shown. */
export const tabs: Record<MediaTab, Tab> = {
  now: { label: 'media.title', Content: LazyNowTab },
  music: { label: kindLabels.music, Content: library('music') },
  podcast: { label: kindLabels.podcast, Content: library('podcast') },
  book: { label: kindLabels.book, Content: library('book') },
  chats: { label: kindLabels.chats, standsAlone: true, Content: LazyChatsTab },
  practice: { label: kindLabels.practice, standsAlone: true, Content: LazyPracticeList },
  watch: {
    label: 'media.watch',
    standsAlone: true,
    Content: ({ watchKind, seedQuery }) => <LazyWatchList kind={watchKind} seedQuery={seedQuery} />,
  },
};
