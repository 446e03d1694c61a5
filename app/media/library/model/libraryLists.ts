/*
 * Holds the tables that say, for each kind of media, which lists, catalogues, groupings and sub
 * views can be chosen, with the text key that labels each. Small lookups turn a stored or offered
 * id into an entry of these tables. Ids tie it together: the server offers lists by id, and other
 * code compares the same strings, so renaming one here alone breaks that match. The tables are
 * plain shared data that nothing here changes.
 */
import type { TextKey } from '~/i18n/runtime';
import type { LibraryKind } from '~/media/page/tabNames';

export interface CatalogList {
  id: string;
  label: TextKey;
}

/**
 * The text under empty is per list, because a list without rows means something different in each,
 * such as nothing liked or nothing finished.
 */
export interface ListChoice extends CatalogList {
  empty: TextKey;
  /** The filter menu shows it under "Discover". */
  discover?: boolean;
}

/**
 * One object serves all three kinds, so changing it for one kind changes it for the others. It is
 * also the fallback of listChoice, so each kind's table has to keep it.
 */
const recent: ListChoice = { id: 'recent', label: 'media.listRecent', empty: 'media.nothingKind' };
const most: ListChoice = { id: 'most', label: 'media.listMost', empty: 'media.nothingKind' };

/** The lists that a server may keep of each kind. */
export const libraryLists: Record<LibraryKind, ListChoice[]> = {
  music: [
    recent,
    { id: 'liked', label: 'media.listLiked', empty: 'media.emptyLiked' },
    most,
    { id: 'stations', label: 'media.listStations', empty: 'media.emptyStations' },
    { id: 'albums', label: 'media.listAlbums', empty: 'media.emptyAlbums' },
    { id: 'sung', label: 'media.listSung', empty: 'media.emptySung' },
  ],
  book: [
    recent,
    { id: 'progress', label: 'media.listProgress', empty: 'media.emptyProgress' },
    { id: 'finished', label: 'media.listFinished', empty: 'media.emptyFinished' },
    { id: 'all', label: 'media.listAll', empty: 'media.emptyAll' },
    most,
    { id: 'added', label: 'media.listAdded', empty: 'media.emptyAll', discover: true },
    { id: 'unstarted', label: 'media.listUnstarted', empty: 'media.emptyUnstarted', discover: true },
  ],
  podcast: [recent, most, { id: 'saved', label: 'media.listSaved', empty: 'media.emptySaved' }],
};

/**
 * An id that this kind lacks gives the recent list: 'albums' is found for music, but for a book it
 * yields recent.
 */
export const listChoice = (kind: LibraryKind, id: string) => libraryLists[kind].find((one) => one.id === id) ?? recent;

/** The known lists among those that the server offers, in its order; all of them until it has answered. */
export function availableLists(kind: LibraryKind, offered: string[] | undefined, hasSung: boolean): ListChoice[] {
  // The sung list is dropped before the server's order is applied, so an offer of 'sung' cannot
  // bring it back when hasSung is false.
  const known = libraryLists[kind].filter(({ id }) => hasSung || id !== 'sung');
  // Going through the offered ids keeps the server's order, and an unknown id adds nothing. An
  // empty offer gives an empty result; only undefined falls back to the known lists.
  return offered?.flatMap((id) => known.filter((one) => one.id === id)) ?? known;
}

/** Whether the user put the list's rows there, and can remove them again. */
export const isKeptList = (list: string) => list === 'saved' || list === 'albums';

/** The lists of the open catalogues: music to discover, and podcasts to browse. */
export const catalogLists: Record<LibraryKind, CatalogList[]> = {
  music: [
    { id: 'for_you', label: 'media.discoverForYou' },
    { id: 'created_for', label: 'media.discoverCreatedFor' },
    { id: 'fresh', label: 'media.discoverFresh' },
    { id: 'top_songs', label: 'media.discoverTopSongs' },
    { id: 'top_albums', label: 'media.discoverTopAlbums' },
    { id: 'like_playing', label: 'media.discoverLikePlaying' },
  ],
  book: [],
  podcast: [
    { id: 'top', label: 'media.podcastTop' },
    { id: 'following', label: 'media.podcastFollowingList' },
    { id: 'new', label: 'media.podcastNew' },
  ],
};

/**
 * Each name is also the key of a text field on a library row, which grouping reads and trims
 * directly.
 */
export type GroupField = 'artist' | 'album' | 'genre' | 'author' | 'series';

export interface Grouping extends CatalogList {
  /** Absent for the plain list. */
  field?: GroupField;
}

const genres: Grouping = { id: 'genres', label: 'media.viewGenres', field: 'genre' };

/** The groupings of each kind: first the plain list, then the one by people. */
export const libraryViews: Record<LibraryKind, [plain: Grouping, people: Grouping, ...Grouping[]]> = {
  music: [
    { id: 'songs', label: 'media.viewSongs' },
    { id: 'artists', label: 'media.viewArtists', field: 'artist' },
    { id: 'albums', label: 'media.viewAlbums', field: 'album' },
    genres,
  ],
  book: [
    { id: 'books', label: 'media.viewBooks' },
    { id: 'authors', label: 'media.viewAuthors', field: 'author' },
    { id: 'series', label: 'media.viewSeries', field: 'series' },
    genres,
  ],
  podcast: [
    { id: 'episodes', label: 'media.viewEpisodes' },
    { id: 'shows', label: 'media.viewShows', field: 'author' },
    genres,
  ],
};

/**
 * Relies on the people grouping standing second, which the tuple type of libraryViews only partly
 * enforces: it demands an entry there, not the right one.
 */
export const peopleLabel = (kind: LibraryKind) => libraryViews[kind][1].label;

export type SubView = 'all' | 'people' | 'genres';

export const librarySubViews: Record<LibraryKind, SubView[]> = {
  music: ['all', 'people'],
  book: ['all', 'people', 'genres'],
  podcast: ['all', 'people'],
};

/**
 * Only the people label depends on the kind, for example artists for music and authors for books.
 */
export const subViewLabel = (kind: LibraryKind, subView: SubView): TextKey =>
  (({ all: 'media.practiceShowAll', people: peopleLabel(kind), genres: genres.label }) as const)[subView];

export const librarySortLabels = { usual: 'media.practiceSortTree', az: 'media.practiceSortAz' } as const;
/**
 * Taken from the keys of the labels, so a new sort needs a label first. Sorting code tests for
 * 'az' and treats any other value as the usual order.
 */
export type LibrarySort = keyof typeof librarySortLabels;
