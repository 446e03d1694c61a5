/*
 * Draws the sheet of one movie, show or episode from three sources: the item passed in, its title
 * page, and its offers. The item is on screen at once, and the two loads fill in their parts as
 * they arrive. Keys send their writes through the shared `writing`, whose `again` value in turn
 * makes the title page load anew. Trakt ids that the page knows and the item lacks are not kept
 * here but handed up through onResolved.
 */
import { Check } from 'lucide-react';
import { useEffect, useEffectEvent, useState } from 'react';
import type { WatchItem } from '~/core/api/media/watch';
import { fetchWatchItem, fetchWatchTitle, type WatchTitlePage } from '~/core/api/media/watchTitles';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { dotted } from '~/lib/text';
import { MediaArt } from '~/media/ui/MediaArt';
import { useReloadAfterWrite, type Writing } from '~/media/watch/useWatchWriter';
import {
  episodeLine,
  hasIds,
  isEpisode,
  mainIds,
  mainTitle,
  watchedWrite,
  watchlistWrite,
} from '~/media/watch/watchItems';
import type { RenderRow } from '~/media/watch/watchRows';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { FreeFilm } from './FreeFilm';
import { Seasons } from './Seasons';
import { readKind, resolvedFields, stremioId, titlePageId } from './titleFacts';
import { WatchMorePage } from './WatchMorePage';
import { OpenKeys, StremioProgress, WhereToWatch } from './WhereToWatch';
import './titleSheet.css';

/**
 * The wait starts when a load has ended, so six retries spread over about 24 seconds plus the time
 * of the loads themselves.
 */
const trailerRetryMs = 4_000;
const trailerRetries = 6;

/** A title's page. It is loaded again after each write, and a few times while the server still looks for a trailer. */
function useTitlePage(item: WatchItem, again: number): WatchTitlePage | undefined {
  const kind = readKind(item);
  // Undefined when the item has no slug, Trakt id or TMDB id. The load key below is then null,
  // rather than a key with an empty id.
  const id = titlePageId(item);
  // An episode is asked for by season and number beside the title's id. A missing one counts as 0.
  const episode = isEpisode(item) ? { season: item.season ?? 0, number: item.number ?? 0 } : undefined;
  const { data, error, loading, reload } = useLoad(
    id ? [kind, id] : null,
    (signal) => fetchWatchTitle(kind, id ?? '', episode, signal),
    // The id changes when the answer brings a better one for the same title.
    { keepPrevious: true },
  );
  useReloadAfterWrite(again, reload);

  // The count is stored with the id it belongs to, so a new id starts at 0 without an effect to
  // reset it. After three retries for one id, a switch to another reads 0, and its first retry
  // stores 1.
  const [retried, setRetried] = useState({ id, count: 0 });
  const count = retried.id === id ? retried.count : 0;
  // An effect event reads the latest id, count and reload when the timer fires. As dependencies of
  // the effect they could restart the timer on a render.
  const retry = useEffectEvent(() => {
    setRetried({ id, count: count + 1 });
    reload();
  });
  // A failed load makes this false, so the retries end there even if some are left.
  const isDue = Boolean(data?.trailer_pending) && !loading && !error && count < trailerRetries;
  // The next timer starts only when isDue has gone false during a load and true again after it.
  // The cleanup drops a waiting timer when another load begins or the sheet closes.
  useEffect(() => {
    if (!isDue) return;
    const timer = setTimeout(() => retry(), trailerRetryMs);
    return () => clearTimeout(timer);
  }, [isDue]);
  return data;
}

/**
 * Marking as watched needs the item's own ids, while the watchlist key goes by mainIds. A show
 * gets no mark key here, as its seasons are marked in Seasons.
 */
