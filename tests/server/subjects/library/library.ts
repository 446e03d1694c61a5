/*
 * Keeps a shelf of music, books and podcasts and serves it as lists, together with links that can
 * be added, downloaded again or dropped. The list route filters the shelf by kind and words, then
 * `itemsIn` picks and sorts one list. A post to `/media/links` goes to `changeLink` if it names an
 * action and to `addLink` otherwise; both may start `download`, which works through the music
 * subject's downloads and the server's timers. Starting the subject also hooks its Spotify action
 * into the music subject.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { videoIdOf, votesOn } from '../music/musicState';
import { music } from '../music/player';
import { sampleShelf } from './sampleShelf';
import { describeItem, idOf, itemHasWords, type Kind, type ShelfItem } from './shelf';

const downloadStepMs = 1_000;

const emptyLibrary = () => ({
  items: [] as ShelfItem[],
  /** The devices on which Spotify is open. */
  spotifyDevices: [] as { id: string; name: string }[],
  /** Further tabs that take a link, by name. What one returns is the answer. */
  linkTargets: {} as Record<string, (url: string) => Json>,
});
type Library = ReturnType<typeof emptyLibrary>;

/**
 * These names are offered to the client, and a requested list must be among those of its kind.
 * Some, such as `albums` and `saved`, have no entry in `itemsIn` and are matched against `keptIn`
 * instead.
 */
const listsOf: Record<Kind, string[]> = {
  music: ['recent', 'liked', 'most', 'stations', 'albums', 'sung'],
  book: ['recent', 'progress', 'finished', 'all', 'most', 'added', 'unstarted'],
  podcast: ['recent', 'most', 'saved'],
};

function itemsIn(server: StandIn, items: ShelfItem[], list: string): ShelfItem[] {
  // Kept links are left out even if they have been played. The filter makes a new array, so
  // sorting it in place leaves the shelf's own order alone.
  const played = items.filter(({ at, keptIn }) => at && !keptIn).sort((one, other) => (other.at ?? 0) - (one.at ?? 0));
  // The derived lists inherit the order of `played`, latest first. Sorting is stable, so in `most`
  // items with equal plays stay in that order, and a missing count is taken as 1.
  const lists: Record<string, ShelfItem[]> = {
    recent: played,
    most: played.toSorted((one, other) => (other.plays ?? 1) - (one.plays ?? 1)),
    liked: played.filter(({ uri }) => votesOn(server.state(music), uri).liked),
    sung: played.filter(({ sung }) => sung),
    progress: played.filter(({ progress }) => progress),
    finished: played.filter(({ finished }) => finished),
    all: items,
    added: items.toReversed(),
    unstarted: items.filter(({ at }) => !at),
  };
  // A name without an entry above selects the items kept under it.
  return lists[list] ?? items.filter(({ keptIn }) => keptIn === list);
}

function recent({ items }: Library, server: StandIn, query: URLSearchParams) {
  // An unknown kind falls back to `music`, and an unknown list to `recent`, rather than failing.
  const kind = (['book', 'podcast'] as const).find((one) => one === query.get('kind')) ?? 'music';
  const list = listsOf[kind].find((one) => one === query.get('list')) ?? 'recent';
  const { player } = server.state(music);
  const playing = items.find(({ uri }) => uri === player.track?.uri);
  // Asking for a list refreshes the time of the item being played, in seconds, so that it sorts as
  // the latest. This must happen before the lists are built.
  if (playing && !player.paused) playing.at = Date.now() / 1_000;
  const matching = items.filter((item) => item.kind === kind && itemHasWords(query.get('q') ?? '', item));
  const shown = itemsIn(server, matching, list);
  return { list, lists: listsOf[kind], items: shown.map((item) => describeItem(server, item)) };
}

