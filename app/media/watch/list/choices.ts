import type { WatchDiscoverPage } from '~/core/api/watch/watch';
import type { Translate } from '~/i18n/runtime';
import type { WatchKind } from '~/media/page/tabNames';
import { type BrowseMode, listSetLabels } from '~/media/watch/browse/browseMode';
import { spanLabel } from '~/media/watch/browse/years';
import { type DiscoverList, discoverListLabel, kindWords, type WatchSort } from './vocabulary';

type WatchService = WatchDiscoverPage['services'][number];

export type DiscoverView =
  { name: 'discover'; list: DiscoverList | 'free' } | { name: 'discover'; list: 'service'; service: WatchService };

/** What the tab shows under its tools. */
export type WatchView = { name: 'own' } | { name: 'search' } | { name: 'browse'; mode: BrowseMode } | DiscoverView;

/** The choices that last only while the list is open. An empty text means no choice. */
export interface WatchChoices {
  view: WatchView;
  ownGenre: string;
  /** The slug of the discover genre. */
  genre: string;
  /** Free films have genres of their own, which mean nothing to the other lists. */
  genreIsOfFreeFilms: boolean;
  years: string;
  /** The values of the server's extra filters, by id. */
  filters: Record<string, string>;
  discoverSort: WatchSort;
}

export const ownView: WatchView = { name: 'own' };

/** What "Clear all" resets. */
export const noFilters = { view: ownView, ownGenre: '', genre: '', years: '', filters: {} };

export const firstChoices = (searching: boolean): WatchChoices => ({
  ...noFilters,
  view: searching ? { name: 'search' } : ownView,
  genreIsOfFreeFilms: false,
  discoverSort: 'listed',
});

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
