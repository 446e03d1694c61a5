/*
 * Narrows library rows to those that match a typed query. A mix is also found by the artists and
 * songs of its chapters.
 */
import type { LibraryItem } from '~/core/api/media/mediaLibrary';
import { textFilter } from '~/media/ui/lists/search';

export const rowsMatching = textFilter((item: LibraryItem) => {
  const { title, artist, album, song, genre, author, series, narrator, channel, chapters } = item;
  const own = [title, artist, album, song, genre, author, series, narrator, channel?.name, channel?.uploader];
  return [...own, ...chapters.flatMap((chapter) => [chapter.artist, chapter.song])];
});
