/*
 * Holds the rules of the all view as plain functions, without state or rendering. A catalogue
 * becomes a list, which can be matched against text and sorted; `groupPractices` then gathers it
 * into ordered groups, and `practiceLines` flattens those into the rows on screen. Groups list
 * their practices in the order in which they came, so sorting has to happen before grouping.
 * Whoever calls these functions supplies the translator, the current time and the folded keys.
 */
import { feedOf, type PracticeCatalog, type PracticeItem, type StyleNode } from '~/core/api/media/practice';
import { formatAgo } from '~/i18n/formatAgo';
import { formatLocale, type TextKey, type Translate } from '~/i18n/runtime';
import { highestFirst } from '~/lib/data/lists';
import { own } from '~/lib/data/records';
import { feedPlaceholder, lengthText, stylePathOf } from '~/media/practice/practiceItems';
import { textFilter } from '~/media/ui/lists/search';
import { startsWithPath, styleChildrenAt } from './styleTree';

export const listLabels = {
  all: 'media.practiceShowAll',
  recent: 'media.listRecent',
  most: 'media.listMost',
  unplayed: 'media.practiceListUnplayed',
} satisfies Record<string, TextKey>;
type ListFilter = keyof typeof listLabels;

export const practiceSortLabels = {
  usual: 'media.practiceSortTree',
  az: 'media.practiceSortAz',
  short: 'media.practiceSortShort',
  long: 'media.practiceSortLong',
} satisfies Record<string, TextKey>;
type PracticeSort = keyof typeof practiceSortLabels;

/**
 * A missing play count is the same as 0, so such a practice belongs to the unplayed list.
 */
const plays = (item: PracticeItem) => item.plays ?? 0;
const lastPlayed = (item: PracticeItem) => item.last_played ?? 0;

/** The practices of a list. "All" ends with a row for each feed that has no episodes yet. */
export function listedPractices({ items, feeds }: PracticeCatalog, filter: ListFilter): PracticeItem[] {
  if (filter === 'unplayed') return items.filter((item) => !plays(item));
  // Practices without plays are removed first; otherwise they would trail at the end of the list
  // with a time of 0.
  if (filter === 'recent') return highestFirst(items.filter(plays), lastPlayed);
  // Equal play counts are settled by the later time of playing.
  if (filter === 'most') return highestFirst(items.filter(plays), plays, lastPlayed);
  // Collects the feeds that own at least one item. Feeds are compared as objects here, not by
  // name.
  const filled = new Set(items.map((item) => feedOf(feeds, item)));
  return [...items, ...feeds.filter((feed) => !filled.has(feed)).map(feedPlaceholder)];
}

export const matchingPractices = textFilter(({ title, teacher, show, style }: PracticeItem) => [
  title,
  teacher,
  show,
  style,
]);

/** Practices of unknown length come last in both orders by length. */
export function sortPractices(items: PracticeItem[], sort: PracticeSort): PracticeItem[] {
  // Returns the very array it was given, so a caller must not change the result in place.
  if (sort === 'usual') return items;
  if (sort === 'az') return items.toSorted((one, other) => one.title.localeCompare(other.title, formatLocale()));
  // One descending sort serves both orders. For "short" the lengths are negated: 300 and 1,200
  // seconds become -300 and -1,200, which puts 300 first. A missing or zero length becomes
  // negative infinity, which is last whatever the sign.
  const sign = sort === 'long' ? 1 : -1;
  return highestFirst(items, ({ duration_s }) => (duration_s ? sign * duration_s : Number.NEGATIVE_INFINITY));
}

/** The figure that a row shows, which is the one its list is ordered by. `now` is in seconds. */
export function timeText(t: Translate, item: PracticeItem, filter: ListFilter, now: number): string {
  // A practice without plays falls through to its length, so the row does not say zero plays.
  if (filter === 'most' && item.plays) return t('media.plays', { n: item.plays });
  if (filter === 'recent' && item.last_played) return formatAgo(t, now - item.last_played);
  // Without a length the row shows how long ago the practice was added, and nothing if that is
  // unknown too.
  return lengthText(item) || (item.added ? formatAgo(t, now - item.added) : '');
}

export const groupingLabels = {
  source: 'media.practiceGroupSource',
  teacher: 'media.practiceGroupTeacher',
  style: 'media.practiceGroupStyle',
  benefit: 'media.practiceGroupBenefit',
  length: 'media.practiceGroupLength',
  folder: 'media.practiceGroupFolder',
  none: 'media.groupNone',
} satisfies Record<string, TextKey>;
export type Grouping = keyof typeof groupingLabels;

/**
 * The order of these entries is also the order of the groups, since the position of a key becomes
 * the group's rank.
 */
const sourceLabels: Record<string, TextKey> = {
  made: 'media.practiceMade',
  youtube: 'media.practiceYoutube',
  file: 'media.practiceFile',
  podcast: 'media.practicePodcast',
  embed: 'media.practiceEmbed',
};

/**
 * Limits in seconds, in rising order. The first band that fits is taken, so the order matters: 599
 * falls in the first band and 600 in the second. The infinite limit catches every longer practice.
 */
const lengthBands: { below: number; label: TextKey }[] = [
  { below: 600, label: 'media.practiceLenUnder10' },
  { below: 1_200, label: 'media.practiceLen10' },
  { below: 1_800, label: 'media.practiceLen20' },
  { below: Number.POSITIVE_INFINITY, label: 'media.practiceLen30' },
];

/**
 * Names the group for practices that fit nowhere. Groupings that are not listed here use the
 * general "not known" text.
 */
