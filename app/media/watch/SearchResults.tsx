/*
 * Searches for the words in the box and lays the answer out as sections of titles, people and
 * lists. `useLoad` gets the kind and the trimmed words as its key and calls `search`, which asks
 * for everything at once and falls back to one kind. Titles are drawn by `renderRow`, a person
 * opens through `onPerson`, and a list switches the model's view to browsing it.
 */
import { searchWatch, searchWatchAll, type WatchSearchResults } from '~/core/api/media/watch';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import type { WatchKind } from '~/media/page/tabNames';
import { RowSection } from '~/media/ui/lists/MediaRow';
import { minSearchLength, searchDelayMs } from '~/media/ui/lists/search';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { kindWords } from './tools/vocabulary';
import type { WatchListModel } from './useWatchList';
import { useReloadAfterWrite } from './useWatchWriter';
import type { RenderRow } from './watchRows';
import { ListEntryRow, PersonRow } from './watchRows';

/** A server that can't search everything at once may still search one kind. */
async function search(kind: WatchKind, words: string, signal: AbortSignal): Promise<WatchSearchResults> {
  try {
    return await searchWatchAll(words, signal);
  } catch {
    // A cancelled search ends here, so it doesn't set off a second request. Other failures go on
    // to the narrower search, whose own error reaches the caller.
    signal.throwIfAborted();
    const { items } = await searchWatch(kind, words, signal);
    // For 'tv' the items go to `shows` and the other three stay empty, so the caller sees one
    // shape.
    return { movies: kind === 'movie' ? items : [], shows: kind === 'tv' ? items : [], people: [], lists: [] };
  }
}

interface SearchResultsProps {
  model: WatchListModel;
  renderRow: RenderRow;
  onPerson: (id: Id) => void;
}

/** The titles, people and lists that Trakt finds for the text in the box. */
export function SearchResults({ model: { kind, query, writer, show }, renderRow, onPerson }: SearchResultsProps) {
  const t = useTranslate();
  const words = query.trim();
  const isTooShort = words.length < minSearchLength;
  const found = useLoad(isTooShort ? null : [kind, words], (signal) => search(kind, words, signal), {
    debounceMs: searchDelayMs,
    keepPrevious: 'briefly',
  });
  useReloadAfterWrite(writer.again, found.reload);
  // This return stands after the hooks, which must run in the same order on every render.
  if (isTooShort) return <p className="load-state">{t(kindWords[kind].findHint)}</p>;

  const { movies = [], shows = [], people = [], lists = [] } = found.data ?? {};
  const isEmpty = movies.length + shows.length + people.length + lists.length === 0;
  // The keys let React keep both sections when their order changes with the kind.
  const titles = [
    <RowSection key="movie" heading={t('media.watchMovies')}>
      {movies.map(renderRow)}
    </RowSection>,
    <RowSection key="tv" heading={t('media.watchShows')}>
      {shows.map(renderRow)}
    </RowSection>,
  ];
  // An empty earlier answer is withheld while the next loads, so that it isn't taken for the
  // result of the new words.
  return (
    <>
      <LoadState of={isEmpty && found.loading ? { ...found, data: undefined } : found} empty={isEmpty} typed={words} />
      {kind === 'movie' ? titles : titles.toReversed()}
      <RowSection heading={t('media.watchPeople')}>
        {people.map((person) => (
          <PersonRow key={person.id} person={person} sub={person.known_for} onOpen={onPerson} />
        ))}
      </RowSection>
      <RowSection heading={t('media.watchLists')}>
        {lists.map((list) => (
          <ListEntryRow
            key={list.id}
            list={list}
            onOpen={() => show({ name: 'browse', mode: { name: 'list', list, from: list.mine ? 'mine' : 'popular' } })}
          />
        ))}
      </RowSection>
    </>
  );
}
