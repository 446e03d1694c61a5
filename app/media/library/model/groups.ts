import type { LibraryItem } from '~/core/api/media/mediaLibrary';
import { formatLocale } from '~/i18n/runtime';
import type { LibraryKind } from '~/media/page/tabNames';
import { foldName } from '~/media/player/mediaNames';
import { textFilter } from '~/media/ui/lists/search';
import type { GroupField, LibrarySort } from './libraryLists';
import { chapterRows, isMix, type LibraryRow, mixChannel, rowTitle } from './libraryRow';

/** A row under one name. Where spellings of a name differ, that of the highest rank is shown. */
interface Member {
  name: string;
  rank: number;
  row: LibraryRow;
}

export interface RowGroup {
  key: string;
  name: string;
  rows: LibraryRow[];
  /** The latest play, in seconds; 0 when there was none. */
  last: number;
  plays: number;
}

const nameKey = (name: string) => foldName(name) || name;

/** Groups in the order of their first member. Members without a name are left out. */
function gather(members: Member[], keyOf = (name: string) => name): RowGroup[] {
  const groups = new Map<string, RowGroup & { rank: number }>();
  for (const { name, rank, row } of members) {
    if (!name) continue;
    const key = keyOf(name);
    const group = groups.get(key) ?? { key, name, rank, rows: [], last: 0, plays: 0 };
    groups.set(key, group);
    if (rank > group.rank) Object.assign(group, { name, rank });
    group.rows.push(row);
    group.last = Math.max(group.last, row.at ?? 0);
    group.plays += row.plays ?? 1;
  }
  return [...groups.values()];
}

const memberBy = (row: LibraryRow, field: GroupField, rank = 0): Member => ({ name: row[field].trim(), rank, row });

/** An automatic topic channel spells an artist's name best, and the artist's own channel name worst. */
function artistRank({ artist, channel }: LibraryItem): number {
  if (channel?.topic) return 3;
  return channel && foldName(channel.name) === foldName(artist) ? 0 : 2;
}

/** The artists of a music row. A mix has those of its songs, and its channel. */
function artistCandidates(item: LibraryItem): Member[] {
  if (!isMix(item)) return [memberBy(item, 'artist', artistRank(item))];
  const songs = chapterRows(item).map((row) => memberBy(row, 'artist', 1));
  const channel = mixChannel(item).trim();
  return channel ? [...songs, { name: channel, rank: 0, row: item }] : songs;
}

export interface GroupedRows {
  named: RowGroup[];
  mixes: LibraryRow[];
  /** The rows that lack the field. */
  unknown: LibraryRow[];
}

/** Groups rows by a field. The songs of a music mix are grouped one by one. */
export function groupRows(items: LibraryItem[], kind: LibraryKind, field: GroupField): GroupedRows {
  const isMusicMix = (item: LibraryItem) => kind === 'music' && isMix(item);
  const members = items.flatMap((item) => {
    if (field === 'artist') return artistCandidates(item);
    return (isMusicMix(item) ? chapterRows(item) : [item]).map((row) => memberBy(row, field));
  });
  return {
    named: gather(members, field === 'artist' ? nameKey : undefined),
    mixes: items.filter(isMusicMix),
    unknown: members.filter(({ name }) => !name).map(({ row }) => row),
  };
}

/** The artists, authors or shows of the rows. */
export function groupPeople(items: LibraryItem[], kind: LibraryKind): RowGroup[] {
  const members = items.flatMap((item) => (kind === 'music' ? artistCandidates(item) : memberBy(item, 'author')));
  return gather(members, nameKey);
}

const byName = (one: RowGroup, other: RowGroup) => one.name.localeCompare(other.name, formatLocale());

const largestFirst = (one: RowGroup, other: RowGroup) =>
  other.rows.length - one.rows.length || other.last - one.last || byName(one, other);

const namedLike = textFilter(({ name }: RowGroup) => [name]);

/** The people to list. A query that is somebody's name hides the others; any other has only narrowed the rows. */
export function listPeople(people: RowGroup[], query: string, isFromHere: (name: string) => boolean): RowGroup[] {
  const named = namedLike(people, query);
  return (named.length > 0 ? named : people).filter(({ name }) => isFromHere(name)).sort(largestFirst);
}

export const listGenres = (items: LibraryItem[], sort: LibrarySort) =>
  gather(items.map((item) => memberBy(item, 'genre'))).sort(sort === 'az' ? byName : largestFirst);

/** A–Z goes by the titles that the rows show. */
export const sortRows = (items: LibraryItem[], sort: LibrarySort, kind: LibraryKind) =>
  sort === 'az'
    ? items.toSorted((one, other) => rowTitle(one, kind).localeCompare(rowTitle(other, kind), formatLocale()))
    : items;
