import * as v from 'valibot';
import { formatLocale, type TextKey } from '~/i18n/runtime';
import { highestFirst } from '~/lib/data/lists';
import { readStored, writeStored } from '~/lib/storage';
import { parseStored } from '~/lib/store';
import type { SpaceChip } from './spaces';

export type SpaceKind = 'group' | 'project';

/** What can be left out of the spaces of each kind. */
export const hideOptions = {
  group: ['empty', 'needs', 'chosen'],
  project: ['empty', 'needs', 'working', 'mail', 'chosen'],
} as const;
export type HideOption = (typeof hideOptions)['project'][number];

export const spaceSorts = ['listed', 'name', 'most', 'needs'] as const;
export type SpaceSort = (typeof spaceSorts)[number];

export const spaceKindLabels: Record<SpaceKind, TextKey> = {
  group: 'chats.spacesGroups',
  project: 'chats.spacesProjects',
};

const hideLabels: Record<Exclude<HideOption, 'empty'>, TextKey> = {
  needs: 'chats.spacesOnlyNeeds',
  chosen: 'chats.spacesOnlyChosen',
  working: 'chats.spacesOnlyWorking',
  mail: 'chats.spacesOnlyMail',
};

export function hideLabel(kind: SpaceKind, option: HideOption): TextKey {
  if (option !== 'empty') return hideLabels[option];
  return kind === 'group' ? 'chats.spacesHideEmpty' : 'chats.spacesHideEmptyProjects';
}

export const spaceSortLabels: Record<SpaceSort, TextKey> = {
  listed: 'chats.spacesSortListed',
  name: 'chats.spacesSortName',
  most: 'chats.spacesSortMost',
  needs: 'chats.spacesSortNeeds',
};

interface KindView {
  hide: HideOption[];
  sort: SpaceSort;
}

/** How the sheet lists the spaces of each kind. */
export type SpacesView = Record<SpaceKind, KindView>;

const viewKey = 'mivora.chat.spacesView';
/** Where older versions kept the one thing that could be hidden. */
const hideEmptyKey = 'mivora.chat.spacesHideEmpty';

function kindView(kind: SpaceKind, hidden: HideOption[]): v.GenericSchema<unknown, KindView> {
  const options: readonly HideOption[] = hideOptions[kind];
  const hide = v.pipe(
    v.array(v.unknown()),
    v.transform((chosen) => options.filter((option) => chosen.includes(option))),
  );
  return v.fallback(v.object({ hide: v.fallback(hide, hidden), sort: v.fallback(v.picklist(spaceSorts), 'listed') }), {
    hide: hidden,
    sort: 'listed',
  });
}

export function readSpacesView(): SpacesView {
  const hidden: HideOption[] = readStored(hideEmptyKey) === '1' ? ['empty'] : [];
  const form = v.object({ group: kindView('group', hidden), project: kindView('project', []) });
  return parseStored(readStored(viewKey), form, v.parse(form, {}));
}

export function saveSpacesView(view: SpacesView): void {
  writeStored(viewKey, JSON.stringify(view));
  writeStored(hideEmptyKey, view.group.hide.includes('empty') ? '1' : '');
}

/** How many conversations of a space need the user. */
const spaceNeedsCount = ({ tally }: SpaceChip) => tally.approval + tally.unread;

/** What the sheet knows of the spaces beside their counts. */
interface SpaceReaders {
  nameOf: (chip: SpaceChip) => string;
  mailOf: (chip: SpaceChip) => number;
  isChosen: (chip: SpaceChip) => boolean;
  /** Ticked at some point since the sheet opened. Such a space stays listed when it is unticked. */
  isTouched: (chip: SpaceChip) => boolean;
}

/** The spaces of one kind that show, in the order that the user chose. */
export function listSpaces(chips: SpaceChip[], { hide, sort }: KindView, readers: SpaceReaders): SpaceChip[] {
  const { nameOf, mailOf, isChosen, isTouched } = readers;
  const fits: Record<HideOption, (chip: SpaceChip) => boolean> = {
    empty: ({ tally }) => tally.total > 0,
    needs: (chip) => spaceNeedsCount(chip) > 0,
    working: ({ tally }) => tally.working > 0,
    mail: (chip) => mailOf(chip) > 0,
    chosen: isChosen,
  };
  const shown = chips.filter(
    (chip) => (isTouched(chip) && !hide.includes('chosen')) || hide.every((option) => fits[option](chip)),
  );
  if (sort === 'listed') return shown;
  if (sort === 'needs') {
    return highestFirst(
      shown,
      spaceNeedsCount,
      ({ tally }) => tally.working,
      ({ tally }) => tally.total,
    );
  }
  const { compare } = new Intl.Collator(formatLocale());
  const byName = shown.map((chip) => ({ chip, name: nameOf(chip) })).sort((one, two) => compare(one.name, two.name));
  const named = byName.map(({ chip }) => chip);
  return sort === 'name' ? named : highestFirst(named, ({ tally }) => tally.total);
}
