/*
 * Builds the sample shelf: songs, mixes, kept stations and albums, books and podcast episodes, all
 * in the one shape of a shelf item. Each helper lays down defaults first and spreads the
 * particulars over them, so the order of the spreads decides which value wins. Times count back
 * from the moment of the call, so the items have the same ages whenever the shelf is built. The
 * list is grouped by kind and not sorted by time.
 */
import { sampleMixes, sampleSongs, videoUri } from '../music/sampleTracks';
import type { ShelfItem } from './shelf';

const hour = 3_600;
/**
 * Gives seconds since the epoch, not milliseconds, and may have a fraction. For 0.2 hours it is
 * 720 seconds before now.
 */
const hoursAgo = (hours: number) => Date.now() / 1_000 - hours * hour;

function sampleMusic(): ShelfItem[] {
  // The keys are positions in `sampleSongs`, so a change in the order of the songs moves these
  // sessions to other songs.
  const threads: Record<number, Partial<ShelfItem>> = {
    1: { session: 'tide-api' },
    4: { session: 'migration', inferred: true },
  };
  // The age grows with the square of a shuffled position: song 0 is 0.2 hours old, and song 1, in
  // a list of more than five, is 25.2 hours old with 8 plays. The ages differ from each other as
  // long as the number of songs is not a multiple of 5.
  const songs = sampleSongs.map((song, at) => ({
    ...song,
    channel: { name: `${song.artist} - Topic`, topic: true },
    // The factor spreads the songs of an album over the days.
    at: hoursAgo(0.2 + ((at * 5) % sampleSongs.length) ** 2),
    plays: 1 + ((at * 7) % 12),
    sung: at % 6 === 3,
    ...threads[at],
  }));
  const mixes = sampleMixes.map((mix) => ({ ...mix, channel: { name: 'Estuary Sessions' }, at: hoursAgo(6) }));
  // The type leaves out `kind` and `seconds`, because the return below fills them in.
  const kept: Omit<ShelfItem, 'kind' | 'seconds'>[] = [
    { keptIn: 'stations', uri: 'radio:night-ferry', title: 'Night Ferry radio', at: hoursAgo(20) },
    { keptIn: 'stations', uri: 'radio:blue-hour', title: 'Blue Hour radio', at: hoursAgo(75) },
    {
      ...{ keptIn: 'albums', uri: 'album:low-water', title: 'Low Water', artist: 'The Harbour Lights', tracks: 11 },
      ...{ source: 'spotify', link: 'https://open.spotify.com/album/low-water' },
    },
    {
      ...{ keptIn: 'albums', uri: 'album:drift', title: 'Drift', artist: 'Tidepool', tracks: 8 },
      ...{ source: 'youtube', link: 'https://www.youtube.com/playlist?list=drift' },
    },
  ];
  // The defaults stand before the spread, so an item with its own `seconds` keeps them, and the
  // stations and albums get 40 minutes.
  return [...songs, ...mixes, ...kept].map((item) => ({ kind: 'music', seconds: 2_400, ...item }));
}

/**
 * The four chapters start at 0, 2, 4 and 6 hours, so the last one runs for 3 of the 9. The uri is
 * made of author and title, so that pair has to be unique unless `more` brings another.
 */
const book = (title: string, author: string, genre: string, more: Partial<ShelfItem> = {}): ShelfItem => ({
  ...{ kind: 'book', uri: `/books/${author}/${title}.m4b`, seconds: 9 * hour },
  ...{ title, author, genre, narrator: 'Tamsin Okafor' },
  chapters: ['One', 'Two', 'Three', 'Four'].map((name, at) => ({ title: `Chapter ${name}`, start: at * 2 * hour })),
  ...more,
});

function sampleBooks(): ShelfItem[] {
  const series = 'Inspector Penhale';
  return [
    book('The Drowned Bell', 'Morwenna Hale', 'Crime', { series, at: hoursAgo(14), progress: 0.62, plays: 9 }),
    book('A Cold Harbour', 'Morwenna Hale', 'Crime', { series, at: hoursAgo(400), finished: true, plays: 14 }),
    book('The Last Pilot Boat', 'Morwenna Hale', 'Crime', { series }),
    book('Reading the Water', 'Jonas Ekberg', 'Nature', { at: hoursAgo(52), progress: 0.18, plays: 3 }),
    book('A Year of Small Tides', 'Jonas Ekberg', 'Nature', { at: hoursAgo(1_900), finished: true, plays: 11 }),
    book('The Mapmaker’s Apprentice', 'Leila Haddad', 'History', { at: hoursAgo(170), progress: 0.41, plays: 5 }),
    book('Orbit of Salt', 'Kenji Aldous', 'Science fiction'),
    book('Knots and How to Trust Them', 'P. R. Tregarthen', '', { art: '' }),
  ];
}

const episode = (title: string, author: string, genre: string, more: Partial<ShelfItem>): ShelfItem => ({
  ...{ kind: 'podcast', uri: `/podcasts/${author}/${title}.mp3`, seconds: 2_700 },
  ...{ title, author, genre },
  ...more,
});

/**
 * The video's uri replaces the file path that `episode` sets. With an `id` of its own, the item is
 * known by that and not by its uri.
 */
const savedLink = (title: string, author: string, downloaded: boolean) =>
  episode(title, author, '', { keptIn: 'saved', id: `podcast-link:${title}`, uri: videoUri(title), downloaded });

/**
 * Here `author` holds the name of the show, as in 'Slack Water', while in podcasts.ts a show's
 * author is whoever makes it.
 */
const samplePodcasts = (): ShelfItem[] => [
  episode('Why the tide is late every day', 'Slack Water', 'Science', { at: hoursAgo(3), progress: 0.35, plays: 2 }),
  episode('The lighthouse that moved', 'Small Histories', 'History', { at: hoursAgo(27), finished: true }),
  episode('Migrations without downtime', 'Boring Software', 'Technology', { at: hoursAgo(50), session: 'migration' }),
  episode('Eels, again', 'Slack Water', 'Science', { at: hoursAgo(120), finished: true, plays: 3 }),
  savedLink('Restoring a clinker dinghy, the whole story', 'Boatshed Diaries', true),
  savedLink('A lecture on harmonic tide prediction', 'Coastal Institute', false),
];

export const sampleShelf = () => [...sampleMusic(), ...sampleBooks(), ...samplePodcasts()];
