import type { DiscoveredMusic, DiscoverPage } from '~/core/api/media/musicCatalog';
import { byId, withNew } from '~/media/ui/lists/pages';
import { textFilter } from '~/media/ui/lists/search';

/** The next page's answer with the rows so far, and without those of them that it repeats. */
export const appendPage = (shown: DiscoverPage, next: DiscoverPage): DiscoverPage => ({
  ...next,
  items: withNew(shown.items, next.items, byId),
});

export const matchingMusic = textFilter(({ title, artist, album }: DiscoveredMusic) => [title, artist, album]);
export const matchingPlaylists = textFilter(({ title }: DiscoverPage['playlists'][number]) => [title]);

/** How an action names a row to the server, which looks a song up when it has no address. */
export const songFields = ({ uri, artist, title }: DiscoveredMusic) => (uri ? { uri } : { find: { artist, title } });

export const fullTitle = ({ artist, title }: DiscoveredMusic) => [artist, title].filter(Boolean).join(' – ');
