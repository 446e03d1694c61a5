import type { StandIn } from '../../StandIn';
import { coverOf, votesOn } from '../music/musicState';
import { music } from '../music/player';
import type { Track } from '../music/TrackQueue';

export type Kind = 'music' | 'book' | 'podcast';

/** Something that the user played or keeps. */
export interface ShelfItem extends Track {
  kind: Kind;
  id?: string;
  /** The one list that it was put on, if it is not simply something played. */
  keptIn?: 'saved' | 'albums' | 'stations';
  /** It was the outro of a reply. */
  sung?: boolean;
  at?: number;
  plays?: number;
  progress?: number;
  finished?: boolean;
  author?: string;
  series?: string;
  narrator?: string;
  channel?: { name: string; topic?: boolean };
  session?: string;
  inferred?: boolean;
  downloaded?: boolean;
  link?: string;
  source?: string;
  tracks?: number;
}

export const idOf = ({ id, uri }: ShelfItem) => id ?? uri;

const fold = (text: string) => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase();

/** Whether the texts hold every word of a query. */
export function hasWords(query: string, ...texts: (string | undefined)[]): boolean {
  const all = fold(texts.join(' '));
  return fold(query)
    .split(/\s+/)
    .every((word) => all.includes(word));
}

export const itemHasWords = (query: string, { title, artist, album, genre, author, series, chapters }: ShelfItem) =>
  hasWords(query, title, artist, album, genre, author, series, ...(chapters ?? []).map((one) => one.artist));

/** An item as the library's lists send it. */
export function describeItem(server: StandIn, item: ShelfItem) {
  const { seconds, keptIn, sung, chapters = [], ...facts } = item;
  const isMusic = item.kind === 'music';
  return {
    ...facts,
    ...(isMusic && !keptIn && votesOn(server.state(music), item.uri)),
    id: idOf(item),
    art: coverOf(server, item),
    mix: isMusic && chapters.length > 0,
    chapters: chapters.map((chapter, index) => ({ ...chapter, index, song: chapter.title })),
  };
}
