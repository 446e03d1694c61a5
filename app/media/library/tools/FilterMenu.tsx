/*
 * Builds the filter menu from what the model and view offer at the moment, and sends each choice
 * straight to the model. Library lists and catalogues exclude each other: with a catalogue open
 * the menu can add genres and the switch for played music, without one it offers groupings. The
 * menu keeps no state, so the marks come from `view`.
 */
import { useTranslate } from '~/i18n/runtime';
import { catalogLists, type ListChoice, libraryViews } from '~/media/library/model/libraryLists';
import { PlacePathMenu } from '~/media/sheets/places/PlacePathMenu';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { MenuCheck, MenuPart } from '~/shell/overlay/menuLines';
import type { FilterFacts } from './activeFilters';

interface FilterMenuProps extends FilterFacts {
  offersPlaces: boolean;
  close: () => void;
}

/** Which list shows, and how it is narrowed and grouped. Every choice closes the menu. */
export function FilterMenu({ model, view, lists, placePath, offersPlaces, close }: FilterMenuProps) {
  const t = useTranslate();
  const { kind } = model;
  const { catalog, catalogOffer: offer } = view;
  // Wraps a choice so that the model hears of it before the menu closes.
  const closing = (choose: () => void) => () => {
    choose();
    close();
  };
  const line = (key: string, label: string, chosen: boolean, choose: () => void) => (
    <MenuItem key={key} chosen={chosen} onClick={closing(choose)}>
      {label}
    </MenuItem>
  );
  // While a catalogue shows, no library list is marked, even if `view.list` still has its id.
  const listLine = ({ id, label }: ListChoice) =>
    line(id, t(label), !catalog && id === view.list, () => model.chooseList(id));

  // An empty `offer.lists` means no restriction, not that nothing is offered: [] keeps every
  // catalogue of the kind, ['top'] keeps just that one.
  const catalogs = catalogLists[kind].filter(({ id }) => offer.lists.length === 0 || offer.lists.includes(id));
  // The library's own discover lists come before the catalogues. A catalogue is marked by object
  // identity, so `catalog.list` has to be the very entry of `catalogLists`, not a copy with the
  // same id.
  const discoverLines = [
    ...lists.filter(({ discover }) => discover).map(listLine),
    ...catalogs.map((one) => line(one.id, t(one.label), one === catalog?.list, () => model.chooseCatalog(one))),
  ];
  // Music can have genres in any catalogue, the other kinds only in 'top'. Without offered genres
  // the whole part is left out, including its line for all genres.
  const hasGenres = offer.genres.length > 0 && (kind === 'music' || catalog?.list.id === 'top');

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
