import * as v from 'valibot';
import {
  feedOf,
  type PracticeCatalog,
  type PracticeFeed,
  type PracticeItem,
  practiceItem,
} from '~/core/api/media/practice';
import { youtubeThumbUrl, youtubeWatchUrl } from '~/files/video/videoLinks';
import { formatPlayTime } from '~/i18n/formatClock';
import type { Translate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { youtubeIdOf } from '~/media/player/mediaNames';
import type { AboutItem } from '~/media/sheets/about/aboutItem';

/** A practice's place in the style tree, top level first; empty when it has no style. */
export function stylePathOf({ style, style_path }: PracticeItem): string[] {
  if (style_path.length > 0) return style_path;
  return style ? [style] : [];
}

export const stylePathText = (path: string[]) => path.join(' › ');

export const isVideoSiteItem = ({ source }: PracticeItem) => source === 'youtube' || source === 'embed';

/** The practice that a video link leads to. */
export function practiceItemForLink(catalog: PracticeCatalog | undefined, link: string | undefined) {
  const id = youtubeIdOf(link);
  return id ? catalog?.items.find((item) => isVideoSiteItem(item) && item.youtube_id === id) : undefined;
}

/** The row of a feed that has no episodes yet. */
export const feedPlaceholder = ({ url, title }: PracticeFeed): PracticeItem =>
  v.parse(practiceItem, { id: url, title: title || url, source: 'podcast' });

export const isFeedPlaceholder = (feeds: PracticeFeed[], { id }: PracticeItem) => feeds.some(({ url }) => url === id);

/** A practice's length as a clock, or as the text that its source gave. */
export function lengthText({ duration_s, duration }: PracticeItem): string {
  if (duration_s) return formatPlayTime(duration_s * 1_000);
  return /^\d+$/.test(duration) ? formatPlayTime(Number(duration) * 1_000) : duration;
}

/** The first letters of the first two words that hold a letter. */
export const firstInitials = (name: string) =>
  name
    .split(/[\s\-–—]+/)
    .flatMap((word) => word.match(/\p{L}/u)?.[0] ?? [])
    .slice(0, 2)
    .join('')
    .toUpperCase();

/** What the About sheet shows of a practice. */
export function practiceAbout(item: PracticeItem): AboutItem {
  const { title, teacher, benefit, youtube_id: videoId } = item;
  return {
    kind: 'practice',
    title,
    teacher,
    benefit,
    uri: item.page || (videoId && youtubeWatchUrl(videoId)),
    art: videoId ? youtubeThumbUrl(videoId) : item.art_large || item.art,
    style: stylePathText(stylePathOf(item)),
    length: lengthText(item),
  };
}

interface Removal {
  question: string;
  hint: string;
  /** What the server is told to remove; absent where nothing can be removed from here. */
  id?: Id;
}

/** What removing a row would do. An episode only goes with its whole feed. */
export function removalOf(t: Translate, { feeds, folder }: PracticeCatalog, item: PracticeItem): Removal {
  const feed = feedOf(feeds, item);
  if (feed) {
    const question = t('media.practiceRemoveFeedTitle', { title: feed.title || item.show || feed.url });
    return { question, hint: t('media.practiceRemoveFeedHint'), id: feed.url };
  }
  const question = t('media.practiceRemoveTitle', { title: item.title });
  if (item.source === 'file') return { question, hint: t('media.practiceFileHint', { folder }) };
  const hint = t(item.source === 'made' ? 'media.practiceRemoveMadeHint' : 'media.practiceRemoveLinkHint');
  return { question, hint, id: item.source === 'podcast' ? undefined : item.id };
}
