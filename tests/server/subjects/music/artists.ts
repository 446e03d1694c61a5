/*
 * Builds the answers about artists, albums and versions of songs from the tracks that the music
 * subject knows, and fills the rest with fixed facts and made-up titles. Nothing is stored here:
 * the catalogue is read from that subject's state at each request, so it is empty until songs are
 * put there. The ids in one answer are plain names and titles, which can be sent back as the query
 * of the next. The POST route is the exception to mere reading, as it loads an album into the
 * shared player.
 */
import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { coverOf, coverUrl } from './musicState';
import { music } from './player';
import { videoUri } from './sampleTracks';
import type { Track } from './TrackQueue';

const day = 86_400;

/**
 * Tracks without a `song`, such as mixes, are left out of the whole catalogue.
 */
const songs = (server: StandIn) => [...server.state(music).known.values()].filter(({ song }) => song);
const songsBy = (server: StandIn, name: string) => songs(server).filter(({ artist }) => artist === name);
/**
 * A `Set` keeps the order of first appearance, so albums and artists come in catalogue order.
 * Tracks without an album or artist add nothing.
 */
const distinct = (values: (string | undefined)[]) => [...new Set(values)].filter((value) => value !== undefined);

// In this catalogue an artist's id is the name, and an album's id its title.
const albumsBy = (server: StandIn, name: string) =>
  distinct(songsBy(server, name).map(({ album }) => album)).map((title) => albumOf(server, title));

const albumOf = (server: StandIn, title: string) => ({ id: title, title, year: 2021, art: coverUrl(server, title) });

/**
 * The name and colon at the front of the title matter: `albumTracks` finds the artist by them.
 */
const liveAlbum = (server: StandIn, name: string) => ({ ...albumOf(server, `${name}: Live at the Pier`), year: 2023 });

function albumTracks(server: StandIn, id: string): Track[] {
  // No track need carry the live album's title. "Tidepool: Live at the Pier" matches by its prefix
  // and gives all of Tidepool's songs, while "Drift" matches by album.
  const tracks = songs(server).filter(({ album, artist }) => album === id || id.startsWith(`${artist}: `));
  // Thrown while the tracks are still being gathered, so a request to play an unknown album leaves
  // the player's queue alone.
  if (!tracks.length) throw new HttpError(404, 'no such release');
  return tracks;
}

function channelOf(server: StandIn, name: string) {
  // Gives seconds, not milliseconds. The played songs lie 0.1, 3.1, 6.1 and so on days back, so
  // the newest comes first.
  const ago = (days: number) => Date.now() / 1_000 - days * day;
  // An unknown name is no error here: it still gets a channel, with an empty `played`.
  const own = songsBy(server, name);
  return {
    name,
    youtube: `https://www.youtube.com/@${name.replace(/\W/g, '')}`,
    details: {
      name,
      banner: coverUrl(server, `${name} banner`),
      photo: coverUrl(server, name),
      country: 'United Kingdom',
      subscribers: '48K subscribers',
      videos: '63 videos',
      description: 'Songs written between the tides, recorded in a net loft with the windows open.',
    },
    played: own.map((track, index) => ({
      ...{ id: track.uri, uri: track.uri, title: track.song, artist: name },
      art: coverOf(server, track),
      at: ago(0.1 + index * 3),
    })),
    uploads: ['Tour Diary, Week One', 'Lantern Song (Live Session)'].map((title, index) => ({
      ...{ id: title, uri: videoUri(title), title },
      art: coverUrl(server, title),
      published: ago(4 + index * 17),
    })),
  };
}

function popularOf(server: StandIn, name: string) {
  // The artist asked for is taken out before the first three are chosen as similar.
  const others = distinct(songs(server).map(({ artist }) => artist)).filter((artist) => artist !== name);
  return {
    tracks: songsBy(server, name).map((track) => ({
      ...{ title: track.song, album: track.album, length_s: track.seconds },
      art: coverOf(server, track),
    })),
    albums: albumsBy(server, name),
    live: [liveAlbum(server, name)],
    similar: others.slice(0, 3).map((artist) => ({ id: artist, name: artist })),
  };
}

const artistPage = (server: StandIn, name: string) => ({
  artist: { name, type: 'Group', area: 'Falmouth', begin: '2014-05', tags: ['folk', 'acoustic'] },
  sections: [
    { type: 'album', albums: albumsBy(server, name) },
    { type: 'live', albums: [liveAlbum(server, name)] },
  ],
});

function albumPage(server: StandIn, id: string) {
  // Throws when nothing matches, so there is a first track to take the artist from.
  const tracks = albumTracks(server, id);
  return {
    album: { ...albumOf(server, id), artist: tracks[0]?.artist },
    tracks: tracks.map(({ song, seconds }, index) => ({ n: index + 1, disc: 1, title: song, length_s: seconds })),
  };
}

/**
 * The lengths grow by 37 seconds from one version to the next: 241, 278 and 315.
 */
const versionsOf = (title: string) =>
  Object.entries({ live: 'Live at the Pier', acoustic: 'Kitchen Session', remix: 'Tidepool Remix' }).map(
    ([kind, name], index) => ({
      ...{ id: kind, uri: videoUri(name), title: `${title} (${name})`, kind },
      channel: 'Pier Sessions',
      duration_s: 241 + index * 37,
    }),
  );

/** What the server knows about artists: their channels, their releases and other versions of their songs. */
export const artists = defineSubject({
  features: { music_channel: true },
  routes(_state, server) {
    // Registers the same path once for each query field, with its own way to answer. A missing
    // value reaches the answer as an empty string.
    const catalog = (field: string, answer: (server: StandIn, value: string) => object) =>
      get('/music/brainz', ({ query }) => ({ ...answer(server, query.get(field) ?? '') }), { withQuery: field });
    return [
      get('/music/channel', ({ query }) => ({ channel: channelOf(server, query.get('name') ?? '') })),
      get('/music/versions', ({ query }) => ({ versions: versionsOf(query.get('title') ?? '') })),
      catalog('name', (_, name) => (songsBy(server, name).length ? { artist: { id: name } } : {})),
      catalog('popular', popularOf),
      catalog('artist', artistPage),
      catalog('album', albumPage),
      post('/music/brainz', ({ body }) => server.state(music).player.load(albumTracks(server, String(body.album)))),
    ];
  },
});
