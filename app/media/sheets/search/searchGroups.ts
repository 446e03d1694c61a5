/*
 * Turns a search answer into the sections a page lists. Each kind's own and found entries are
 * joined, cut to a few and reduced to a text and some facts; kinds that the page does not show or
 * that have no entries drop out.
 */
import type { MediaSearchAnswer, MediaSearchEntry } from '~/core/api/media/mediaLibrary';
import type { TextKey } from '~/i18n/runtime';
import type { SearchKind } from '~/media/page/tabNames';

/**
 * Counts the user's own and the found entries together.
 */
const entriesPerGroup = 6;

/**
 * The order here is the order of the sections, whatever order the caller's kinds have.
 */
const searchAllKinds: { kind: SearchKind; head: TextKey }[] = [
  { kind: 'music', head: 'media.kindMusic' },
  { kind: 'book', head: 'media.kindBooks' },
  { kind: 'podcast', head: 'media.kindPodcasts' },
  { kind: 'practice', head: 'media.practice' },
  { kind: 'movie', head: 'media.watchMovies' },
  { kind: 'tv', head: 'media.watchShows' },
  { kind: 'person', head: 'media.watchPeople' },
];

/**
 * The first field that is not empty wins, with the uri as the last resort.
 */
const searchEntryText = ({ title, song, name, uri }: MediaSearchEntry) => title || song || name || uri;

/**
 * At most two facts: the first name that is filled in, and the year.
 */
const entryFacts = ({ artist, author, show, channel, teacher, known_for, year }: MediaSearchEntry) =>
  [artist || author || show || channel || teacher || known_for, year].filter(Boolean);

/** The first entries of each kind that the page can show, the user's own first. */
export function searchGroups({ groups }: MediaSearchAnswer, kinds: readonly SearchKind[]) {
  return searchAllKinds.flatMap(({ kind, head }) => {
    const { mine = [], found = [] } = groups[kind] ?? {};
    // With 4 of the user's own and 5 found, the list holds those 4 and the first 2 found, and
    // positions 0 to 3 are marked as mine. Six or more of the user's own leave no room for found
    // ones.
    const entries = [...mine, ...found].slice(0, entriesPerGroup).map((entry, at) => ({
      key: at,
      text: searchEntryText(entry),
      facts: entryFacts(entry),
      mine: at < mine.length,
    }));
    // flatMap drops the empty array, so such a kind leaves no gap.
    return kinds.includes(kind) && entries.length > 0 ? [{ kind, head, entries }] : [];
  });
}
