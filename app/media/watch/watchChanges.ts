import type { TitleIds, WatchAction, WatchItem, WatchOwnList } from '~/core/api/media/watch';
import type { SeasonProgress } from '~/core/api/media/watchTitles';
import { changesByList } from '~/core/net/routing/changesByList';
import { shownServer } from '~/core/net/routing/serviceServers';

/** What was changed here in the user's own lists. */
export const ownListChanges = changesByList<WatchOwnList>();

/** Each catalogue numbers its titles, and an answer need not name them all. */
const isSame = (one: TitleIds, other: TitleIds) =>
  (['trakt', 'slug', 'tmdb', 'imdb'] as const).some((name) => one[name] && one[name] === other[name]);

type ItemsChange = (items: WatchItem[]) => WatchItem[];

/**
 * What a write does to each of the user's own lists; with `undoes`, what taking it back does. The action for that comes from
 * the server, under a name of its own. `item` is the title that it is about, as far as that is known.
 */
function changedLists({ action, ids }: WatchAction, undoes: boolean, item?: WatchItem): Record<string, ItemsChange> {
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
  if (action !== 'watched') {
    const isListed = (action === 'watchlist') !== undoes;
    return { watchlist: isListed ? withIt({ on_watchlist: true, listed_at: now }) : without };
  }
  if (!undoes) return { recent: withIt({ watched: true, watched_at: now }), next: marked(true) };
  // What had been watched before still has been.
  return item?.watched ? {} : { recent: without, next: marked(false) };
}

/** Sends a write, or what undoes it, and shows what that does to the user's own lists until those have it. */
export function changeOwnLists<A>(
  written: WatchAction,
  undoes: boolean,
  item: WatchItem | undefined,
  send: () => Promise<A>,
): Promise<A> {
  const kind = written.kind === 'movie' ? 'movie' : 'tv';
  const server = shownServer('/watch');
  return Object.entries(changedLists(written, undoes, item)).reduce(
    (sendRest, [list, change]) =>
      () =>
        ownListChanges.make(`${kind} ${list}`, server, (read) => ({ ...read, items: change(read.items) }), sendRest),
    send,
  )();
}

/** How much of each season was watched here, by show. */
export const seasonChanges = changesByList<SeasonProgress[]>();

/** Sends a change, and shows how many episodes of a season are watched with it: what `countAfter` makes of how it is now. */
export function changeWatchedCount<A>(
  { ids }: WatchItem,
  season: number,
  countAfter: (now: SeasonProgress) => number,
  send: () => Promise<A>,
): Promise<A> {
  const name = String(ids.trakt);
  const server = shownServer('/watch');
  const before = seasonChanges.now(name, server)?.find(({ number }) => number === season);
  if (!before) return send();
  const completed = countAfter(before);
  // What another device has ticked since counts, too.
  const limit = completed > before.completed ? Math.max : Math.min;
  return seasonChanges.make(
    name,
    server,
    (all) => all.map((one) => (one.number === season ? { ...one, completed: limit(one.completed, completed) } : one)),
    send,
  );
}
