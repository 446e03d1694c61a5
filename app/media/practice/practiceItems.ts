import * as v from 'valibot';
import { type PracticeCatalog, type PracticeItem, practiceItem } from '~/core/api/media/practice';
import { formatPlayTime } from '~/i18n/formatClock';
import { youtubeIdOf } from '~/media/player/mediaNames';

export type PracticeFeed = PracticeCatalog['feeds'][number];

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

/** The feed that a row stands for, or that its episode belongs to. */
export function feedOf(feeds: PracticeFeed[], { id, source, show }: PracticeItem): PracticeFeed | undefined {
  if (source !== 'podcast') return undefined;
  const feed = feeds.find(({ url }) => url === id) ?? feeds.find(({ title, url }) => (title || url) === show);
  return feed ?? (feeds.length === 1 ? feeds[0] : undefined);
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
export const initialsOf = (name: string) =>
  name
    .split(/[\s\-–—]+/)
    .flatMap((word) => word.match(/\p{L}/u)?.[0] ?? [])
    .slice(0, 2)
    .join('')
    .toUpperCase();
