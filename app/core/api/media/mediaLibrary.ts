import * as v from 'valibot';
import { get, slow, withQuery } from '~/core/net/call';
import { flag, flags, id, list, maybe, maybeNumbers, record, text, texts } from '~/lib/data/fields';

const chapter = v.object({
  index: maybe(v.number()),
  ...texts('song', 'title', 'artist', 'album', 'genre'),
  ...maybeNumbers('start', 'end'),
});

const libraryFields = v.object({
  id: maybe(id),
  ...texts('uri', 'title', 'song', 'artist', 'album', 'genre', 'art', 'path', 'kind', 'source', 'session'),
  ...texts('author', 'series', 'narrator', 'link'),
  channel: maybe(v.object({ ...texts('name', 'uploader'), topic: flag })),
  /** One long video of many songs, each of them a chapter. */
  mix: flag,
  chapters: list(chapter),
  /** The thread that played it is only guessed. */
  ...flags('inferred', 'finished'),
  ...maybeNumbers('at', 'plays', 'progress', 'tracks', 'rotation'),
  /** The moods that the song is played under as backing music. */
  moods: list(v.string()),
  /** A vote is offered only when its field is present. */
  ...v.entriesFromList(['liked', 'disliked', 'bed_suggested'], maybe(v.boolean())),
  /** False for a saved link whose file the server does not hold yet. */
  downloaded: maybe(v.boolean()),
});

/** A row without an id is known by its address. */
export const libraryItem = v.pipe(
  libraryFields,
  v.transform((item) => ({ ...item, id: item.id ?? item.uri })),
);

/** Something that the user played or keeps: a song, a book, an episode. */
export type LibraryItem = v.InferOutput<typeof libraryItem>;

const recentMedia = v.object({
  items: list(libraryItem),
  list: v.fallback(v.string(), 'recent'),
  /** The lists that the server offers for this kind. */
  lists: v.fallback(v.array(v.string()), ['recent']),
});

export const fetchRecentMedia = (signal?: AbortSignal, kind = 'music', list = 'recent', q = '') => {
  const query = { kind: kind !== 'music' && kind, list: list !== 'recent' && list, q: q.trim() || false } as const;
  return get(withQuery('/music/recent', query), recentMedia, signal);
};

const textOrNumber = v.fallback(v.pipe(id, v.transform(String)), '');

/** What the search shows of a record of any kind of media. */
const searchEntry = v.object({
  ...v.entriesFromList(['title', 'song', 'name', 'uri', 'year'], textOrNumber),
  ...v.entriesFromList(['artist', 'author', 'show', 'channel', 'teacher', 'known_for'], textOrNumber),
});
export type MediaSearchEntry = v.InferOutput<typeof searchEntry>;

const searchGroups = record(v.object({ mine: list(searchEntry), found: list(searchEntry) }));
export type MediaSearchAnswer = { q: string; groups: v.InferOutput<typeof searchGroups> };

/** Searches all media. Results are grouped by kind, split into the user's own and others. */
export const searchMedia = (text: string, signal?: AbortSignal) => {
  const answer = v.object({ q: v.fallback(v.string(), text), groups: searchGroups });
  return get(withQuery('/media/search', { q: text }), answer, { ...slow, signal });
};

const mostNames = 200;
const personPlace = v.object(texts('country', 'state', 'city', 'photo'));

/** Where an artist, an author or a teacher is from. */
export type PersonPlace = v.InferOutput<typeof personPlace>;

export const fetchMediaPeople = (kind: string, names: string[], signal?: AbortSignal) =>
  get(
    withQuery('/media/people', { kind, name: names.slice(0, mostNames) }),
    v.object({ places: record(personPlace) }),
    { ...slow, signal },
  );

const personProfile = v.object({
  ...texts('name', 'photo', 'photo_large', 'region', 'description'),
  facts: list(v.string()),
  links: list(v.object({ label: text, url: v.string() })),
});
export type PersonProfile = v.InferOutput<typeof personProfile>;

export const fetchMediaPerson = (kind: string, name: string, signal?: AbortSignal) =>
  get(withQuery('/media/person', { kind, name }), v.object({ profile: maybe(personProfile) }), { ...slow, signal });
