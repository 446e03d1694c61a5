/*
 * Serves a podcast directory from a plain list of shows that hold little more than titles. Feeds,
 * episode addresses, dates and lengths are worked out again at each request, so no episode is
 * stored. A show is looked up by its title or by the feed derived from it, and the first match
 * wins, so two shows must not share a title. Following is a flag on the stored show, which the
 * post route sets and the next browse reads. Playing builds the episode once more and hands it to
 * the music player.
 */
import { HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { coverUrl } from '../music/musicState';
import { music } from '../music/player';
import { pageOf } from './discover';
import { hasWords } from './shelf';

const dayMs = 86_400_000;

export interface Show {
  title: string;
  author: string;
  genre: string;
  following?: boolean;
  /** The titles of its episodes, the newest first. */
  episodes: string[];
}

// In this directory a show's id is its title, and a genre's id its name.
const feedOf = ({ title }: Show) => `https://feeds.example/${encodeURIComponent(title)}`;

/**
 * The count of episodes comes after the spread of `show`, so it replaces the list of titles.
 */
const describeShow = (server: StandIn, show: Show) => ({
  ...{ ...show, id: show.title, itunes: show.title, genre_id: show.genre, episodes: show.episodes.length },
  feed: feedOf(show),
  art: coverUrl(server, show.title),
});

/**
 * Position sets the date: the first episode is 2 days old and each later one 7 days older, so the
 * fourth is 23 days old. The length follows from the title: 'Fog' has 3 letters, which gives 1500
 * + 510 = 2010 seconds, and the remainder keeps it under 4500. The address holds the position too,
 * so a title put in front shifts the addresses of the rest.
 */
const episodesOf = (show: Show) =>
  show.episodes.map((title, at) => ({
    ...{ title, show: show.title, feed: feedOf(show), url: `${feedOf(show)}/${at}.mp3` },
    published: new Date(Date.now() - (2 + at * 7) * dayMs).toISOString(),
    duration_s: 1_500 + ((title.length * 170) % 3_000),
    description: `${title}: what we know, what we got wrong last time, and your letters.`,
  }));

/**
 * The `list` parameter picks from both tables below. An unknown name gives no shows, and a name
 * without episodes, such as `top`, leaves `episodes` undefined on the first page. Only `top` looks
 * at `genre`.
 */
function browse(shows: Show[], server: StandIn, query: URLSearchParams) {
  const [list, q, genre] = [query.get('list') ?? '', query.get('q') ?? '', query.get('genre')];
  const followed = shows.filter(({ following }) => following);
  const showsIn: Record<string, Show[]> = {
    top: shows.filter((show) => !genre || show.genre === genre),
    following: followed,
    search: shows.filter((show) => hasWords(q, show.title, show.author, show.genre)),
    author: shows.filter(({ author }) => author === q),
  };
  // Under `new` come the two newest episodes of each followed show, grouped by show and not merged
  // by date.
  const episodesIn: Record<string, Json[]> = {
    new: followed.flatMap((show) => episodesOf(show).slice(0, 2)),
    search: shows.flatMap(episodesOf).filter(({ title }) => hasWords(q, title)),
  };
  const { entries, ...page } = pageOf(showsIn[list] ?? [], query);
  return {
    ...page,
    items: entries.map((show) => describeShow(server, show)),
    episodes: page.page === 1 ? episodesIn[list] : [],
    genres: [...new Set(shows.map((show) => show.genre))].map((name) => ({ id: name, name })),
  };
}

/**
 * A missing id arrives as null or undefined, which equals no title and no feed, and so ends in the
 * 404.
 */
function findShow(shows: Show[], feedOrId: unknown): Show {
  const show = shows.find((one) => one.title === feedOrId || feedOf(one) === feedOrId);
  if (!show) throw new HttpError(404, 'no such show');
  return show;
}

function showPage(shows: Show[], server: StandIn, query: URLSearchParams) {
  const show = findShow(shows, query.get('itunes') ?? query.get('feed'));
  // Kept whole beside `found`, so that `last_episode` stays the date of the newest episode even
  // when `q` filters that one out.
  const all = episodesOf(show);
  const found = all.filter(({ title }) => hasWords(query.get('q') ?? '', title));
  const { entries: episodes, ...page } = pageOf(found, query);
  const facts = {
    categories: [show.genre, 'Education'],
    every_days: 7,
    last_episode: all[0]?.published,
    description: `${show.author} takes one question a week, and follows it further than is sensible.`,
    link: 'https://podcasts.example/',
  };
  return { ...page, episodes, show: { ...describeShow(server, show), ...facts } };
}

/**
 * Any action but `play` sets the flag: `follow` turns it on and every other word turns it off. The
 * lookup comes first, so an unknown feed changes nothing.
 */
function act(shows: Show[], server: StandIn, { action, feed, url }: Json): void {
  const show = findShow(shows, feed);
  if (action !== 'play') {
    show.following = action === 'follow';
    return;
  }
  // The episodes are built anew here, so they are compared by address, which comes out the same at
  // each call, unlike `published`.
  const episode = episodesOf(show).find((one) => one.url === url);
  if (!episode) throw new HttpError(404, 'no such episode');
  const { title, duration_s: seconds } = episode;
  server.state(music).player.load([{ uri: episode.url, title, seconds, album: show.title }]);
}

/**
 * Episode titles are joined with a bar and split again in `samples`, so no title may contain one.
 */
const sampleShows: [title: string, author: string, genre: string, episodes: string][] = [
  [
    'Slack Water',
    'Coastal Institute',
    'Science',
    'Why the tide is late every day|Eels, again|The ninth wave|Fog|What lives on a mooring|Salt|Rip currents|The bore|Sea glass|Our first year',
  ],
  ['Boring Software', 'Priya and Tom', 'Technology', 'Migrations without downtime|The cron job that ran twice'],
  ['Small Histories', 'Lantern Audio', 'History', 'The lighthouse that moved|A short war about herring'],
  ['Night Sky Notes', 'Coastal Institute', 'Science', 'The winter hexagon|How the moon makes a spring tide'],
  ['The Long Table', 'Lantern Audio', 'Food', 'Bread for a week|Everything about anchovies'],
  ['Plain Text', 'Sam Whitlock', 'Technology', 'Notes that last|One folder for everything'],
  ['Field Recordings', 'Hedgerow Radio', 'Science', 'Dawn on the marsh|Geese, leaving'],
  ['Lost Railways', 'Lantern Audio', 'History', 'The branch line to nowhere|A station under the sea'],
  ['Second Breakfast', 'Nadia Rahman', 'Food', 'Porridge, seriously|The case for cold toast'],
  ['On Call', 'Priya and Tom', 'Technology', 'Three in the morning|The backup that wasn’t'],
];

/** The directory of podcasts, and the shows that the user follows. */
export const podcasts = defineSubject({
  state: () => ({ shows: [] as Show[] }),
  // The handlers read `state.shows` at each request, because `samples` puts a new array there. An
  // array taken out once could be the old, empty one.
  routes: (state, server) => [
    get('/podcasts/discover', ({ query }) => browse(state.shows, server, query), { behind: 'lists' }),
    get('/podcasts/show', ({ query }) => showPage(state.shows, server, query), { behind: 'lists' }),
    post('/podcasts/show', ({ body }) => act(state.shows, server, body)),
  ],
  samples(state) {
    state.shows = sampleShows.map(([title, author, genre, episodes], at) => ({
      ...{ title, author, genre, following: at < 2 },
      episodes: episodes.split('|'),
    }));
  },
});
