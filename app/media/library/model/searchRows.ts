import type { LibraryItem } from '~/core/api/media/mediaLibrary';
import { searchFold } from '~/lib/text';

/** Lower case without accents, with one space for every run of other characters than letters and digits. */
const foldWords = (text: string) =>
  searchFold(text)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** Without its spaces a text still contains each of its words, and "acdc" finds "AC/DC". */
const squash = (text: string) => foldWords(text).replaceAll(' ', '');

const squashedRows = new WeakMap<LibraryItem, string>();

/** A row's searchable text. It is folded once, not at every key. */
function textOf(item: LibraryItem): string {
  let text = squashedRows.get(item);
  if (text === undefined) {
    const { title, artist, album, song, genre, author, series, narrator, channel, chapters } = item;
    const own = [title, artist, album, song, genre, author, series, narrator, channel?.name, channel?.uploader];
    text = squash([...own, ...chapters.flatMap((chapter) => [chapter.artist, chapter.song])].join(' '));
    squashedRows.set(item, text);
  }
  return text;
}

function withAllWords<T>(entries: T[], query: string, squashed: (entry: T) => string): T[] {
  const words = foldWords(query).split(' ').filter(Boolean);
  if (words.length === 0) return entries;
  return entries.filter((entry) => {
    const text = squashed(entry);
    return words.every((word) => text.includes(word));
  });
}

/** The rows that contain every word of the query. */
export const rowsMatching = (items: LibraryItem[], query: string) => withAllWords(items, query, textOf);

/** The things whose name contains every word of the query. */
export const namesMatching = <T extends { name: string }>(named: T[], query: string) =>
  withAllWords(named, query, ({ name }) => squash(name));
