/*
 * Holds the state behind the watch tab of one kind and hands it out as a single model. The choices
 * come from a store per kind, but a view that isChoice turns down, such as the search, only lies
 * over the stored one until it is left. These merged choices and the typed words drive the
 * discover list, while the user's own list keeps its list and sort under separate keys. A write
 * raises the writer's count, which loads the own list again, and the genres of that answer may in
 * turn clear the chosen genre.
 */
import { useState } from 'react';
import { discoverWatch, fetchFreeFilms, fetchWatchList } from '~/core/api/media/watch';
import { useReadingOn } from '~/devices/useReadingOn';
import { useLoad } from '~/lib/async/useLoad';
import { useSettled } from '~/lib/clock';
import { toggled } from '~/lib/data/lists';
import { useStore } from '~/lib/store';
import { useTyped } from '~/media/page/mediaContext';
import type { WatchKind } from '~/media/page/tabNames';
import { minSearchLength, searchDelayMs } from '~/media/ui/lists/search';
import { useMediaChoice } from '~/media/ui/mediaChoice';
import { useServiceServer } from '~/shell/controls/servers/serviceServer';
import { isChoice, type WatchChoices, type WatchView, watchChoices, withView } from './tools/choices';
import { kindWords, offeredOwnLists } from './tools/vocabulary';
import { useReloadAfterWrite, useWatchWriter } from './useWatchWriter';
import { ownListChanges } from './watchChanges';

/** The user's own list, with its stored choices. `onGenres` learns the genres of every answer. */
function useOwnList(kind: WatchKind, again: number, onGenres: (genres: string[]) => void) {
  const { lists, sorts } = kindWords[kind];
  const [list, setList] = useMediaChoice(`mivora.media.watch.list.${kind}`, lists, 'recent');
  const [sort, setSort] = useMediaChoice(`mivora.media.watch.sort.${kind}`, sorts, sorts[0]);
  const [folded, setFolded] = useState<string[]>([]);
  const toggleFold = (show: string) => setFolded(toggled(folded, show));
  const server = useServiceServer('/watch');
  // changeOwnLists files its changes under the same words, such as "tv next". Any other spelling
  // here would leave a fresh write out of the rows.
  const name = `${kind} ${list}`;
  const load = useLoad(
    [kind, list],
    async (signal) => {
      const answer = await ownListChanges.read(name, server, () => fetchWatchList(kind, list, signal));
      // An aborted read no longer counts, so its genres must not clear the chosen one.
      if (!signal.aborted) onGenres(answer.genres);
      return answer;
    },
    // What the server offers stays in the menu while another list loads.
    { keepPrevious: true },
  );
  const readOn = useReadingOn(load);
  useReloadAfterWrite(again, () => {
    load.reload();
    // Only the server knows which episode comes next, and it may be behind.
    if (list === 'next') readOn();
  });
  // With keepPrevious the data may still be the answer for the list before. On the way from recent
  // to next it says "recent", so nothing is passed on until "next" has answered; otherwise the
  // changes of one list would be laid over the rows of another.
  const answered = load.data?.kind === kind && load.data.list === list ? load.data : undefined;
  const shown = ownListChanges.useOver(name, server, answered);
  // Read from load.data and not from answered, so the menu keeps its entries during a switch. An
  // answer for shows that names next adds nothing for movies, as offeredOwnLists drops what the
  // kind lacks.
  const offered = offeredOwnLists(kind, load.data?.lists);
  return { list, setList, sort, setSort, folded, toggleFold, load, shown, offered };
}

/** The chosen discover list, page by page. */
function useDiscover(kind: WatchKind, { view, genre, years, filters }: WatchChoices, query: string) {
  const [hidden, setHidden] = useMediaChoice('mivora.media.watch.hideWatched', ['1', '0'], '1');
  const [offered, setOffered] = useState<string[]>([]);
  // The words can become part of the key below, so unsettled ones would change it with each
  // letter.
  const words = useSettled(query.trim(), searchDelayMs);

  // Empty in each view but discover, which makes the key below null.
  const list = view.name === 'discover' ? view.list : '';
  const common = { hideWatched: hidden === '1', genre, year: years };
  // Only the free list sends the words. Those shorter than minSearchLength go out as an empty
  // text, so the first letters leave the key as it is.
  const options =
    list === 'free'
      ? { ...common, q: words.length >= minSearchLength ? words : '' }
      : { ...common, filters, service: 'service' in view ? view.service.id : undefined };

  const fetchPage = async (page: number, signal?: AbortSignal) => {
    if (list === 'free') return fetchFreeFilms({ ...options, page }, signal);
    const answer = await discoverWatch(kind, list, { ...options, page }, signal);
    // An answer that names no lists must not wipe out the names known from an earlier one.
    if (answer.lists.length > 0) setOffered(answer.lists);
    return answer;
  };
  // The options are a new object on each render; as text, equal options give an equal key.
  const key = list ? [kind, list, JSON.stringify(options)] : null;
  const load = useLoad(key, (signal) => fetchPage(1, signal), { keepPrevious: true });
  const toggleHideWatched = () => setHidden(hidden === '1' ? '0' : '1');
  return { load, fetchPage, offered, hideWatched: common.hideWatched, toggleHideWatched };
}

/** Everything that the watch tab knows: its choices, its lists and its writes. */
export function useWatchList(kind: WatchKind, seedQuery = '') {
  const [query, setQuery] = useTyped('find', seedQuery);
  const [search, setSearch] = useTyped('search', seedQuery && '1');
  const stored = watchChoices[kind];
  const chosen = useStore(stored);
  const [passing, setPassingView] = useState<WatchView | undefined>(search ? { name: 'search' } : undefined);
  // The state above starts from the search flag, so both have to change together.
  const setPassing = (view?: WatchView) => {
    setPassingView(view);
    setSearch(view?.name === 'search' ? '1' : '');
  };
  const choices: WatchChoices = passing ? { ...chosen, view: passing } : chosen;
  const writer = useWatchWriter();
  // A genre that the new answer lacks is dropped: with "drama" chosen and only "comedy" in the
  // answer, ownGenre becomes empty. Otherwise the same object goes back, unchanged.
  const own = useOwnList(kind, writer.again, (genres) =>
    stored.set((now) => (!now.ownGenre || genres.includes(now.ownGenre) ? now : { ...now, ownGenre: '' })),
  );
  const discover = useDiscover(kind, choices, query);
  const isSearching = choices.view.name === 'search';
  const choose = ({ view = choices.view, ...change }: Partial<WatchChoices>) => {
    // The words of a search are no filter for the list that is chosen instead.
    if (isSearching && view !== passing) setQuery('');
    // A view that can be stored ends the passing one. Any other lies on top, and the stored view
    // stays as it was, ready for when the search closes. A change without a view, such as a genre
    // picked during a search, keeps the search open.
    setPassing(isChoice(view) ? undefined : view);
    stored.set((now) => ({ ...now, ...change, view: isChoice(view) ? view : now.view }));
  };
  const show = (view: WatchView) => choose(withView(choices, view));
  /** Searches Trakt for the words in the box, or filters the chosen list by them. */
  const toggleSearch = () => setPassing(isSearching ? undefined : { name: 'search' });
  return { kind, query, setQuery, choices, choose, show, isSearching, toggleSearch, writer, own, discover };
}

export type WatchListModel = ReturnType<typeof useWatchList>;
