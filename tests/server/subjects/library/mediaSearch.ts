/*
 * Answers one query over the shelf, the known songs and the podcast directory. Each request reads
 * the state of those subjects afresh and sorts the hits by kind, with what the shelf holds under
 * `mine` and other matches under `found`. The searches in `sources` are merged in last, so a
 * source with the key `music`, `book` or `podcast` replaces the built-in group.
 */
import { get } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { music } from '../music/player';
import { library } from './library';
import { podcasts } from './podcasts';
import { hasWords, itemHasWords, type Kind } from './shelf';

type Source = (q: string) => { mine?: object[]; found?: object[] };

/**
 * An empty `q` becomes one empty word, which is part of any text, so it filters nothing out.
 */
function libraryGroups(server: StandIn, q: string) {
  const { items } = server.state(library);
  const mine = (kind: Kind) =>
    items
      .filter((item) => item.kind === kind && itemHasWords(q, item))
      .map((item) => ({ ...item, title: item.song ?? item.title }));
  // A shelf item with the same uri, of whatever kind, keeps a song out of `found`.
  const songs = [...server.state(music).known.values()]
    .filter(({ song, title, uri }) => song && hasWords(q, title) && !items.some((item) => item.uri === uri))
    .map(({ song, artist }) => ({ song, artist, year: 2026 }));
  const shows = server.state(podcasts).shows.filter((show) => hasWords(q, show.title, ...show.episodes));
  return {
    music: { mine: mine('music'), found: songs },
    book: { mine: mine('book') },
    podcast: { mine: mine('podcast'), found: shows },
  };
}

/** The search across all media. Other subjects add their kinds to `sources`. */
export const mediaSearch = defineSubject({
  state: () => ({ sources: {} as Record<string, Source> }),
  // The handler keeps this one object, so a source has to be added as a key of it. A new object
  // assigned to the state later would not reach the handler.
  routes: ({ sources }, server) => [
    get('/media/search', ({ query }) => {
      const q = query.get('q') ?? '';
      const others = Object.entries(sources).map(([kind, search]) => [kind, search(q)]);
      return { q, groups: { ...libraryGroups(server, q), ...Object.fromEntries(others) } };
    }),
  ],
});
