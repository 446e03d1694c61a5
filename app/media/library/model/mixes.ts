import type { LibraryItem } from '~/core/api/media/mediaLibrary';

/** A row of a library list: an item as the server sent it, or one song of a mix. */
export interface LibraryRow extends LibraryItem {
  /** For a song of a mix: the mix's title, and where the song lies in it, in seconds. */
  chapterOf?: string;
  start?: number;
  end?: number;
}

export const isMix = ({ mix, chapters }: LibraryItem) => mix && chapters.length > 0;

/** The name of the channel that published a mix; empty for other rows. */
export const mixChannel = (item: LibraryItem) => (isMix(item) && item.channel?.name) || '';

/** A row for each song of a mix. */
export const chapterRows = (mix: LibraryItem): LibraryRow[] =>
  mix.chapters.map(({ index, song, title, ...facts }, at) => ({
    ...mix,
    ...facts,
    id: `${mix.id}:${index ?? at}`,
    title: song || title,
    song: song || title,
    chapterOf: mix.title,
    chapters: [],
    mix: false,
  }));
