/*
 * Pages through three sources behind one shape: the calendar, the overview of lists and the titles
 * of one list. `fetchPage` picks the request by mode, `withNextPage` joins a further page to those
 * shown, and `BrowseView` filters and renders what has loaded. Moving between the lists and a list
 * goes through `onMode`, and the new mode gives the view a new key, which drops the old pages.
 */
import {
  fetchWatchCalendar,
  fetchWatchListItems,
  fetchWatchLists,
  type WatchItem,
  type WatchListEntry,
} from '~/core/api/media/watch';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { WatchKind } from '~/media/page/tabNames';
import { ListBackKey, LoadMoreKey } from '~/media/ui/lists/listKeys';
import { MediaRow, MediaRows } from '~/media/ui/lists/MediaRow';
import { byId, lastPageOf, withNew } from '~/media/ui/lists/pages';
import { textFilter } from '~/media/ui/lists/search';
import { catalogDate } from '~/media/ui/times';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import type { BrowseMode } from './tools/vocabulary';
import { useReloadAfterWrite } from './useWatchWriter';
import { episodeLine, firstGenres, itemKey, mainTitle, matchingTitles } from './watchItems';
import { ListEntryRow, Poster, type RenderRow } from './watchRows';

/** The pages loaded so far, of either lists or titles. */
interface Browsed {
  lists: WatchListEntry[];
  items: WatchItem[];
  /**
   * The last page loaded, as `withNextPage` takes it from the newer one.
   */
  page: number;
  more: boolean;
}

async function fetchPage(kind: WatchKind, mode: BrowseMode, page: number, signal?: AbortSignal): Promise<Browsed> {
  // The answer is spread over these defaults, so a field it lacks stays empty and `more` stays
  // false. `page` comes last and holds the number that was asked for.
  const none = { lists: [], items: [], more: false };
  // The calendar is asked for without a page number.
  if (mode.name === 'calendar') return { ...none, ...(await fetchWatchCalendar(kind, signal)), page };
  if (mode.name === 'lists') return { ...none, ...(await fetchWatchLists(mode.which, page, signal)), page };
  return { ...none, ...(await fetchWatchListItems(mode.list.id, mode.list.mine, page, signal)), page };
}

/**
 * `page` and `more` come from the newer page, while the rows of both are joined by `byId` or
 * `itemKey`.
 */
const withNextPage = (shown: Browsed, next: Browsed): Browsed => ({
  ...next,
  lists: withNew(shown.lists, next.lists, byId),
  items: withNew(shown.items, next.items, itemKey),
});

const matchingLists = textFilter(({ name }: WatchListEntry) => [name]);

/**
 * The `||` also passes over empty text: without an episode line the genres show, and without
 * `first_aired` the badge takes `released`.
 */
function CalendarRow({ item }: { item: WatchItem }) {
  const t = useTranslate();
  return (
    <MediaRow
      testId="watch-calendar-row"
      art={<Poster src={item.poster} />}
      title={mainTitle(item)}
      sub={episodeLine(t, item) || firstGenres(item)}
      badge={catalogDate(item.first_aired || item.released, { weekday: 'short', day: 'numeric', month: 'short' })}
    />
  );
}

interface WatchBrowseProps {
  kind: WatchKind;
  mode: BrowseMode;
  /** Filters the rows that have loaded. */
  query: string;
  again: number;
  renderRow: RenderRow;
  onMode: (mode: BrowseMode) => void;
}

function BrowseView({ kind, mode, query, again, renderRow, onMode }: WatchBrowseProps) {
  const t = useTranslate();
  // The mode isn't in the key of this load, because a new mode mounts a new view through
  // `identityOf`. The kind is in it, since it can change while the view stays.
  const load = useLoad([kind], (signal) => fetchPage(kind, mode, 1, signal));
  useReloadAfterWrite(again, () => {
    // The first page alone would take the others away from the reader. The marks show without it.
    if (!load.data || lastPageOf(load.data) === 1) load.reload();
  });
  const lists = matchingLists(load.data?.lists ?? [], query);
  const items = matchingTitles(load.data?.items ?? [], query);
  const nothing = t(mode.name === 'calendar' ? 'media.watchCalendarNone' : 'media.watchListsNone');

  return (
    <div className="watch-view" data-testid="watch-browse">
      {mode.name === 'list' && (
        <ListBackKey
          label={mode.list.name}
          testId="watch-list-back"
          onBack={() => onMode({ name: 'lists', which: mode.from })}
        />
      )}
      <LoadState of={load} empty={lists.length + items.length === 0 && nothing} typed={query} />
      {mode.name === 'lists' && (
        <MediaRows>
          {lists.map((list) => (
            <ListEntryRow key={list.id} list={list} onOpen={() => onMode({ name: 'list', list, from: mode.which })} />
          ))}
        </MediaRows>
      )}
      {mode.name === 'list' && <MediaRows data-testid="watch-list-items">{items.map(renderRow)}</MediaRows>}
      {mode.name === 'calendar' && (
        <MediaRows data-testid="watch-calendar">
          {items.map((item) => (
            <CalendarRow key={item.id} item={item} />
          ))}
        </MediaRows>
      )}
      <LoadMoreKey
        load={load}
        fetchPage={(page) => fetchPage(kind, mode, page)}
        append={withNextPage}
        testId="watch-browse-more"
      />
    </div>
  );
}

/**
 * The calendar gives 'calendar', a list with id 7 gives 'list:7', and the lists under 'mine' give
 * 'lists:mine'. `from` is left out, because where Back leads doesn't change which titles are
 * loaded.
 */
function identityOf(mode: BrowseMode): string {
  if (mode.name === 'calendar') return mode.name;
  return `${mode.name}:${mode.name === 'list' ? mode.list.id : mode.which}`;
}

/** Trakt's lists, the titles of one of them, or the release calendar. Each starts afresh at its first page. */
export const WatchBrowse = (props: WatchBrowseProps) => <BrowseView key={identityOf(props.mode)} {...props} />;
