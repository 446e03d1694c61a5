/*
 * Serves lists of songs to discover and a catalogue search, both drawn from the tracks that the
 * music subject knows. For a discover request, `songsIn` picks and orders the songs, `discover`
 * drops played ones and other genres if asked, and `pageOf` cuts out a page before the entries are
 * shaped for the answer. Whether a song counts as played is read from the library subject, so the
 * same track looks different once it is on the shelf.
 */
import { get } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { coverOf, coverUrl } from '../music/musicState';
import { music } from '../music/player';
import { songTrack } from '../music/sampleTracks';
import type { Track } from '../music/TrackQueue';
import { library } from './library';
import { hasWords } from './shelf';

const pageSize = 8;
const lists = ['for_you', 'created_for', 'fresh', 'top_songs', 'top_albums', 'like_playing'];
const playlists = [
  { id: 'weekly-jams', title: 'Weekly Jams', date: '2026-12-21' },
  { id: 'weekly-exploration', title: 'Weekly Exploration', date: '2026-12-14' },
];

/** One page of a catalogue's entries, with the fields that tell where it lies. */
export function pageOf<T>(entries: T[], query: URLSearchParams) {
  // Pages count from 1. Of 20 entries, page 2 holds those at index 8 to 15 and has more, as 20 >
  // 16; page 3 holds the last 4 and has none, as 20 > 24 fails. A page past the end is empty.
  const page = Number(query.get('page') ?? 1);
  return {
    page,
    more: entries.length > page * pageSize,
    entries: entries.slice((page - 1) * pageSize, page * pageSize),
  };
}

/**
 * `known` also holds entries without a `song`, which are left out here. A Map keeps the order of
 * insertion, and `fresh` relies on that when it reverses the list.
 */
const catalog = (server: StandIn) => [...server.state(music).known.values()].filter(({ song }) => song);

/**
 * For a repeated key a Map keeps the first position but the last value: songs 1, 2 and 3 on albums
 * A, B and A give songs 3 and 2. Songs without the field share one key, and the filter drops that
 * entry.
 */
const onePer = (songs: Track[], field: 'artist' | 'album' | 'genre') =>
  [...new Map(songs.map((song) => [song[field], song])).values()].filter((song) => song[field]);

/**
 * Names without a branch of their own, such as `for_you` and `top_songs`, give the whole catalogue
 * in its own order.
 */
function songsIn(server: StandIn, list: string, query: URLSearchParams): Track[] {
  const songs = catalog(server);
  const playing = server.state(music).player.track;
  if (list === 'search') return songs.filter(({ title, album }) => hasWords(query.get('q') ?? '', title, album));
  if (list === 'like_playing')
    return songs.filter(({ uri, genre }) => genre === playing?.genre && uri !== playing?.uri);
  if (list === 'top_albums') return onePer(songs, 'album');
  return list === 'fresh' ? songs.toReversed() : songs;
}

function discover(server: StandIn, query: URLSearchParams) {
  const list = query.get('list') ?? '';
  // A chosen playlist supplies just the title in the answer; its songs are the whole catalogue.
  const playlist = playlists.find(({ id }) => id === query.get('playlist'));
  const offer = { lists, user: 'ada' };
  if (list === 'created_for' && !playlist) return { ...offer, playlists };
  // Must come before `songsIn`, which would otherwise compare genres with that of no track at all.
  if (list === 'like_playing' && !server.state(music).player.track) return { ...offer, reason: 'nothing is playing' };

  const isPlayed = ({ uri }: Track) => server.state(library).items.some((item) => item.uri === uri);
  const songs = songsIn(server, list, query).filter((song) => query.get('hide_played') !== '1' || !isPlayed(song));
  const genre = query.get('genre');
  // The genre is filtered before paging, so that pages are full and `more` counts matching songs.
  const { entries, ...page } = pageOf(
    songs.filter((song) => !genre || song.genre === genre),
    query,
  );
  const items = entries.map((song) => ({
    ...(list === 'top_albums' ? { kind: 'album', title: song.album } : { kind: 'song', title: song.song }),
    ...{ id: song.uri, artist: song.artist, album: song.album, genres: [song.genre], year: 2026 },
    // The catalogue knows an address only of what the user has played.
    ...(isPlayed(song) && { played: true, uri: song.uri }),
    art: coverOf(server, song),
  }));
  // Taken from the songs before the genre filter, so the other genres can still be chosen while
  // one is active.
  const genres = onePer(songs, 'genre').map((song) => song.genre);
  return { ...offer, ...page, items, genres, playlist_title: playlist?.title };
}

function searchCatalog(server: StandIn, text: string) {
  const songs = catalog(server);
  const artists = onePer(songs, 'artist').filter(({ artist }) => hasWords(text, artist));
  // An album is also found by its artist, whereas an artist is found by name alone.
  const albums = onePer(songs, 'album').filter(({ artist, album }) => hasWords(text, artist, album));
  return {
    artists: artists.map(({ artist, genre }) => ({ id: artist, name: artist, type: 'Group', disambiguation: genre })),
    albums: albums.map(({ album = '', artist }) => ({
      ...{ id: album, title: album, artist, year: 2021 },
      art: coverUrl(server, album),
    })),
  };
}

const newAlbums: [artist: string, album: string, genre: string, songs: string[]][] = [
  ['The Harbour Lights', 'Spring Tide', 'Folk', ['Lantern Song', 'Gull and Gannet']],
  ['Wren Halloran', 'Hedgerow', 'Folk', ['Blackthorn Winter', 'The Long Field', 'Stile']],
  ['Mireille Diop', 'Corniche', 'Jazz', ['Dakar at Six', 'Salt Pink Lake']],
  ['Northern Relay', 'Shortwave', 'Indie', ['Call Sign', 'Fog Signal', 'Over and Out']],
  ['Hallam & Sato', 'Glasshouse', 'Ambient', ['Condensation', 'Fern Light']],
];

/** Music beyond the user's own: the lists to discover, and the search of the catalogue. */
export const discoverMusic = defineSubject({
  routes: (_state, server) => [
    get('/music/discover', ({ query }) => discover(server, query)),
    get('/music/brainz', ({ query }) => searchCatalog(server, query.get('search') ?? ''), { withQuery: 'search' }),
  ],
  samples(_state, server) {
    const songs = newAlbums.flatMap(([artist, album, genre, titles]) =>
      titles.map((title) => songTrack(title, artist, 228, { album, genre })),
    );
    // The songs go into `known` and not onto the shelf, so they count as unplayed unless the shelf
    // has an item with the same `uri`.
    for (const song of songs) server.state(music).known.set(song.uri, song);
  },
});
