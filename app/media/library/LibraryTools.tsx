/*
 * Builds the search box of a library list, with its filter menu and its pills. `LibraryTools`
 * passes the same facts to `activeFilters`, which says what is narrowed and how to undo it, and to
 * `FilterMenu`, which offers the choices. Neither keeps state: they read the view and call the
 * model or the place path, and the next render shows the result. An open catalogue changes both,
 * since genres then take the place of grouping.
 */
import { type Translate, useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { kindLabels } from '~/media/page/tabNames';
import { MediaListTools } from '~/media/ui/lists/MediaListTools';
import { PlacePathMenu } from '~/media/ui/lists/PlacePathMenu';
import type { PlacePath } from '~/media/ui/lists/placePath';
import { labelledChoice } from '~/media/ui/mediaChoice';
import type { FilterPill } from '~/shell/controls/ListToolsBar';
import { MenuCheck, MenuItem, MenuPart } from '~/shell/overlay/MenuItem';
import type { LibraryModel, LibraryView } from './model/LibraryModel';
import { catalogLists, type ListChoice, librarySortLabels, libraryViews, listChoice } from './model/libraryLists';

/**
 * What the pills and the menu both need. They share it so that they agree on which list, grouping
 * and place are in force.
 */
interface FilterFacts {
  model: LibraryModel;
  view: LibraryView;
  /** The lists that can be chosen. */
  lists: ListChoice[];
  placePath: PlacePath;
}

/** Names what the list shows, and gives a pill for each choice that differs from the default. */
function activeFilters(t: Translate, { model, view, lists, placePath }: FilterFacts) {
  const { catalog, grouping, list } = view;
  // The first list on offer counts as the default. It gets no pill, and clearing goes back to it,
  // with `recent` standing in when no list is on offer.
  const firstList = lists[0]?.id ?? 'recent';
  const showFirstList = () => model.chooseList(firstList);
  const clearGenre = () => model.chooseGenre(undefined);
  const clearPlace = () => placePath.set([]);
  // Resets grouping, place and list together, even those without a pill at the moment, such as a
  // grouping set before a catalogue was opened.
  const clearAll = () => {
    model.chooseGrouping();
    clearPlace();
    showFirstList();
  };

  const pills: FilterPill[] = [];
  if (catalog) {
    // The genre is held as an id. Its name comes from the catalogue's offer, and the id itself is
    // shown while the offer does not name it.
    const genre = view.catalogOffer.genres.find(({ id }) => id === catalog.genre)?.name || catalog.genre;
    // The own list stays in the view beneath the catalogue, so removing this pill chooses that
    // list again rather than the default.
    pills.push({ key: 'catalog', label: t(catalog.list.label), clear: () => model.chooseList(list) });
    if (genre) pills.push({ key: 'genre', label: genre, clear: clearGenre });
    // Returns early because grouping and place belong to the user's own rows and would be
    // misleading beside a catalogue.
    return { show: dotted(t(catalog.list.label), genre), pills, clearAll };
  }

  const listLabel = t(listChoice(model.kind, list).label);
  const groupingLabel = grouping.field && t(grouping.label);
  // With a single list there is nothing to choose, so it gets no pill. With several, the first
  // still gets none, but its label remains in `show`.
  if (lists.length > 1 && list !== firstList) pills.push({ key: 'list', label: listLabel, clear: showFirstList });
  if (groupingLabel) pills.push({ key: 'grouping', label: groupingLabel, clear: () => model.chooseGrouping() });
  if (placePath.where) pills.push({ key: 'where', label: placePath.where, clear: clearPlace });
  return { show: dotted(listLabel, groupingLabel, placePath.where), pills, clearAll };
}

interface FilterMenuProps extends FilterFacts {
  offersPlaces: boolean;
  close: () => void;
}

/** Which list shows, and how it is narrowed and grouped. Every choice closes the menu. */
function FilterMenu({ model, view, lists, placePath, offersPlaces, close }: FilterMenuProps) {
  const t = useTranslate();
  const { kind } = model;
  const { catalog, catalogOffer: offer } = view;
  // Wraps a choice so that the menu closes right after it.
  const closing = (choose: () => void) => () => {
    choose();
    close();
  };
  const line = (key: string, label: string, chosen: boolean, choose: () => void) => (
    <MenuItem key={key} chosen={chosen} onClick={closing(choose)}>
      {label}
    </MenuItem>
  );
  // While a catalogue is open, no own list is marked as chosen, although the view still holds one.
  const listLine = ({ id, label }: ListChoice) =>
    line(id, t(label), !catalog && id === view.list, () => model.chooseList(id));

  // An offer without lists sets no limit, so the kind's full set appears. Otherwise a list must be
  // named in the offer: with only `top` offered, the others drop out.
  const catalogs = catalogLists[kind].filter(({ id }) => offer.lists.length === 0 || offer.lists.includes(id));
  // The user's lists marked `discover` share one part of the menu with the catalogue lists and
  // come first. A catalogue list is matched by identity, so the chosen one must be the object from
  // `catalogLists`, not a copy.
  const discoverLines = [
    ...lists.filter(({ discover }) => discover).map(listLine),
    ...catalogs.map((one) => line(one.id, t(one.label), one === catalog?.list, () => model.chooseCatalog(one))),
  ];
  // Music offers genres in whichever catalogue list is open, other kinds only in `top`. The menu
  // also needs an open catalogue before it shows them.
  const hasGenres = offer.genres.length > 0 && (kind === 'music' || catalog?.list.id === 'top');

  // The parts follow the view: genres with a catalogue, hiding played items with a music
  // catalogue, grouping without one. The first genre line has an empty key and clears the genre.
  // The grouping is compared by identity, like the catalogue list.
  return (
    <>
      {lists.length > 1 && (
        <MenuPart title="media.listHead">{lists.filter(({ discover }) => !discover).map(listLine)}</MenuPart>
      )}
      {discoverLines.length > 0 && <MenuPart title="media.watchDiscoverHead">{discoverLines}</MenuPart>}
      {catalog && hasGenres && (
        <MenuPart title="media.watchGenreHead">
          {line('', t('media.watchGenreAll'), !catalog.genre, () => model.chooseGenre(undefined))}
          {offer.genres.map(({ id, name }) => line(id, name, id === catalog.genre, () => model.chooseGenre(id)))}
        </MenuPart>
      )}
      {catalog && kind === 'music' && (
        <MenuPart title="media.watchDiscoverShow">
          <MenuCheck chosen={view.hidePlayed} onClick={closing(model.toggleHidePlayed)}>
            {t('media.discoverHidePlayed')}
          </MenuCheck>
        </MenuPart>
      )}
      {!catalog && (
        <MenuPart title="media.groupHead">
          {libraryViews[kind].map((one) =>
            line(one.id, t(one.field ? one.label : 'media.groupNone'), one === view.grouping, () =>
              model.chooseGrouping(one),
            ),
          )}
        </MenuPart>
      )}
      {offersPlaces && <PlacePathMenu places={placePath} onPicked={close} />}
    </>
  );
}

/**
 * Books have no catalogue to search, so their entry is undefined. That drops the search key from
 * the tools and leaves the box with its plain placeholder.
 */
const searchTexts = {
  music: { key: 'media.musicSearchKey', placeholder: 'media.musicSearchPlaceholder' },
  podcast: { key: 'media.podcastSearchKey', placeholder: 'media.podcastSearchPlaceholder' },
  book: undefined,
} as const;

/** The search box of a library list, with its menus and the pills of its filters. */
export function LibraryTools({ offersPlaces, ...facts }: FilterFacts & { offersPlaces: boolean }) {
  const t = useTranslate();
  const { model, view } = facts;
  const { show, pills, clearAll } = activeFilters(t, facts);
  const search = searchTexts[model.kind];
  // Names the kind being filtered. It gives way to the search's own placeholder while a catalogue
  // search is on.
  const findIn = t('media.findIn', { kind: t(kindLabels[model.kind]) });
  return (
    <div>
      <MediaListTools
        id={`media-${model.kind}-filter`}
        query={view.query}
        setQuery={model.setQuery}
        placeholder={search && view.searching ? t(search.placeholder) : findIn}
        show={show}
        sort={labelledChoice(t, librarySortLabels, view.sort, model.chooseSort)}
        pills={pills}
        onClearAll={clearAll}
        find={
          search && {
            label: t(search.key),
            on: view.searching,
            testId: 'music-search-key',
            onToggle: model.toggleSearch,
          }
        }
        filterMenu={(close) => <FilterMenu {...facts} offersPlaces={offersPlaces} close={close} />}
      />
    </div>
  );
}
