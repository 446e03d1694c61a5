import type { WatchItem } from '~/core/api/media/watch';
import type { WatchOffers, WatchTitlePage } from '~/core/api/media/watchTitles';
import type { StremioProgressRecord } from '~/core/native/sites/stremioWatch';
import { formatDecimal, formatNumber, type TextKey, type Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { dotted } from '~/lib/text';
import { catalogDate } from '~/media/ui/times';
import { isEpisode, mainIds } from '~/media/watch/watchItems';

/** The word for an item's kind in reads. */
export const readKind = ({ kind }: WatchItem) => (kind === 'movie' ? 'movie' : 'tv');

/** The id by which the server finds a title's page. */
export function titlePageId(item: WatchItem) {
  const { slug, trakt, tmdb } = mainIds(item);
  return slug || trakt || (tmdb && `tmdb:${tmdb}`) || undefined;
}

/** The id of a title's stream in the Stremio app. */
export const stremioId = ({ kind, id }: WatchItem) => `watch:${kind}:${id}`;

/** What an item that Trakt did not seem to know takes from its title page; undefined when there is nothing to take. */
export function resolvedFields(item: WatchItem, title: WatchTitlePage['title']): Partial<WatchItem> | undefined {
  if (isEpisode(item) || item.ids.trakt || item.ids.slug || !(title?.ids.trakt || title?.ids.slug)) return undefined;
  const found = Object.fromEntries(Object.entries(title.ids).filter(([, id]) => id));
  return { ids: { ...item.ids, ...found }, url: title.url || item.url, runtime: item.runtime || title.runtime };
}

export function trailerOf(page: WatchTitlePage | undefined, offers: WatchOffers | undefined) {
  const url = page?.trailer || offers?.trailer || page?.title?.trailer;
  return url ? { url, searched: url === page?.trailer && page.trailer_source === 'youtube_search' } : undefined;
}

export function factsLine(t: Translate, item: WatchItem, { title, ratings }: WatchTitlePage): string {
  if (!title) return '';
  const { rating, votes = 0, status } = title;
  return dotted(
    ratings.length === 0 && rating && t('media.watchRating', { rating: rating.toFixed(1), votes: formatNumber(votes) }),
    title.certification,
    [title.language, title.country].filter(Boolean).join('/').toUpperCase(),
    title.network,
    status.charAt(0).toUpperCase() + status.slice(1),
    !isEpisode(item) && catalogDate(title.released),
  );
}

export function nextEpisodeLine(t: Translate, next: NonNullable<WatchTitlePage['next_episode']>): string {
  const { season, number, first_aired, title } = next;
  return dotted(
    t('media.watchNextEpisode', {
      season: String(season),
      number: String(number),
      when: catalogDate(first_aired) || '—',
    }),
    title,
  );
}

const verdicts: Record<string, { mark: 'good' | 'bad'; word: TextKey }> = {
  fresh: { mark: 'good', word: 'media.watchRatingFresh' },
  rotten: { mark: 'bad', word: 'media.watchRatingRotten' },
  upright: { mark: 'good', word: 'media.watchRatingLiked' },
  spilled: { mark: 'bad', word: 'media.watchRatingDisliked' },
};

/** What a rating's state says about the title. */
export const verdictOf = (state: string) => own(verdicts, /^certified/i.test(state) ? 'fresh' : state.toLowerCase());

const offerKinds = [
  ['stream', 'media.watchStream'],
  ['free', 'media.watchFree'],
  ['ads', 'media.watchAds'],
  ['rent', 'media.watchRent'],
  ['buy', 'media.watchBuy'],
] as const;

/** The kinds of offers that there are, each with its offers. */
export const offerLines = ({ where }: WatchOffers) =>
  offerKinds.map(([kind, label]) => ({ label, offers: where?.[kind] ?? [] })).filter(({ offers }) => offers.length > 0);

const percentOf = (progress: number) =>
  progress >= 0.999 ? 100 : Math.max(0, Math.min(99, Math.floor(progress * 100)));

function speedText(bytesPerSecond: number): string {
  if (bytesPerSecond >= 1e6) return `${formatDecimal(bytesPerSecond / 1e6)} MB/s`;
  return `${bytesPerSecond > 0 ? Math.max(1, Math.round(bytesPerSecond / 1e3)) : 0} KB/s`;
}

/** What the progress row says, and how full its bar is if it has one. Undefined when there is nothing to say. */
export function describeStream(
  t: Translate,
  record: StremioProgressRecord,
): { text: string; percent?: number } | undefined {
  const { state, progress, speed, peers } = record;
  const percent = percentOf(progress);
  const pct = `${percent}%`;
  if (state === 'waiting') return { text: t('media.stremioWaiting') };
  if (state === 'done') return { text: t('media.stremioHave') };
  if (state === 'downloading')
    return { text: t('media.stremioDownloading', { pct, speed: speedText(speed), peers }), percent };
  return progress > 0 ? { text: t('media.stremioStopped', { pct }), percent } : undefined;
}
