import * as v from 'valibot';
import { filled, get, post, rawAnswer, slow, whereShown, withQuery } from '~/core/net/call';
import { flag, flags, type Id, id, idText, list, maybe, maybeNumbers, number, text, texts } from '~/lib/data/fields';

/** A year, which some catalogues write as a text. */
const year = maybe(id);

const artist = v.object({ id: idText, ...texts('name', 'type', 'area', 'disambiguation') });
const album = v.object({ id, ...texts('title', 'artist', 'type', 'art'), year });
const track = v.object({ ...texts('title', 'artist', 'album', 'art'), ...maybeNumbers('length_s', 'n', 'disc') });

export type CatalogAlbum = v.InferOutput<typeof album>;
export type CatalogTrack = v.InferOutput<typeof track>;

const catalog = '/music/brainz';

/** Searches the open music catalogue, which includes music the server can't play immediately. */
export const searchMusicCatalog = (text: string, signal?: AbortSignal) =>
  get(withQuery(catalog, { search: text }), v.object({ artists: list(artist), albums: list(album) }), {
    ...slow,
    signal,
  });

const artistPage = v.object({
  artist: maybe(
    v.object({
      ...texts('name', 'type', 'area', 'disambiguation'),
      /** Dates that begin with the year. */
      ...texts('begin', 'end'),
      tags: list(v.string()),
    }),
  ),
  sections: list(v.object({ type: text, albums: list(album) })),
});

export const fetchCatalogArtist = (artist: string, signal?: AbortSignal) =>
  get(withQuery(catalog, { artist }), artistPage, { ...slow, signal });

export const fetchCatalogAlbum = (id: Id, signal?: AbortSignal) =>
  get(withQuery(catalog, { album: id }), v.object({ album: maybe(album), tracks: list(track) }), { ...slow, signal });

/** Finds an artist in the catalogue by name; none if there is no match. */
export const findCatalogArtist = (name: string, signal?: AbortSignal) =>
  get(withQuery(catalog, { name }), v.object({ artist: maybe(v.object({ id: idText })) }), { ...slow, signal });

const popular = v.object({
  tracks: list(track),
  albums: list(album),
  live: list(album),
  similar: list(artist),
});

export const fetchArtistPopular = (artist: string, signal?: AbortSignal) =>
  get(withQuery(catalog, { popular: artist }), popular, { ...slow, signal });

/** Plays an album of the catalogue, as far as the server finds its songs. */
export const playCatalogAlbum = (album: Id) => post(catalog, { album }, rawAnswer, { ...slow, ...whereShown });

const discovered = v.object({
  id,
  ...texts('title', 'artist', 'album', 'art', 'uri', 'kind'),
  year,
  genres: list(v.string()),
  ...flags('played', 'liked'),
});
export type DiscoveredMusic = v.InferOutput<typeof discovered>;

const discoverPage = v.object({
  items: list(discovered),
  page: number,
  more: flag,
  /** What the server offers: lists to choose from, and genres for the one that is shown. */
  lists: list(v.string()),
  genres: list(v.string()),
  playlists: list(v.object({ id, ...texts('title', 'date') })),
  /** `user` is the account the lists come from; `reason` is shown above the rows. */
  ...texts('user', 'reason', 'playlist_title'),
});
export type DiscoverPage = v.InferOutput<typeof discoverPage>;

interface DiscoverOptions {
  page?: number;
  hidePlayed?: boolean;
  q?: string;
  genre?: string;
  playlist?: string;
}

export const discoverMusic = (
  list: string,
  { page = 1, hidePlayed = true, q, genre, playlist }: DiscoverOptions = {},
  signal?: AbortSignal,
) => {
  const choice = filled({ q, genre, playlist });
  const path = withQuery('/music/discover', { list, page, hide_played: hidePlayed ? 1 : 0, ...choice });
  return get(path, discoverPage, { ...slow, signal });
};

const version = v.object({ id, ...texts('uri', 'title', 'kind', 'channel'), duration_s: maybe(v.number()) });

/** Other recordings of a song. */
export const fetchSongVersions = (uri: string, title?: string, signal?: AbortSignal) =>
  get(withQuery('/music/versions', { uri, title: title || false }), v.object({ versions: list(version) }), {
    ...slow,
    signal,
  });

const channelSong = v.object({
  id,
  ...texts('uri', 'title', 'art', 'artist'),
  mix: flag,
  ...maybeNumbers('at', 'published'),
});

const musicChannel = v.object({
  /** `youtube` is the channel's own page. */
  ...texts('name', 'youtube'),
  details: maybe(
    v.object(texts('name', 'banner', 'photo', 'photo_large', 'country', 'subscribers', 'videos', 'description')),
  ),
  played: list(channelSong),
  uploads: list(channelSong),
});
export type MusicChannel = v.InferOutput<typeof musicChannel>;

/** Finds an artist's channel by name, URL or one of its videos. */
export const fetchMusicChannel = (
  { name, url, vid }: { name?: string; url?: string; vid?: string },
  signal?: AbortSignal,
) => {
  const path = withQuery('/music/channel', filled({ name, url, vid }));
  return get(path, v.object({ channel: maybe(musicChannel) }), { ...slow, signal });
};
