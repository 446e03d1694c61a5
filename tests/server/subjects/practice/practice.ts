/*
 * Serves a catalogue of practices, with one POST route that picks its handler from `actions` by
 * `body.action`. Handlers change the shared state, and those that alter the catalogue answer with
 * it described anew. Playing and breathing load the music subject's player, and the sleep timer
 * pauses that same player later. Searches and teacher profiles are put together from sample data
 * and the current state. The samples also plug the catalogue into the media search.
 */
import { Bytes, HttpError, type Json } from '../../http/answers';
import { get, post } from '../../http/route';
import { sampleSound } from '../../media';
import type { StandIn } from '../../StandIn';
import { sampleVideo } from '../../samples/files';
import { defineSubject } from '../../subject';
import { mediaSearch } from '../library/mediaSearch';
import { coverUrl, videoIdOf } from '../music/musicState';
import { music } from '../music/player';
import { breathePatterns, describeCatalog, emptyPractices, type Practices } from './practiceState';
import {
  type Practice,
  sampleFeeds,
  sampleFinds,
  samplePractices,
  sampleStyles,
  sampleTeachers,
} from './samplePractices';

const videoPath = '/practice/video.webm';

/**
 * Returns the object held in the state, not a copy, so callers such as `play` and `keep` change
 * the catalogue by writing to it.
 */
function practiceOf({ items }: Practices, { id }: Json): Practice {
  const item = items.find((one) => one.id === id);
  if (!item) throw new HttpError(404, 'no such practice');
  return item;
}

/** Adds an upload, a video or a feed, and returns its title. */
function add(state: Practices, { url = '', upload, title: given }: Json): string {
  const videoId = videoIdOf(String(url));
  const title = String(given ?? (videoId ? 'Evening stretch' : 'A new podcast'));
  const added = { title, added: Date.now() / 1_000 };
  // The order decides: an upload id wins over any address, and a video link is tried before the
  // feed pattern. A feed must start with http or https and have "feed" or "rss" further on.
  // Anything else throws before the state has changed.
  if (upload) state.items.push({ ...added, id: String(upload), source: 'file', video: 'file' });
  else if (videoId) state.items.push({ ...added, id: videoId, source: 'youtube', youtube_id: videoId, video: 'link' });
  else if (/^https?:.*(feed|rss)/.test(String(url))) state.feeds.push({ url: String(url), title });
  else throw new HttpError(400, 'That is neither a YouTube link nor a podcast feed.');
  return title;
}

const actions: Record<string, (state: Practices, body: Json, server: StandIn) => Json> = {
  play(state, body, server) {
    const item = practiceOf(state, body);
    const { id, title, teacher: artist, youtube_id: videoId, duration_s: seconds = 600 } = item;
    // Plays are counted for embedded practices too, although those are not loaded into the player
    // below. `last_played` is in seconds, not ms.
    Object.assign(item, { plays: (item.plays ?? 0) + 1, last_played: Date.now() / 1_000 });
    const uri = videoId ? `yt:https://www.youtube.com/watch?v=${videoId}` : `practice:${id}`;
    if (item.source !== 'embed')
      server.state(music).player.load([{ uri, title, artist, seconds }], Number(body.at ?? 0));
    return {};
  },
  add(state, body, server) {
    // This calls the function `add` above, not the method itself, because a method written in
    // short form does not bind its own name.
    const title = add(state, body);
    return { ...describeCatalog(state, server), title };
  },
  remove(state, { id }, server) {
    // The id may be a feed's address or a practice's id. Removing the feed "Still Water" also
    // drops the two sample episodes whose `show` has that title. When no feed matches, the feed
    // list keeps its entries and just the practice with that id goes.
    const feed = state.feeds.find(({ url }) => url === id);
    state.feeds = state.feeds.filter((other) => other !== feed);
    state.items = state.items.filter((item) => (feed ? item.show !== feed.title : item.id !== id));
    return describeCatalog(state, server);
  },
  style(state, body, server) {
    // A path that is not an array clears the choice, and the practice falls back to its
    // `style_path`. An empty array still counts as a choice.
    practiceOf(state, body).chosen_path = Array.isArray(body.path) ? body.path : undefined;
    return describeCatalog(state, server);
  },
  watch: () => ({ video: videoPath }),
  keep(state, body) {
    const item = practiceOf(state, body);
    // The first request fixes the moment when the video is ready, and later ones keep it. With a
    // delay of 8,000 ms, asking at 0 s and 5 s gives 'fetching', and asking at 8 s gives 'ready'.
    // With no delay the first request is already ready.
    item.ready_at ??= Date.now() + state.keepDelayMs;
    return item.ready_at <= Date.now() ? { kept: 'ready', video: videoPath } : { kept: 'fetching' };
  },
  breathe(_state, { pattern, minutes }, server) {
    const title = `${breathePatterns.find(({ id }) => id === pattern)?.label}, ${minutes} min`;
    server.state(music).player.load([{ uri: `practice:${pattern}`, title, seconds: Number(minutes) * 60 }]);
    return { title };
  },
  sleep(state, { minutes }, server) {
    const ms = Number(minutes) * 60_000;
    // Zero minutes make `ends` 0, which switches the timer off.
    const ends = ms && Date.now() + ms;
    state.sleepEnds = ends;
    // Earlier timers are not cancelled; each compares its own end with the current one. After 30
    // minutes and then 15 are chosen, the 30-minute timer finds another end in the state and does
    // nothing.
    if (ms) server.timers.after(ms, () => state.sleepEnds === ends && server.state(music).player.pause());
    return { sleep: describeCatalog(state, server).sleep };
  },
};