const leftoverLabels: Partial<Record<Grouping, TextKey>> = {
  length: 'media.practiceLenUnknown',
  benefit: 'media.practiceOther',
  folder: 'media.practiceNoFolder',
};

/**
 * Larger than any rank given out below, so the leftover group comes last however many practices it
 * has.
 */
const leftoverRank = Number.MAX_SAFE_INTEGER;

/** A group that a practice belongs to. Groups of a lower rank come first. */
interface Membership {
  name: string;
  rank: number;
  /** The practice's style lies further down than this group. */
  deeper?: boolean;
}

interface PracticeGroup extends Membership {
  /** What a folded group is stored as. */
  key: string;
  practices: PracticeItem[];
}

interface GroupOptions {
  grouping: Grouping;
  tree: StyleNode[];
  /** The style inside which the practices are grouped by style. */
  drill: string[];
}

function styleMembership(t: Translate, item: PracticeItem, { tree, drill }: GroupOptions): Membership[] {
  // Drops the part of the path that is already open. With the path Yoga, Yin, Long and Yoga open,
  // `name` is Yin and `below` is Long, so the group can be opened further. With Yoga, Yin open,
  // `name` is Long and `below` is undefined.
  const [name, below] = stylePathOf(item).slice(drill.length);
  const children = styleChildrenAt(tree, drill);
  if (name) {
    // Children keep the order of the tree. A style that the tree does not list gets a rank just
    // after the last child, so it is still shown.
    const at = children.findIndex((child) => child.name === name);
    return [{ name, rank: at < 0 ? children.length : at, deeper: below !== undefined }];
  }
  // At the top a practice without a style has no membership and goes to the leftover group.
  if (drill.length === 0) return [];
  // The practice belongs to the open style itself and to none beneath it. Its group ranks behind
  // the unlisted styles: with 4 children, those have rank 4 and this one 5.
  return [{ name: t('media.practiceStyleRest', { name: drill.at(-1) }), rank: children.length + 1 }];
}

function memberships(t: Translate, item: PracticeItem, options: GroupOptions): Membership[] {
  // Removes repeats, so a folder named twice does not list the practice twice, and drops empty
  // names. The equal rank of 0 leaves the order to size and then name.
  const unranked = (names: string[]) => [...new Set(names)].filter(Boolean).map((name) => ({ name, rank: 0 }));
  switch (options.grouping) {
    case 'source': {
      // A source that is not in the table yields no label and so ends up with the leftovers.
      const label = own(sourceLabels, item.source);
      return label ? [{ name: t(label), rank: Object.keys(sourceLabels).indexOf(item.source) }] : [];
    }
    case 'length': {
      // A missing or zero length matches no band, not even the first, and the practice goes to the
      // group of unknown length.
      const band = lengthBands.find(({ below }) => item.duration_s && item.duration_s < below);
      return band ? [{ name: t(band.label), rank: lengthBands.indexOf(band) }] : [];
    }
    case 'style':
      return styleMembership(t, item, options);
    case 'folder':
      return unranked(item.folders);
    case 'teacher':
    case 'benefit':
      return unranked([item[options.grouping].trim()]);
    case 'none':
      // Everything becomes a leftover here, which gathers the whole list in one group;
      // `practiceLines` then shows it without a head.
      return [];
  }
}

/** The groups of the all view, in their order. A practice that lies in two folders is in two groups. */
export function groupPractices(t: Translate, items: PracticeItem[], options: GroupOptions): PracticeGroup[] {
  const { grouping, drill } = options;
  const leftover = { name: t(leftoverLabels[grouping] ?? 'media.notKnown'), rank: leftoverRank };
  // Grouping by style must first drop what lies outside the open path. `styleMembership` cuts
  // names off by depth without comparing them, so a practice from another branch would land in a
  // wrong group.
  const inside = grouping === 'style' ? items.filter((item) => startsWithPath(stylePathOf(item), drill)) : items;
  const groups = new Map<string, PracticeGroup>();
  for (const item of inside) {
    const found = memberships(t, item, options);
    // A practice without memberships gets the leftover one, so none that is left in `inside` goes
    // missing.
    for (const { name, rank, deeper } of found.length > 0 ? found : [{ ...leftover, deeper: false }]) {
      // The grouping is part of the key, so folding a teacher does not fold a style of the same
      // name. Groups meet by name, and the first practice to arrive sets the rank.
      const group = groups.get(name) ?? { key: `${grouping}:${name}`, name, rank, practices: [] };
      group.practices.push(item);
      // One practice that lies further down is enough to make the whole group openable.
      group.deeper ||= deeper;
      groups.set(name, group);
    }
  }
  // Rank decides first, then the larger group, then the name. Folders with 2 and 5 practices come
  // out as 5, 2, and a leftover group of 9 still follows them.
  return [...groups.values()].sort(
    (one, other) =>
      one.rank - other.rank || other.practices.length - one.practices.length || one.name.localeCompare(other.name),
  );
}

/** A line of the all view: a group's head, or a practice. */
type PracticeLine = { key: string } & ({ group: PracticeGroup; open: boolean } | { item: PracticeItem });

export const practiceLines = (groups: PracticeGroup[], grouping: Grouping, folded: string[]): PracticeLine[] =>
  groups.flatMap((group) => {
    // The group's key is part of the row's key, because a practice in two folders has two rows and
    // its id alone would occur twice.
    const rows = group.practices.map((item) => ({ key: `${group.key}\n${item.id}`, item }));
    // Without grouping there is no head to unfold, so the folded keys are not consulted.
    if (grouping === 'none') return rows;
    const open = !folded.includes(group.key);
    // A folded group keeps its head, with the count of its practices, and gives up its rows.
    return [{ key: group.key, group, open }, ...(open ? rows : [])];
  });