function WriteKeys({ item, writing: { isQueued, write } }: { item: WatchItem; writing: Writing }) {
  const t = useTranslate();
  const { watched, on_watchlist: listed } = item;
  // Both writes are built on each render because isQueued is asked about the very write that a
  // click would send. The last argument is the wanted state: false for a listed item, which takes
  // it off the list.
  const [watching, listing] = [watchedWrite(t, item), watchlistWrite(t, item, !listed)];
  return (
    <div className="watch-writes" data-testid="watch-sheet-writes">
      {item.kind !== 'show' && (
        <Key
          on={watched}
          aria-pressed={watched}
          disabled={watched || !hasIds(item.ids)}
          busy={isQueued(watching)}
          data-testid="watch-mark"
          onClick={() => write(watching)}
        >
          {watched && <Check size="1em" aria-hidden />} {t(watched ? 'media.watchWatched' : 'media.watchMark')}
        </Key>
      )}
      <Key
        look={listed ? 'plain' : 'primary'}
        on={listed}
        aria-pressed={listed}
        disabled={!hasIds(mainIds(item))}
        busy={isQueued(listing)}
        data-testid="watch-list-toggle"
        onClick={() => write(listing)}
      >
        {t(listed ? 'media.watchListRemove' : 'media.watchListAdd')}
      </Key>
    </div>
  );
}

interface TitleSheetProps {
  item: WatchItem;
  /** The server can tell where to watch. */
  tmdb: boolean;
  freeFilms: boolean;
  writing: Writing;
  renderRow: RenderRow;
  onPerson: (id: Id) => void;
  /** The item had no Trakt ids, and its page has brought them. */
  onResolved: (fields: Partial<WatchItem>) => void;
  onBack?: () => void;
  onClose: () => void;
}

/** Everything about one movie, show or episode. What fails to load is left out. */
export function TitleSheet(props: TitleSheetProps) {
  const { item, tmdb, freeFilms, writing, renderRow, onPerson, onResolved, onBack, onClose } = props;
  const t = useTranslate();
  const page = useTitlePage(item, writing.again);
  const tmdbId = mainIds(item).tmdb ?? '';
  // Only `data` is read. Until it is there, the poster comes from the item alone, and the tagline
  // in the head and the offers are left out.
  const offers = useLoad(tmdb && tmdbId ? [tmdbId] : null, (signal) =>
    fetchWatchItem(readKind(item), tmdbId, signal),
  ).data;

  // Reads the item of the latest render without making it a dependency, so a changed item does not
  // run this again. An item with only a TMDB id takes the Trakt id once: after that resolvedFields
  // finds ids.trakt set and returns undefined.
  const resolve = useEffectEvent((answer: WatchTitlePage) => {
    const fields = resolvedFields(item, answer.title);
    if (fields) onResolved(fields);
  });
  // Both outcomes are undefined, so React gets no cleanup to call.
  useEffect(() => page && resolve(page), [page]);

  const title = mainTitle(item);
  const poster = item.poster || offers?.poster;
  // Undefined under the same condition that disables the mark key in WriteKeys, so FreeFilm cannot
  // mark an item that is watched already or has no ids.
  const markWatched = !item.watched && hasIds(item.ids) ? () => writing.write(watchedWrite(t, item)) : undefined;

  return (
    <Sheet
      label={title}
      className="watch-sheet"
      testId="watch-sheet"
      title={<span data-testid="watch-sheet-title">{title}</span>}
      onBack={onBack}
      backTestId="watch-back"
      onClose={onClose}
    >
      <div className="watch-sheet-head">
        <MediaArt src={poster} kind="film" shape="poster" />
        <div>
          <p>{dotted(episodeLine(t, item), item.year, item.runtime && t('media.watchRuntime', { n: item.runtime }))}</p>
          <p className="hint" data-testid="watch-sheet-genres">
            {formatItems(item.genres)}
          </p>
          {offers?.tagline && <p className="watch-tagline">{offers.tagline}</p>}
        </div>
      </div>
      {item.overview && (
        <p className="watch-prose" data-testid="watch-sheet-overview">
          {item.overview}
        </p>
      )}
      {offers && <WhereToWatch offers={offers} />}
      {item.kind === 'show' && item.ids.trakt ? (
        <Seasons show={item} traktId={item.ids.trakt} writing={writing} />
      ) : null}
      {page && (
        <WatchMorePage
          item={item}
          page={page}
          shownTagline={offers?.tagline}
          renderRow={renderRow}
          onPerson={onPerson}
        />
      )}
      <div className="watch-main-keys">
        <WriteKeys item={item} writing={writing} />
        <FreeFilm item={item} lookUp={freeFilms} onWatched={markWatched} />
        <StremioProgress id={stremioId(item)} />
      </div>
      <KeyRow>
        <OpenKeys item={item} page={page} offers={offers} poster={poster} />
        <Key onClick={() => onClose()}>{t('common.close')}</Key>
      </KeyRow>
    </Sheet>
  );
}
