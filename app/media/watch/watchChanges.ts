import type { TitleIds, WatchAction, WatchItem, WatchOwnList } from '~/core/api/media/watch';
import { changesByList } from '~/core/net/routing/changesByList';
import { shownServer } from '~/core/net/routing/serviceServers';

/** What was changed here in the user's own lists. */
export const ownListChanges = changesByList<WatchOwnList>();

/** Each catalogue numbers its titles, and an answer need not name them all. */
const isSame = (one: TitleIds, other: TitleIds) =>
  (['trakt', 'slug', 'tmdb', 'imdb'] as const).some((name) => one[name] && one[name] === other[name]);

type ItemsChange = (items: WatchItem[]) => WatchItem[];

/** What a write does to each of the user's own lists. `item` is the title that it is about, as far as that is known. */
function changedLists({ action, ids }: WatchAction, item?: WatchItem): Record<string, ItemsChange> {
  const has = (items: WatchItem[]) => items.some((one) => isSame(one.ids, ids));
  const without: ItemsChange = (items) => items.filter((one) => !isSame(one.ids, ids));
  const now = new Date().toISOString();
  const withIt =
    (marks: Partial<WatchItem>): ItemsChange =>
    (items) =>
      has(items) || !item || !isSame(item.ids, ids) ? items : [{ ...item, ...marks }, ...items];
  const marked =
    (watched: boolean): ItemsChange =>
    (items) =>
      items.map((one) => (isSame(one.ids, ids) ? { ...one, watched } : one));
  switch (action) {
    case 'watchlist':
      return { watchlist: withIt({ on_watchlist: true, listed_at: now }) };
    case 'unwatchlist':
      return { watchlist: without };
    case 'watched':
      return { recent: withIt({ watched: true, watched_at: now }), next: marked(true) };
    case 'unwatched':
      return { recent: without, next: marked(false) };
    default:
      return {};
  }
}

/** Sends a write, and shows what it does to the user's own lists until those have it. */
export function changeOwnLists<A>(body: WatchAction, item: WatchItem | undefined, send: () => Promise<A>): Promise<A> {
  const kind = body.kind === 'movie' ? 'movie' : 'tv';
  const at = shownServer('/watch');
  return Object.entries(changedLists(body, item)).reduce(
    (sendRest, [list, change]) =>
      () =>
        ownListChanges.make(`${kind} ${list}`, at, (read) => ({ ...read, items: change(read.items) }), sendRest),
    send,
  )();
}
