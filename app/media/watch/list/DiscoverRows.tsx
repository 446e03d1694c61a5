/*
 * Turns the loaded discover page into rows: it drops watched titles where the page asks for that,
 * sorts the rest, narrows them by the typed text, and adds a key for the next page and the
 * source's credit. The rows are worked out anew on each render and aren't stored.
 */
import { LoadMoreKey } from '~/media/ui/lists/LoadMoreKey';
import { MediaRows } from '~/media/ui/rows/MediaRow';
import type { RenderRow } from '~/media/watch/FoundRow';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { matchingTitles, sortTitles, withNextPage } from './rows';
import type { WatchListModel } from './useWatchList';

interface DiscoverRowsProps {
  model: WatchListModel;
  /** The server has already searched these by the text in the box. */
  searched: boolean;
  renderRow: RenderRow;
}

/** The titles of a discover list. */
export function DiscoverRows({ model: { discover, query, choices, writer }, searched, renderRow }: DiscoverRowsProps) {
  const { load, fetchPage } = discover;
  // The old page is withheld during a load, so its titles don't stand under a choice they don't
  // belong to.
  const page = load.loading ? undefined : load.data;
  // Whether a title is watched is asked of the writer, not read from the item.
  const unwatched = page?.items.filter((item) => !(page.hide_watched && writer.changesOf(item)?.watched)) ?? [];
  // Text the server has searched by isn't applied again, since a match it found need not contain
  // that text in its title or show.
  const rows = matchingTitles(sortTitles(unwatched, choices.discoverSort), searched ? '' : query);
  return (
    <>
      <LoadState of={{ ...load, data: page }} empty={rows.length === 0} typed={query} filtered />
      <MediaRows data-testid="watch-discover">{rows.map(renderRow)}</MediaRows>
      {page && (
        <LoadMoreKey
          load={load}
          action={writer.action}
          fetchPage={fetchPage}
          append={withNextPage}
          testId="watch-more"
        />
      )}
      {page?.attribution && (
        <p className="watch-credit" data-testid="watch-discover-credit">
          {page.attribution}
        </p>
      )}
    </>
  );
}
