/*
 * Puts together the page for one kind: the tools, a toast for writes, the current view and a sheet
 * on top. `useWatchList` supplies the view, the query and the writer, and `view.name` decides
 * which view is rendered. Search, discover, browse and the sheets share one `renderRow`, which
 * lays the writer's changes over the server's item, so a mark shows without a reload. The open
 * sheets form a stack that is kept here.
 */
import { useState } from 'react';
import type { WatchItem } from '~/core/api/media/watch';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import type { Id } from '~/lib/data/fields';
import { kindLabels, type WatchKind } from '~/media/page/tabNames';
import { LoadMoreKey } from '~/media/ui/lists/listKeys';
import { MediaRows } from '~/media/ui/lists/MediaRow';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Toast } from '~/shell/ui/feedback/Toast';
import { OwnRows } from './OwnRows';
import { SearchResults } from './SearchResults';
import { WatchPersonSheet } from './sheets/WatchPersonSheet';
import { WatchTools } from './tools/WatchTools';
import { useWatchList, type WatchListModel } from './useWatchList';
import type { WatchWriter } from './useWatchWriter';
import { WatchBrowse } from './WatchBrowse';
import { itemKey, matchingTitles, sortTitles, withNextPage } from './watchItems';
import { FoundRow, type RenderRow } from './watchRows';
import './watchList.css';

/**
 * The dynamic import keeps the sheet's code apart from this module, and the callback picks its
 * named export.
 */
const LazyTitleSheet = lazyPart(async () => (await import('./sheets/TitleSheet')).TitleSheet);

/** How the last write went. It floats, since the key that was pressed may be far down the list or in a sheet. */
function WatchToast({ writer: { queue, toast } }: { writer: WatchWriter }) {
  // An error takes the place of the text of a write that worked.
  if (queue.error) {
    return (
      <Toast floating failed testId="watch-error" onDismiss={queue.forgetError}>
        {queue.error.message}
      </Toast>
    );
  }
  if (!toast) return null;
  // Undo is held back while jobs are queued, and comes back once the queue is empty if the toast
  // is still there.
  return (
    <Toast floating testId="watch-done" undoTestId="watch-undo" onUndo={queue.busy ? undefined : toast.undo}>
      {toast.text}
    </Toast>
  );
}

interface DiscoverRowsProps {
  model: WatchListModel;
  /** The server has already searched these by the text in the box. */
  searched: boolean;
  renderRow: RenderRow;
}

/** The titles of a discover list. */
function DiscoverRows({ model: { discover, query, choices, writer }, searched, renderRow }: DiscoverRowsProps) {
  const { load, fetchPage } = discover;
  const page = load.loading ? undefined : load.data;
  // Where the list hides watched titles, one marked watched here is dropped at once; otherwise it
  // stays.
  const unwatched = page?.items.filter((item) => !(page.hide_watched && writer.changesOf(item)?.watched)) ?? [];
  // Rows that the server has searched aren't matched again, since it may find a title by words
  // that the title doesn't hold.
  const rows = matchingTitles(sortTitles(unwatched, choices.discoverSort), searched ? '' : query);
  /** What was marked watched has left the server's pages, too, so what began the next one now ends the last one. */
  const fetchNext = async (number: number) => {
    // Equal lengths mean that nothing was hidden and the pages haven't shifted. Otherwise, with 20
    // titles a page and 3 marked on page 1, the old titles 21 to 23 now end page 1, and page 2
    // begins at 24. So page 1 is fetched again along with page 2, and the other fields come from
    // `next`.
    if (unwatched.length === page?.items.length) return fetchPage(number);
    const [last, next] = await Promise.all([fetchPage(number - 1), fetchPage(number)]);
    return { ...next, items: [...last.items, ...next.items] };
  };
  return (
    <>
      <LoadState of={{ ...load, data: page }} empty={rows.length === 0} typed={query} filtered />
      <MediaRows data-testid="watch-discover">{rows.map(renderRow)}</MediaRows>
      {page && <LoadMoreKey load={load} fetchPage={fetchNext} append={withNextPage} testId="watch-more" />}
      {page?.attribution && (
        <p className="watch-credit" data-testid="watch-discover-credit">
          {page.attribution}
        </p>
      )}
    </>
  );
}

type OpenSheet = { item: WatchItem } | { person: Id };

/** The user's movies or shows, with the search, the discover lists and the sheets of titles and people. */
export function WatchList({ kind, seedQuery }: { kind: WatchKind; seedQuery?: string }) {
  const t = useTranslate();
  const model = useWatchList(kind, seedQuery);
  // The last one shows; Back returns to the one before it.
  const [sheets, setSheets] = useState<OpenSheet[]>([]);
  const { writer, own, show } = model;
  const { view } = model.choices;
  const label = t(kindLabels[kind]);

  // Opening adds to the stack, so a title opened from a person's sheet leads back to that person.
  const openTitle = (item: WatchItem) => setSheets((open) => [...open, { item }]);
  const openPerson = (person: Id) => setSheets((open) => [...open, { person }]);
  // The stack keeps an item as it was when opened, so the marks are laid over it at each render.
  const current = (item: WatchItem) => ({ ...item, ...writer.changesOf(item) });
  // The role is in the key because a person's credits may name one title more than once.
  const renderRow: RenderRow = (item) => (
    <FoundRow key={`${itemKey(item)} ${item.role}`} item={current(item)} writing={writer} onOpen={openTitle} />
  );

  const sheet = sheets.at(-1);
  // Back drops the top sheet and exists from the second sheet on. Closing empties the whole stack.
  const sheetProps = {
    renderRow,
    onBack: sheets.length > 1 ? () => setSheets(sheets.slice(0, -1)) : undefined,
    onClose: () => setSheets([]),
  };

  // The stack's depth is the sheet's key, so a title opened from another title gets a fresh sheet
  // and not the state of the one below. `own.load` also carries `tmdb` and `free_films` for the
  // title sheet, and its error shows outside the own view too.
  return (
    <section className="watch-view" aria-label={label} data-testid={`watch-${kind}`}>
      <WatchTools model={model} label={label} />
      <WatchToast writer={writer} />
      {view.name !== 'own' && own.load.error && <LoadState of={own.load} />}
      {view.name === 'own' && <OwnRows model={model} onOpen={openTitle} />}
      {view.name === 'search' && <SearchResults model={model} renderRow={renderRow} onPerson={openPerson} />}
      {view.name === 'discover' && <DiscoverRows model={model} searched={view.list === 'free'} renderRow={renderRow} />}
      {view.name === 'browse' && (
        <WatchBrowse
          kind={kind}
          mode={view.mode}
          query={model.query}
          again={writer.again}
          renderRow={renderRow}
          onMode={(mode) => show({ name: 'browse', mode })}
        />
      )}
      {sheet && 'person' in sheet && (
        <WatchPersonSheet key={sheets.length} id={sheet.person} again={writer.again} {...sheetProps} />
      )}
      {sheet && 'item' in sheet && (
        <LazyTitleSheet
          key={sheets.length}
          item={current(sheet.item)}
          tmdb={own.load.data?.tmdb ?? false}
          freeFilms={own.load.data?.free_films ?? false}
          writing={writer}
          onPerson={openPerson}
          onResolved={(fields) => writer.change(sheet.item, fields)}
          {...sheetProps}
        />
      )}
    </section>
  );
}
