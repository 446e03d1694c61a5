import type { TitleIds, WatchAction, WatchItem } from '~/core/api/watch/watch';
import type { Translate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';

type Numbered = { season?: number; number?: number };

export const isEpisode = ({ kind }: WatchItem) => kind === 'episode';

/** Whether Trakt can be told about this title. */
export const hasIds = (ids: TitleIds) => Object.values(ids).some(Boolean);

/** The show's title for an episode, otherwise the title. */
export const mainTitle = (item: WatchItem) => (isEpisode(item) && item.show) || item.title;

/** The show's ids for an episode, otherwise the title's own. */
export const mainIds = (item: WatchItem) => (isEpisode(item) ? item.show_ids : item.ids);

export const titleWithYear = ({ title, year }: WatchItem) => (year ? `${title} (${year})` : title);

export const firstGenres = ({ genres }: WatchItem) => genres.slice(0, 3).join(', ');

/** "S2 E5". */
export const episodeLabel = (t: Translate, { season = 0, number = 0 }: Numbered) =>
  t('media.watchEpisode', { season: String(season), number: String(number) });

/** "S2 E5 · The Ferry" for an episode; empty for anything else. */
export const episodeLine = (t: Translate, item: WatchItem) =>
  isEpisode(item) ? dotted(episodeLabel(t, item), item.title) : '';

/** What an item is called when it is marked watched. */
export const markedTitle = (t: Translate, item: WatchItem) =>
  isEpisode(item) ? `${mainTitle(item)} ${episodeLabel(t, item)}` : item.title;

/** A change to send, and how it shows once it has succeeded. */
export interface WatchWrite {
  action: WatchAction;
  toast: string;
  /** The item whose marks change, and its new marks. */
  changes?: { item: WatchItem; marks: Partial<WatchItem> };
}

export const watchedWrite = (t: Translate, item: WatchItem): WatchWrite => ({
  action: { action: 'watched', kind: item.kind, ids: item.ids },
  toast: t('media.watchMarked', { title: markedTitle(t, item) }),
  changes: { item, marks: { watched: true } },
});

/** Puts a title on the watchlist, or takes it off. An episode stands for its show there. */
export const watchlistWrite = (t: Translate, item: WatchItem, on: boolean): WatchWrite => ({
  action: { action: on ? 'watchlist' : 'unwatchlist', kind: isEpisode(item) ? 'show' : item.kind, ids: mainIds(item) },
  toast: t(on ? 'media.watchListed' : 'media.watchUnlisted', { title: mainTitle(item) }),
  changes: { item, marks: { on_watchlist: on } },
});