/** Fetches a saved link's file in a few steps, which show among the player's downloads. */
function download(server: StandIn, item: ShelfItem): void {
  const state = server.state(music);
  const running = { id: videoIdOf(item.uri) ?? item.uri, purpose: 'podcast', title: item.title, pct: 0 };
  // The first step runs at once and the eighth reaches 100, so a download takes seven waits of one
  // second. 12.5 adds up exactly in binary, so no rounding delays the end.
  const step = () => {
    running.pct += 12.5;
    if (running.pct < 100) return void server.timers.after(downloadStepMs, step);
    // Removes this very object by identity, so another download with the same id would stay.
    state.downloads = state.downloads.filter((one) => one !== running);
    item.downloaded = true;
  };
  state.downloads.push(running);
  step();
}

function addLink(library: Library, server: StandIn, { url, to, title: given }: Json): Json {
  const link = String(url);
  if (!URL.canParse(link)) throw new HttpError(400, 'that is not a link');
  // Looked up before the built-in tabs, so a target registered as `music` would take the link
  // over.
  const otherTab = library.linkTargets[String(to)];
  if (otherTab) return otherTab(link);

  const title = String(given || `A link from ${new URL(link).hostname}`);
  if (to === 'music') {
    const source = link.includes('spotify') ? 'spotify' : 'youtube';
    library.items.unshift({
      kind: 'music',
      keptIn: 'albums',
      uri: `album:${link}`,
      title,
      seconds: 2_400,
      link,
      source,
    });
    return { title, show: { tab: 'music' } };
  }
  // The id follows from the link, so adding the same podcast link again replaces the old entry and
  // moves it to the front, to be fetched anew.
  const id = `podcast-link:${link}`;
  const item: ShelfItem = { kind: 'podcast', keptIn: 'saved', id, uri: link, title, seconds: 1_800, downloaded: false };
  library.items = [item, ...library.items.filter((other) => other.id !== id)];
  download(server, item);
  return { title, fetching: true, show: { tab: 'podcast' } };
}

function changeLink(library: Library, server: StandIn, { action, id, keep_link }: Json): Json {
  const item = library.items.find((one) => idOf(one) === id);
  if (!item) throw new HttpError(404, 'no such link');
  if (action === 'download') {
    // `download` never finishes within this call, so a download just started is answered with
    // `fetching: true`; one already there is not fetched twice.
    if (!item.downloaded) download(server, item);
    return { fetching: !item.downloaded, downloaded: item.downloaded };
  }
  // With `keep_link` the entry stays and is merely marked as not downloaded, so it can be fetched
  // again later.
  if (keep_link) item.downloaded = false;
  else library.items = library.items.filter((other) => other !== item);
  return {};
}

function playOnSpotify({ spotifyDevices: devices }: Library, { device }: Json): Json {
  if (devices.length === 0) throw new HttpError(409, 'Spotify is not open anywhere', { code: 'no_device' });
  // A single device is used whatever the request names. With several, the id must match; otherwise
  // the 409 below carries the devices to choose from.
  const chosen = devices.length === 1 ? devices[0] : devices.find(({ id }) => id === device);
  if (!chosen) throw new HttpError(409, 'choose a device', { code: 'choose', devices });
  return { device: chosen.name };
}

/** The music, books and podcasts that the user played or keeps. */
export const library = defineSubject({
  features: { music_search: true, music_sung: true },
  state: emptyLibrary,
  routes: (state, server) => [
    get('/music/recent', ({ query }) => recent(state, server, query), { behind: 'lists' }),
    get('/media/links', () => ({ to: ['podcast', 'music', ...Object.keys(state.linkTargets)] })),
    post('/media/links', ({ body }) => (body.action ? changeLink : addLink)(state, server, body)),
  ],
  onStart(state, server) {
    server.state(music).actions.spotify = (body) => playOnSpotify(state, body);
  },
  samples(state, server) {
    const { known } = server.state(music);
    state.items = sampleShelf();
    // Tracks already known under the same address are kept and not overwritten by shelf items.
    for (const item of state.items) if (!known.has(item.uri)) known.set(item.uri, item);
    state.spotifyDevices.push({ id: 'phone', name: 'Ada’s phone' }, { id: 'kitchen', name: 'Kitchen speaker' });
  },
});
