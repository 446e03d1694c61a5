import { lazyPart } from '~/lib/async/lazyPart';
import type { LibraryModel, LibraryView } from './model/LibraryModel';

const DiscoverList = lazyPart(async () => (await import('./discover/DiscoverList')).DiscoverList);
const MusicSearch = lazyPart(async () => (await import('./discover/MusicSearch')).MusicSearch);
const PodcastBrowse = lazyPart(async () => (await import('./podcasts/PodcastBrowse')).PodcastBrowse);

/** Music or podcasts beyond the user's own: the chosen list of their catalogue, or else a search of it. */
export function CatalogView({ model, view }: { model: LibraryModel; view: LibraryView }) {
  const { query, hidePlayed } = view;
  const catalog = view.searching ? undefined : view.catalog;
  if (model.kind === 'podcast') {
    if (!catalog) return <PodcastBrowse key="search" list="search" q={query} />;
    const { list, genre } = catalog;
    return <PodcastBrowse key={list.id} list={list.id} q={query} genre={genre} onOffer={model.takeCatalogOffer} />;
  }
  if (!catalog) return <MusicSearch q={query} />;
  return (
    <DiscoverList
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
