import * as v from 'valibot';
import type { WatchDiscoverPage } from '~/core/api/media/watch';
import type { Translate } from '~/i18n/runtime';
import { flag, id, record, texts } from '~/lib/data/fields';
import { type Store, windowStore } from '~/lib/store';
import type { WatchKind } from '~/media/page/tabNames';
import {
  type BrowseMode,
  discoverListLabel,
  discoverLists,
  discoverSorts,
  kindWords,
  listSetLabels,
  listSets,
} from './vocabulary';
import { spanLabel } from './years';

const discoverView = v.union([
  v.object({ name: v.literal('discover'), list: v.picklist([...discoverLists, 'free']) }),
  v.object({
    name: v.literal('discover'),
    list: v.literal('service'),
    service: v.object({ id, ...texts('name', 'logo') }),
  }),
]);
type DiscoverView = v.InferOutput<typeof discoverView>;

const browseMode = v.union([
  v.object({ name: v.literal('lists'), which: v.picklist(listSets) }),
  v.object({ name: v.literal('calendar') }),
]);

const chosenView = v.union([
  v.object({ name: v.literal('own') }),
  v.object({ name: v.literal('browse'), mode: browseMode }),
  discoverView,
]);
type ChosenView = v.InferOutput<typeof chosenView>;

/** What the tab shows under its tools. */
export type WatchView = ChosenView | { name: 'search' } | { name: 'browse'; mode: BrowseMode };

/** Whether a view is a choice that holds. A search or an opened list only shows over it until the user leaves. */
export const isChoice = (view: WatchView): view is ChosenView => v.is(chosenView, view);

export const ownView = { name: 'own' } as const;

const storedChoices = v.object({
  view: v.fallback(chosenView, ownView),
  /** `genre` is the slug of the discover genre. An empty text means no choice. */
  ...texts('ownGenre', 'genre', 'years'),
  /** Free films have genres of their own, which mean nothing to the other lists. */
  genreIsOfFreeFilms: flag,
  /** The values of the server's extra filters, by id. */
  filters: record(v.string()),
  discoverSort: v.fallback(v.picklist(discoverSorts), 'listed'),
});
type StoredChoices = v.InferOutput<typeof storedChoices>;

export type WatchChoices = Omit<StoredChoices, 'view'> & { view: WatchView };

/** What "Clear all" resets. */
export const noFilters = { view: ownView, ownGenre: '', genre: '', years: '', filters: {} };

export const firstChoices: StoredChoices = { ...noFilters, genreIsOfFreeFilms: false, discoverSort: 'listed' };

const choicesOf = (kind: WatchKind) => windowStore(`mivora.media.watch.choices.${kind}`, storedChoices, firstChoices);

/** Each window's choices, which hold until the user changes them. */
export const watchChoices: Record<WatchKind, Store<StoredChoices>> = { movie: choicesOf('movie'), tv: choicesOf('tv') };

export function withView(choices: WatchChoices, view: WatchView): WatchChoices {
  if (view.name !== 'discover') return { ...choices, view };
  const isFree = view.list === 'free';
  return {
    ...choices,
    view,
    genreIsOfFreeFilms: isFree,
    genre: isFree === choices.genreIsOfFreeFilms ? choices.genre : '',
  };
}

export const setFilters = ({ filters }: WatchChoices) => Object.entries(filters).filter(([, value]) => value);

export function discoverLabel(t: Translate, kind: WatchKind, view: DiscoverView): string {
  if (view.list !== 'service')
    return t(view.list === 'free' ? 'media.watchFreeFilms' : discoverListLabel(kind, view.list));
  return view.service.id === 'free' ? t('media.watchFreeToWatch') : view.service.name || t('media.watchServicesTitle');
}

export function browseLabel(t: Translate, kind: WatchKind, mode: BrowseMode): string {
  if (mode.name === 'list') return mode.list.name;
  return t(mode.name === 'lists' ? listSetLabels[mode.which] : kindWords[kind].calendar);
}

/** A choice in force, and the change that clears it. */
export interface ChoicePill {
  key: string;
  label: string;
  cleared: Partial<WatchChoices>;
}

/** The pills of a discover list's genre and years. */
export function narrowingPills(
  t: Translate,
  choices: WatchChoices,
  page: WatchDiscoverPage | undefined,
  lastYear: number,
) {
  const { genre, years } = choices;
  const genreName = page?.genres.find(({ slug }) => slug === genre)?.name || genre;
  const pills: ChoicePill[] = [
    { key: 'genre', label: genreName, cleared: { genre: '' } },
    { key: 'year', label: spanLabel(t, years, lastYear), cleared: { years: '' } },
  ];
  return pills.filter(({ label }) => label);
}

/** The pills of the server's extra filters. */
export const filterPills = (choices: WatchChoices, page: WatchDiscoverPage | undefined): ChoicePill[] =>
  setFilters(choices).map(([id, value]) => {
    const options = page?.filters.find((filter) => filter.id === id)?.options;
    const label = options?.find((option) => option.value === value)?.label || value;
    return { key: `filter:${id}`, label, cleared: { filters: { ...choices.filters, [id]: '' } } };
  });
