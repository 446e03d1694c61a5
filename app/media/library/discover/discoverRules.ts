import type { DiscoveredMusic, DiscoverPage } from '~/core/api/media/musicCatalog';
import { byId, withNew } from '~/media/ui/lists/pages';

/** The next page's answer with the rows so far, and without those of them that it repeats. */
export const appendPage = (shown: DiscoverPage, next: DiscoverPage): DiscoverPage => ({
  ...next,
  items: withNew(shown.items, next.items, byId),
});

export function filterDiscovered(items: DiscoveredMusic[], query: string): DiscoveredMusic[] {
  const text = query.trim().toLowerCase();
  return items.filter(({ title, artist, album }) => `${title} ${artist} ${album}`.toLowerCase().includes(text));
}

/** How an action names a row to the server, which looks a song up when it has no address. */
export const songFields = ({ uri, artist, title }: DiscoveredMusic) => (uri ? { uri } : { find: { artist, title } });

export const fullTitle = ({ artist, title }: DiscoveredMusic) => [artist, title].filter(Boolean).join(' – ');
