/*
 * Answers the routes behind the pages of a title, a person, a season and a free film. Most answers
 * are computed from the shared `Watch` state when the request comes, so a mark set by an earlier
 * write shows in the next one. Titles are looked up with `findTitle`, which throws a 404 for an
 * unknown one, and `titleItem` supplies their common fields. Who has which part isn't stored: it
 * follows from the person's and the title's ids, so that both pages agree.
 */
import { HttpError } from '../../http/answers';
import { get, type Route } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { sampleVideo } from '../../samples/files';
import { coverUrl } from '../music/musicState';
import { sampleCharacters, sampleJobs, samplePeople, sampleServices, type Title } from './sampleTitles';
import { daysFromNow, episodesOf, findTitle, isoTime, slugOf, titleItem, type Watch } from './watchState';

/** Everybody works on every title, each time in another part. The crew follows the cast. */
const partOf = (person: number, title: Title) => (person + title.id) % samplePeople.length;
/**
 * Uses the same order as `roleOf`, characters first and jobs after them. With ten people and four
 * characters, person 3 on title 104 gets part 107 % 10 = 7, which is crew, and the fourth job.
 */
const isCast = (person: number, title: Title) => partOf(person, title) < sampleCharacters.length;
const roleOf = (person: number, title: Title) => [...sampleCharacters, ...sampleJobs][partOf(person, title)];

/**
 * A person's id is the place in `samplePeople`, and `personPage` relies on that. Ids 0, 4, 8 and
 * so on come without a photo.
 */
export const peopleOf = (server: StandIn) =>
  samplePeople.map((name, id) => ({ id, name, photo: id % 4 ? coverUrl(server, name) : '', known_for: 'Acting' }));

function titlePage(state: Watch, server: StandIn, title: Title) {
  // `titleItem` drops the seasons, so they are read from the title itself. The rating also feeds
  // the other scores: 8 gives the critics 8 * 22 - 90 = 86% and the audience 88%.
  const { rating, year, seasons } = title;
  const item = titleItem(state, server, title);
  // Both fields hold the same role; whether a person lands in `cast` or `crew` is decided by
  // `isCast` alone.
  const people = peopleOf(server).map((person) => ({
    ...person,
    character: roleOf(person.id, title),
    job: roleOf(person.id, title),
  }));
  // Compares objects and not ids, which works because `findTitle` returns the very object that
  // `state.titles` holds.
  const isRelated = (other: Title) => other !== title && other.genres.some((genre) => title.genres.includes(genre));
  const facts = seasons ? { network: 'Northreel', status: 'returning series' } : { status: 'released' };
  return {
    title: {
      ...item,
      ...facts,
      votes: 4_812,
      certification: 'PG',
      language: 'en',
      country: 'gb',
      released: `${year}-03-14`,
    },
    ratings: [
      { source: 'members', label: 'Members', value: rating, out_of: 10, votes: 4_812, link: item.url },
      {
        source: 'critics',
        label: 'Critics',
        value: `${Math.round(rating * 22 - 90)}%`,
        state: rating < 7 ? 'rotten' : 'fresh',
      },
      { source: 'audience', label: 'Audience', value: `${Math.round(rating * 11)}%`, state: 'upright' },
    ],
    cast: people.filter(({ id }) => isCast(id, title)),
    crew: people.filter(({ id }) => !isCast(id, title)),
    related: state.titles
      .filter(isRelated)
      .slice(0, 3)
      .map((other) => titleItem(state, server, other)),
    next_episode: seasons && { season: seasons.length + 1, number: 1, first_aired: isoTime(daysFromNow(9)) },
    trailer: state.trailerPending ? '' : `${server.base}/watch/free/film.webm`,
    trailer_pending: state.trailerPending,
    open_in: [{ id: 'lantern', label: 'Lantern', url: `https://lantern.example/${item.ids.slug}` }],
  };
}

