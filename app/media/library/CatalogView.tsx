/*
 * Picks which catalogue component stands in the library, from the model's kind and the current
 * view. Podcasts go to one browser for both lists and search, while other kinds have separate
 * components for the two. The components are loaded lazily, and what the user picks in them goes
 * back through callbacks of the model.
 */
import { lazyPart } from '~/lib/async/lazyPart';
import type { LibraryModel, LibraryView } from './model/LibraryModel';

const LazyDiscoverList = lazyPart(async () => (await import('./discover/DiscoverList')).DiscoverList);
const LazyMusicSearch = lazyPart(async () => (await import('./discover/MusicSearch')).MusicSearch);
const LazyPodcastBrowse = lazyPart(async () => (await import('./podcasts/PodcastBrowse')).PodcastBrowse);

/** Music or podcasts beyond the user's own: the chosen list of their catalogue, or else a search of it. */
export function CatalogView({ model, view }: { model: LibraryModel; view: LibraryView }) {
  const { query, hidePlayed } = view;
  // A running search hides the chosen list for this render without changing the view, so the list
  // is back once `searching` is false.
  const catalog = view.searching ? undefined : view.catalog;
  if (model.kind === 'podcast') {
    if (!catalog) return <LazyPodcastBrowse key="search" list="search" q={query} />;
    const { list, genre } = catalog;
    // The key is the list's id, so another list, or the search, mounts afresh instead of
    // inheriting state.
    return <LazyPodcastBrowse key={list.id} list={list.id} q={query} genre={genre} onOffer={model.takeCatalogOffer} />;
  }
  if (!catalog) return <LazyMusicSearch q={query} />;
  return (
    <LazyDiscoverList
      list={catalog.list.id}
      genre={catalog.genre}
      playlist={catalog.playlist}
      hidePlayed={hidePlayed}
      query={query}
      onPlaylist={model.choosePlaylist}
      onOffer={model.takeCatalogOffer}
    />
  );
}
