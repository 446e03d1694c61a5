/*
 * Turns an item into search words, links to other sites and a list of facts. The query comes from
 * the cleaned title or from the song's own fields, and every search link made from it uses the
 * same words. The facts are built by a function chosen by the item's kind, each with a search
 * suited to its value, and those without a value are dropped at the end.
 */
import { bookSearchUrl, bookSiteName, lyricsSearchUrl, webSearchUrl } from '~/core/model/buildSettings';
import { youtubeWatchUrl } from '~/files/video/videoLinks';
import type { TextKey, Translate } from '~/i18n/runtime';
import { addressPart, collapseSpaces } from '~/lib/text';
import { youtubeIdOf } from '~/media/player/mediaNames';
import type { AboutItem } from './aboutItem';

type Words = (string | undefined)[];

/**
 * Leaves out undefined and empty parts, so a missing artist adds no stray space to a query.
 */
const words = (...parts: Words) => parts.filter(Boolean).join(' ');

/**
 * Takes the address first and the words later, so one site's search can be kept as a function and
 * used for many values.
 */
const searchAt =
  (address: string) =>
  (...parts: Words) =>
    address + addressPart(words(...parts));

const webSearch = searchAt(webSearchUrl);
const bookSearch = searchAt(bookSearchUrl);
const videoSearch = searchAt('https://www.youtube.com/results?search_query=');

/** Drops what video titles add to a name: "(Official Video)", "[4K]", " | Live at…". */
function cleanTitle(title: string): string {
  // Brackets become a space, not nothing, so the words around them stay apart. The cut needs white
  // space before the bar: "Night Ferry (Official Video) [4K] | Live" gives "Night Ferry", but
  // "A|B" stays whole.
  const [name = ''] = title.replace(/\([^)]*\)|\[[^\]]*\]|【[^】]*】/g, ' ').split(/\s[|｜]/);
  // A title that is all brackets, such as "(untitled)", would leave nothing to search for, so it
  // is kept as it is.
  return collapseSpaces(name) || title;
}

/** The words that find an item on other sites. */
export function lookUpQuery({ kind, title, chapter, artist, song, teacher, author }: AboutItem): string {
  // The track playing now outranks the item's own song and title, which may describe the mix
  // around it.
  if (chapter) return cleanTitle(chapter);
  if (kind === 'music') return song ? words(artist, song) : cleanTitle(title);
  // Only the first name that the title lacks is added. "Tides by Ana Reis (Unabridged)" already
  // holds its author and gains nothing, while "Body Scan" with teacher Ana becomes "Body Scan
  // Ana".
  const people = [kind === 'practice' ? teacher : undefined, author];
  return words(
    cleanTitle(title),
    people.find((name) => name && !title.includes(name)),
  );
}

/** The page that an item comes from, if its address is a video or a web link. */
export function sourceOf({ uri = '' }: AboutItem): { label: TextKey; url: string } | undefined {
  // The video id is tried first, so a video gets its watch page even where its address would also
  // pass as a web link.
  const id = youtubeIdOf(uri);
  if (id) return { label: 'media.aboutYouTube', url: youtubeWatchUrl(id) };
  const url = uri.replace(/^yt:/, '');
  // Only http and https pass. Any other scheme, such as "javascript:", yields no source, so it
  // never becomes a link in the sheet.
  return /^https?:\/\//i.test(url) ? { label: 'media.aboutSource', url } : undefined;
}

/** The sites to look an item up on. `language` chooses the edition of Wikipedia. */
export function lookUpLinks(t: Translate, item: AboutItem, language: string) {
  const query = lookUpQuery(item);
  const source = sourceOf(item);
  const wikipedia = searchAt(`https://${language}.wikipedia.org/w/index.php?search=`);
  return [
    ...(source ? [{ label: t(source.label), url: source.url }] : []),
    { label: t('media.aboutWeb'), url: webSearch(query) },
    { label: t('media.aboutWikipedia'), url: wikipedia(query) },
    ...(item.kind === 'music' ? [{ label: t('media.aboutLyrics'), url: searchAt(lyricsSearchUrl)(query) }] : []),
    ...(item.kind === 'book' ? [{ label: bookSiteName, url: bookSearch(query) }] : []),
  ];
}

/** A row of the facts list; `url` looks its value up. */
export interface Fact {
  label: TextKey;
  value: string | undefined;
  url?: string;
}

/**
 * The addresses here are built even when a value is undefined. That does no harm to the list,
 * because `factsOf` removes such rows.
 */
const practiceFacts = ({ teacher, style, benefit, length }: AboutItem): Fact[] => [
  { label: 'media.aboutTeacher', value: teacher, url: webSearch(teacher) },
  { label: 'media.aboutStyle', value: style, url: webSearch(style) },
  { label: 'media.aboutFor', value: benefit },
  { label: 'media.aboutLength', value: length },
];

/**
 * A song equal to the title has its value blanked, which makes `factsOf` drop the row instead of
 * repeating the sheet's title.
 */
const musicFacts = ({ title, chapter, song, artist, album, genre }: AboutItem): Fact[] => [
  { label: 'media.aboutTrack', value: chapter, url: videoSearch(cleanTitle(chapter ?? '')) },
  { label: 'media.aboutSong', value: song === title ? undefined : song, url: videoSearch(artist, song) },
  { label: 'media.aboutArtist', value: artist, url: videoSearch(artist) },
  { label: 'media.aboutAlbum', value: album, url: videoSearch(artist, album) },
  { label: 'media.aboutGenre', value: genre, url: videoSearch(genre, 'music') },
];

/**
 * `author` holds a book's author or a podcast's show, so the label and the search site change with
 * the kind.
 */
const spokenFacts = ({ kind, author, series, narrator, genre }: AboutItem): Fact[] => [
  kind === 'book'
    ? { label: 'media.aboutAuthor', value: author, url: bookSearch(author) }
    : { label: 'media.aboutShow', value: author, url: webSearch(author, 'podcast') },
  { label: 'media.viewSeries', value: series, url: bookSearch(series) },
  { label: 'media.aboutNarrator', value: narrator, url: webSearch(narrator, 'narrator audiobooks') },
  { label: 'media.aboutGenre', value: genre, url: kind === 'book' ? bookSearch(genre) : webSearch(genre, 'podcasts') },
];

/**
 * Each kind of item needs an entry here, because `factsOf` calls the result without checking it.
 */
const factsByKind = { practice: practiceFacts, music: musicFacts, book: spokenFacts, podcast: spokenFacts };

export const factsOf = (item: AboutItem) => factsByKind[item.kind](item).filter(({ value }) => value);