function personPage(state: Watch, server: StandIn, id: number) {
  // A missing id becomes 0 and so finds the first person, while a word becomes NaN and ends in the
  // 404 below.
  const person = peopleOf(server)[id];
  if (!person) throw new HttpError(404, 'no such person');
  // Picks the titles of one kind where this person is cast, or crew if `cast` is false, so the
  // four calls below share out the titles without overlap.
  const credits = (kind: Title['kind'], cast: boolean) =>
    state.titles
      .filter((title) => title.kind === kind && isCast(id, title) === cast)
      .map((title) => ({ ...titleItem(state, server, title), role: roleOf(id, title) }));
  const biography = `${person.name} grew up above a chandler’s shop and first stood on a stage at nine, as a lighthouse. After ten years with a touring company that played in village halls and on one occasion a car ferry, a small part in a radio serial led to the screen. ${person.name} still spends every August on tour, and keeps bees.`;
  return {
    person: {
      ...person,
      biography,
      birthday: `${1962 + id * 3}-05-17`,
      birthplace: 'Verdal',
      known_titles: state.titles.slice(0, 2).map(({ title }) => title),
      url: `https://titles.example/people/${slugOf(person.name)}`,
    },
    movies: { cast: credits('movie', true), crew: credits('movie', false) },
    shows: { cast: credits('show', true), crew: credits('show', false) },
  };
}

function offers() {
  // The first service streams and the others rent.
  const [stream, ...shops] = sampleServices.map((name) => ({ name, url: `https://${slugOf(name)}.example/` }));
  return {
    region: 'GB',
    tagline: 'Some things the tide gives back.',
    where: { stream: [stream], rent: shops, link: 'https://offers.example/' },
    attribution: 'Offers from a sample catalogue',
  };
}

/** What the sheets of a title and of a person read. */
export const titlePageRoutes = (state: Watch, server: StandIn): Route[] => [
  get('/watch/title', ({ query }) => titlePage(state, server, findTitle(state, query.get('id')))),
  get('/watch/item', offers),
  get('/watch/person', ({ query }) => personPage(state, server, Number(query.get('id')))),
  get(
    '/watch/show',
    ({ query }) => {
      const show = findTitle(state, query.get('id'));
      // The map also holds the ids of whole titles, so the marks are looked up from the show's
      // episodes.
      const watched = episodesOf(show).filter(({ id }) => state.watched.has(id));
      // Takes a season number that starts at 1, hence `at + 1` below. A movie has no seasons, and
      // its answer is an empty object.
      const completed = (number: number) => watched.filter(({ season }) => season === number).length;
      return {
        seasons: show.seasons?.map((names, at) => ({
          number: at + 1,
          aired: names.length,
          completed: completed(at + 1),
        })),
      };
    },
    { behind: 'lists' },
  ),
  get(
    '/watch/season',
    ({ query }) => {
      const show = findTitle(state, query.get('id'));
      // Air dates are a week apart from 7 January, a year later for each season: season 2, episode
      // 3 of a show from 2020 airs on 21 January 2021. A fifth episode rolls over into February.
      const episodes = episodesOf(show).filter(({ season }) => season === Number(query.get('season')));
      return {
        episodes: episodes.map((episode) => ({
          ...episode,
          ids: { trakt: episode.id },
          first_aired: isoTime(Date.UTC(show.year + episode.season - 1, 0, episode.number * 7, 20)),
          overview: episode.number === 1 ? show.overview : '',
          watched: state.watched.has(episode.id),
        })),
      };
    },
    { behind: 'lists' },
  ),
  get('/watch/free/file', ({ query }) => {
    // Without an id the slug of the title serves, which `findTitle` accepts as well.
    const id = query.get('id') ?? slugOf(query.get('title') ?? '');
    if (!findTitle(state, id).free) throw new HttpError(404, 'no free copy');
    const subtitles = [{ name: 'film.en.srt', lang: 'en', label: 'English' }];
    return { id, url: `${server.base}/watch/free/film.webm`, page: `https://archive.example/${id}`, subtitles };
  }),
  get('/watch/free/subtitles', () => ({ vtt: 'WEBVTT\n\n00:00.000 --> 00:05.000\nThe sea was calm that evening.\n' })),
  get('/watch/free/film.webm', sampleVideo, { public: true }),
];
