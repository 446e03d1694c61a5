/*
 * Puts together the sheet of one title and connects its parts. useTitlePage brings the page, a
 * second load brings the offers, and both are passed down to the sections, which are left out
 * while their data is missing. Writes from the keys, the seasons and the free film share one
 * `writing`, so its busy state holds for the keys here and its `again` value reaches the page
 * load. Ids found on the page travel up through onResolved, and the sheet itself keeps no state of
 * its own.
 */
import { Check } from 'lucide-react';
import { useEffect, useEffectEvent } from 'react';
import type { WatchItem } from '~/core/api/watch/watch';
import { fetchWatchItem, type WatchOffers, type WatchTitlePage } from '~/core/api/watch/watchTitles';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { dotted } from '~/lib/text';
import { openWatchPage } from '~/media/practice/page/practicePage';
import { MediaArt } from '~/media/ui/MediaArt';
import { OutsideKey } from '~/media/ui/OutsideKey';
import type { RenderRow } from '~/media/watch/FoundRow';
import { FreeFilm } from '~/media/watch/film/FreeFilm';
import { StremioProgress } from '~/media/watch/film/StremioProgress';
import type { Writing } from '~/media/watch/useWatchWriter';
import { episodeLine, hasIds, mainIds, mainTitle, watchedWrite, watchlistWrite } from '~/media/watch/watchItems';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Seasons } from './Seasons';
import { TrailerKey } from './TrailerKey';
import { offerLines, readKind, resolvedFields, stremioId, trailerOf } from './titleFacts';
import { useTitlePage } from './useTitlePage';
import { WatchMorePage } from './WatchMorePage';
import { WhereToWatch } from './WhereToWatch';
import './titleSheet.css';

/**
 * Both keys wait on the same busy flag, so while one write is under way the other key waits too.
 * Each write is built at the click, from the item as last rendered.
 */
function WriteKeys({ item, writing: { busy, write } }: { item: WatchItem; writing: Writing }) {
  const t = useTranslate();
  // The keys show what the item says and change nothing themselves. A new look after a click has
  // to come from a new item in the props.
  const { watched, on_watchlist: listed } = item;
  // A watched item cannot be unmarked here: its key stays as a disabled sign. It also needs ids of
  // its own, whereas the watchlist key is content with those that mainIds finds.
  return (
    <div className="watch-writes" data-testid="watch-sheet-writes">
      {item.kind !== 'show' && (
        <Key
          on={watched}
          aria-pressed={watched}
          disabled={watched || !hasIds(item.ids)}
          waits={busy}
          data-testid="watch-mark"
          onClick={() => write(watchedWrite(t, item))}
        >
          {watched && <Check size="1em" aria-hidden />} {t(watched ? 'media.watchWatched' : 'media.watchMark')}
        </Key>
      )}
      <Key
        look={listed ? 'plain' : 'primary'}
        on={listed}
        aria-pressed={listed}
        disabled={!hasIds(mainIds(item))}
        waits={busy}
        data-testid="watch-list-toggle"
        onClick={() => write(watchlistWrite(t, item, !listed))}
      >
        {t(listed ? 'media.watchListRemove' : 'media.watchListAdd')}
      </Key>
    </div>
  );
}

interface OpenKeysProps {
  item: WatchItem;
  page: WatchTitlePage | undefined;
  offers: WatchOffers | undefined;
  poster: string | undefined;
}

/** The ways to see a title elsewhere: its trailer, other apps, all offers, and Trakt. */
function OpenKeys({ item, page, offers, poster }: OpenKeysProps) {
  const t = useTranslate();
  const title = mainTitle(item);
  // May change as loads finish: an address from the offers gives way to the page's own trailer
  // once that is known.
  const trailer = trailerOf(page, offers);
  // Ends up falsy without offers, without a single offer line or without a link, and the key is
  // then left out.
  const allOffers = offers && offerLines(offers).length > 0 && offers.where?.link;
  // What the opened page is told about the title. The id has the form "watch:kind:id", the same
  // that StremioProgress is given below to pick out its records.
  const watched = { id: stremioId(item), title, sub: episodeLine(t, item), poster };
  // Only entries of open_in without a kind become keys. An entry with an empty label is named by
  // its id.
  return (
    <>
      {trailer && <TrailerKey {...trailer} title={title} />}
      {page?.open_in
        .filter(({ kind }) => !kind)
        .map((entry) => (
          <Key
            key={entry.id}
            data-testid="watch-open-in"
            data-id={entry.id}
            onClick={() => openWatchPage(entry, watched)}
          >
            {t('media.watchOpenIn', { name: entry.label || entry.id })}
          </Key>
        ))}
      {allOffers && <OutsideKey url={allOffers}>{t('media.watchWhereOpen')}</OutsideKey>}
      {hasIds(item.ids) && item.url && (
        <OutsideKey url={item.url} testId="watch-open-trakt">
          {t('media.watchOpenTrakt')}
        </OutsideKey>
      )}
    </>
  );
}

interface TitleSheetProps {
  item: WatchItem;
  /** The server can tell where to watch. */
  tmdb: boolean;
  /**
   * Handed to FreeFilm as `lookUp`; the component is drawn either way.
   */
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
  // A change of `again` is what tells the hook that a write has been made.
  const page = useTitlePage(item, writing.again);
  // Empty when there is no TMDB id. The offers are asked for by this id alone, so the load key
  // below becomes null, just as it does when `tmdb` is false.
  const tmdbId = mainIds(item).tmdb ?? '';
  const offers = useLoad(tmdb && tmdbId ? [tmdbId] : null, (signal) =>
    fetchWatchItem(readKind(item), tmdbId, signal),
  ).data;

  // Sees the current item and callback although the effect below depends on the page alone. With
  // the item as a dependency, the ids handed up would run the effect once more as soon as they
  // came back in the props.
  const resolve = useEffectEvent((answer: WatchTitlePage) => {
    const fields = resolvedFields(item, answer.title);
    if (fields) onResolved(fields);
  });
  // Runs for each new answer, reloads included. That does no harm once the item has a Trakt id or
  // a slug, because resolvedFields then returns undefined and onResolved is not called.
  useEffect(() => page && resolve(page), [page]);

  const title = mainTitle(item);
  // The item's poster wins even after the offers have loaded, so the picture does not change under
  // the reader. An empty string counts as missing.
  const poster = item.poster || offers?.poster;
  // FreeFilm gets a handler only when marking is possible: the item is unwatched and has ids. This
  // repeats the condition on the mark key above, so change the two together.
  const markWatched = !item.watched && hasIds(item.ids) ? () => writing.write(watchedWrite(t, item)) : undefined;

  // Seasons needs the Trakt id, so a show without one has no season list until onResolved has led
  // to an item that carries it. The offers' tagline is passed to WatchMorePage so that the same
  // line is not printed twice.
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
            {item.genres.join(', ')}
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
