/*
 * Shows one of the user's own lists as rows, cut down by genre and by the text in the box. Items
 * pass through the genre, the order and the text filter, then `ownLines` turns them into a flat
 * run of show heads and item rows for `NearRows`. Fold state and writes belong to the model, so
 * the rows call back into it.
 */
import { Search } from 'lucide-react';
import type { WatchItem } from '~/core/api/media/watch';
import { usePageNow } from '~/core/net/pageServer';
import { formatAgo } from '~/i18n/formatAgo';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { GroupHead, MediaRow, NearRows } from '~/media/ui/lists/MediaRow';
import { minSearchLength } from '~/media/ui/lists/search';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import type { OwnList } from './tools/vocabulary';
import type { WatchListModel } from './useWatchList';
import type { Writing } from './useWatchWriter';
import {
  episodeLine,
  isEpisode,
  itemKey,
  mainTitle,
  markedTitle,
  matchingTitles,
  type OwnLine,
  ofGenre,
  ownLines,
  sortTitles,
  titleWithYear,
  watchedWrite,
} from './watchItems';
import { Poster, RowKey } from './watchRows';

interface OwnRowProps {
  item: WatchItem;
  /** It stands under its show's head. */
  grouped: boolean;
  list: OwnList;
  now: number;
  writing: Writing;
  onOpen: (item: WatchItem) => void;
}

function OwnRow({ item, grouped, list, now, writing, onOpen }: OwnRowProps) {
  const t = useTranslate();
  const { runtime, left, plays = 0, watched } = item;
  const episode = episodeLine(t, item);
  // Under a show's head the episode line is the title, since the head names the show. Alone, the
  // row is titled by `mainTitle` and the episode moves to the line below.
  const episodeTitle = grouped ? episode : mainTitle(item);
  // `Date.parse` gives milliseconds and `now` is in seconds, hence the division. The badge counts
  // from `listed_at` on the watchlist and from `watched_at` on the other lists.
  const since = Date.parse(list === 'watchlist' ? item.listed_at : item.watched_at) / 1_000;
  const name = markedTitle(t, item);
  // The same write is what the queue is asked about and what the press sends, so the key waits for
  // its own tick and not for those of other rows.
  const tick = watchedWrite(t, item);
  return (
    <MediaRow
      testId="watch-row"
      art={<Poster src={item.poster} />}
      title={isEpisode(item) ? episodeTitle : titleWithYear(item)}
      titleKey={{ 'aria-label': t('media.watchAbout', { title: name }), onClick: () => onOpen(item) }}
      sub={dotted(
        !grouped && episode,
        runtime && t('media.watchRuntime', { n: runtime }),
        left && t('media.watchLeft', { n: left }),
        plays > 1 && t('media.plays', { n: plays }),
      )}
      badge={formatAgo(t, now - since)}
    >
      {list === 'next' && isEpisode(item) && (
        <RowKey
          label={t('media.watchMarkRow', { title: name })}
          pressed={watched || undefined}
          disabled={watched}
          busy={writing.isQueued(tick)}
          testId="watch-tick"
          onClick={() => writing.write(tick)}
        />
      )}
    </MediaRow>
  );
}

/**
 * The prefixes keep an item and a show with the same text apart, as `NearRows` needs unique keys.
 */
const keyOf = (line: OwnLine) => ('item' in line ? `item:${itemKey(line.item)}` : `show:${line.show}`);

/** The user's history, watchlist or next episodes. */
export function OwnRows({ model, onOpen }: { model: WatchListModel; onOpen: (item: WatchItem) => void }) {
  const t = useTranslate();
  const now = usePageNow(60);
  const { own, query, choices, writer, toggleSearch } = model;
  const { shown, list, sort, folded } = own;
  // While `shown` is undefined the whole chain runs on an empty list.
  const sorted = sortTitles(ofGenre(shown?.items ?? [], choices.ownGenre), sort);
  const rows = matchingTitles(sorted, query);
  // Set only when the unfiltered list itself is empty, so a filter that matches nothing gives the
  // general text and not `shown.reason`.
  const reason = shown?.items.length === 0 && shown.reason;
  const canSearch = query.trim().length >= minSearchLength;

  return (
    <>
      <LoadState
        // An answer about another list is not shown, but it ends the wait.
        of={{ ...own.load, data: own.load.loading ? shown : own.load.data }}
        empty={reason || (rows.length === 0 && t('media.watchEmpty'))}
        emptyTestId={reason ? 'watch-reason' : undefined}
        typed={reason ? '' : query}
        filtered={choices.ownGenre !== ''}
      />
      {canSearch && rows.length === 0 && (
        <Key data-testid="watch-search-trakt" onClick={() => toggleSearch()}>
          <Search size="1em" aria-hidden /> {t('media.watchSearchTrakt', { query: query.trim() })}
        </Key>
      )}
      <NearRows lines={ownLines(rows, sort, folded)} keyOf={keyOf}>
        {(line) =>
          'item' in line ? (
            <OwnRow {...line} list={list} now={now} writing={writer} onOpen={onOpen} />
          ) : (
            <GroupHead
              name={line.show}
              count={line.count}
              open={line.open}
              onToggle={() => own.toggleFold(line.show)}
            />
          )
        }
      </NearRows>
    </>
  );
}
