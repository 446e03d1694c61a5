import { useState } from 'react';
import type { WatchItem } from '~/core/api/watch/watch';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import type { Id } from '~/lib/data/fields';
import type { WatchKind } from '~/media/page/tabNames';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { WatchBrowse } from './browse/WatchBrowse';
import { FoundRow, type RenderRow } from './FoundRow';
import { DiscoverRows } from './list/DiscoverRows';
import { OwnRows } from './list/OwnRows';
import { SearchResults } from './list/SearchResults';
import { useWatchList } from './list/useWatchList';
import { WatchTools } from './list/WatchTools';
import { WatchPersonSheet } from './person/WatchPersonSheet';
import { WatchToast } from './WatchToast';
import './watchList.css';

const LazyTitleSheet = lazyPart(async () => (await import('./title/TitleSheet')).TitleSheet);

type OpenSheet = { item: WatchItem } | { person: Id };

/** The user's movies or shows, with the search, the discover lists and the sheets of titles and people. */
export function WatchList({ kind, seedQuery }: { kind: WatchKind; seedQuery?: string }) {
  const t = useTranslate();
  const model = useWatchList(kind, seedQuery);
  // The last one shows; Back returns to the one before it.
  const [sheets, setSheets] = useState<OpenSheet[]>([]);
  const { writer, own, show } = model;
  const { view } = model.choices;
  const label = t(kind === 'movie' ? 'media.watchMovies' : 'media.watchShows');

  const openTitle = (item: WatchItem) => setSheets((open) => [...open, { item }]);
  const openPerson = (person: Id) => setSheets((open) => [...open, { person }]);
  const current = (item: WatchItem) => ({ ...item, ...writer.changesOf(item) });
  const renderRow: RenderRow = (item) => (
    <FoundRow key={`${item.id} ${item.role}`} item={current(item)} writing={writer} onOpen={openTitle} />
  );

  const sheet = sheets.at(-1);
  const sheetProps = {
    renderRow,
    onBack: sheets.length > 1 ? () => setSheets(sheets.slice(0, -1)) : undefined,
    onClose: () => setSheets([]),
  };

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