function discover({ items }: Practices, server: StandIn, words: string, style: string | null) {
  // One matching word is enough, anywhere in the title: "yoga back" finds both yoga videos.
  // Without words the style must match exactly, so a null style then finds nothing.
  const wanted = words.toLowerCase().split(' ');
  const found = sampleFinds.filter((find) =>
    words ? wanted.some((word) => find.title.toLowerCase().includes(word)) : find.style === style,
  );
  return found.map((find) => ({
    ...find,
    id: find.youtube_id,
    art: coverUrl(server, find.title),
    saved: items.some(({ youtube_id }) => youtube_id === find.youtube_id),
  }));
}

function teacherProfile({ teachers }: Practices, server: StandIn, name: string) {
  // The name must be a key of `state.teachers`. The counts and the wording are the same for each
  // teacher; the place and the photo differ.
  if (!teachers[name]) throw new HttpError(404, 'no such teacher');
  const description = `${name} has taught for fifteen years, mostly to people who say that they can’t sit still.`;
  const counts = { followers: 12_400, free_tracks: 38, courses: 2 };
  return {
    ...teachers[name],
    ...counts,
    name,
    description,
    photo: coverUrl(server, name),
    website: 'https://teacher.example/',
  };
}

/**
 * The audio address is relative, so it resolves next to the page itself. The routes for the page
 * and its sound must stay side by side.
 */
const widget = '<body style="margin:0;height:100vh;display:grid;place-items:center"><audio controls src="widget.wav">';

/** The practice catalogue and its actions. A test fills it with `addSamplePractices`. */
export const practice = defineSubject({
  features: { practice_upload: true },
  state: emptyPractices,
  routes: (state, server) => [
    get('/practice', () => describeCatalog(state, server), { behind: 'lists' }),
    post('/practice', ({ body }) => {
      const action = actions[String(body.action)];
      if (!action) throw new HttpError(400, `unknown action: ${body.action}`);
      return action(state, body, server);
    }),
    get('/practice/discover', ({ query }) => ({
      items: discover(state, server, query.get('q') ?? '', query.get('style')),
      styles: [...new Set(sampleFinds.map(({ style }) => style))],
    })),
    get('/practice/teacher', ({ query }) => ({ profile: teacherProfile(state, server, query.get('name') ?? '') })),
    get(videoPath, sampleVideo, { public: true }),
    get('/practice/widget', () => new Bytes(widget, 'text/html'), { public: true }),
    get('/practice/widget.wav', () => sampleSound('widget', 20), { public: true }),
  ],
  samples(state, server) {
    addSamplePractices(state);
    // Long enough for the 'fetching' answer of `keep` to be seen.
    state.keepDelayMs = 8_000;
    // `mine` looks for the whole phrase in a title, while `found` accepts any one of its words. An
    // empty search therefore lists the whole catalogue under `mine` and nothing under `found`.
    server.state(mediaSearch).sources.practice = (words) => ({
      mine: describeCatalog(state, server).items.filter(({ title }) =>
        title.toLowerCase().includes(words.toLowerCase()),
      ),
      found: discover(state, server, words, null),
    });
  },
});

/**
 * Writes into the given object instead of replacing it, because the routes hold on to that object.
 * The feeds are copied since `add` pushes onto them, and the practices are built anew on each
 * call.
 */
export function addSamplePractices(state: Practices): void {
  Object.assign(state, {
    items: samplePractices(),
    feeds: [...sampleFeeds],
    teachers: sampleTeachers,
    styles: sampleStyles,
  });
}
