/*
 * Builds the contents of the filter menu from the watch list's model. The user's own lists and the
 * discover part are always present; the parts below them depend on the view, with narrowing
 * choices for a discover list and genres for an own list. Picks go straight to the model and close
 * the menu. Choices that need more room go through `openSheet`, and the caller both closes the
 * menu and shows the sheet.
 */
import { useTranslate } from '~/i18n/runtime';
import type { WatchListModel } from '~/media/watch/useWatchList';
import { MenuCheck, MenuItem, MenuPart, MenuRadios } from '~/shell/overlay/MenuItem';
import { browseLabel, discoverLabel, ownView, setFilters } from './choices';
import { type BrowseMode, listSets, offeredDiscoverLists, ownListLabels } from './vocabulary';
import { decades, spanLabel } from './years';

export type DiscoverSheet = 'services' | 'filters' | 'years';

interface FilterMenuProps {
  model: WatchListModel;
  lastYear: number;
  close: () => void;
  openSheet: (sheet: DiscoverSheet) => void;
}

/**
 * The views that have a browse item here: one for each list set, then the calendar. A single
 * opened list has none, but `browseKey` can still tie it to one of these.
 */
const browseModes: BrowseMode[] = [
  ...listSets.map((which) => ({ name: 'lists' as const, which })),
  { name: 'calendar' },
];

/**
 * Gives a mode the text that serves as its React key and decides which item is marked. An opened
 * list answers with `from`, so the item with that key stays marked while the list is open.
 */
const browseKey = (mode: BrowseMode) => {
  if (mode.name === 'list') return mode.from;
  return mode.name === 'lists' ? mode.which : mode.name;
};

function DiscoverPart({ model: { kind, choices, show, own, discover }, close, openSheet }: FilterMenuProps) {
  const t = useTranslate();
  const { view } = choices;
  // Undefined until the own list has loaded. Free films then don't show, and the service item
  // depends on `discover.offered` alone.
  const offers = own.load.data;
  // Free films are offered for the movie kind only, and only if the server says that it has them.
  const freeFilms = kind === 'movie' && offers?.free_films ? (['free'] as const) : [];
  // Outside a discover view this is undefined, which matches no list, so no discover item is
  // marked.
  const chosen = view.name === 'discover' ? view.list : undefined;
  // Shows the view, then closes the menu. The service item doesn't use it, because a service must
  // first be picked in the sheet.
  const pick: typeof show = (next) => {
    show(next);
    close();
  };
  return (
    <MenuPart title="media.watchDiscoverHead">
      {[...offeredDiscoverLists(discover.offered), ...freeFilms].map((list) => (
        <MenuItem key={list} chosen={list === chosen} onClick={() => pick({ name: 'discover', list })}>
          {discoverLabel(t, kind, { name: 'discover', list })}
        </MenuItem>
      ))}
      {(offers?.by_service || discover.offered.includes('service')) && (
        <MenuItem chosen={chosen === 'service'} data-testid="watch-services-key" onClick={() => openSheet('services')}>
          {t('media.watchOnService')}
        </MenuItem>
      )}
      {browseModes.map((mode) => (
        <MenuItem
          key={browseKey(mode)}
          chosen={view.name === 'browse' && browseKey(view.mode) === browseKey(mode)}
          onClick={() => pick({ name: 'browse', mode })}
        >
          {browseLabel(t, kind, mode)}
        </MenuItem>
      ))}
    </MenuPart>
  );
}

interface GenrePartProps {
  /**
   * Pairs of the stored value and the text shown. `GenrePart` puts an empty value in front, which
   * stands for all genres.
   */
  genres: [value: string, label: string][];
  value: string;
  onChoose: (genre: string) => void;
}

function GenrePart({ genres, value, onChoose }: GenrePartProps) {
  const t = useTranslate();
  return (
    <MenuPart title="media.watchGenreHead">
      <MenuRadios options={[['', t('media.watchGenreAll')], ...genres]} value={value} onChoose={onChoose} />
    </MenuPart>
  );
}

/** What narrows a discover list. */
function NarrowingParts({ model: { choices, choose, discover }, lastYear, close, openSheet }: FilterMenuProps) {
  const t = useTranslate();
  // Undefined while the list loads. The filters item is then absent and the genres are empty, but
  // the hide-watched check still shows, because only an explicit `signed_in` of false removes it.
  const page = discover.load.data;
  const pick: typeof choose = (change) => {
    choose(change);
    close();
  };
  // This setting belongs to `discover` and not to the choices, so it can't go through `pick`.
  const toggleHideWatched = () => {
    discover.toggleHideWatched();
    close();
  };
  // In the years part, a decade or the empty span marks its radio. Any other span marks the range
  // item instead, so a custom range is still seen as chosen.
  return (
    <>
      {page && page.filters.length > 0 && (
        <MenuItem
          chosen={setFilters(choices).length > 0}
          data-testid="watch-filters-key"
          onClick={() => openSheet('filters')}
        >
          {t('media.watchFilters')}
        </MenuItem>
      )}
      <GenrePart
        genres={page?.genres.map(({ slug, name }) => [slug, name || slug]) ?? []}
        value={choices.genre}
        onChoose={(genre) => pick({ genre })}
      />
      <MenuPart title="media.watchYearHead">
        <MenuRadios
          options={['', ...decades].map((span) => [span, spanLabel(t, span, lastYear) || t('media.watchYearAny')])}
          value={choices.years}
          onChoose={(years) => pick({ years })}
        />
        <MenuItem
          chosen={choices.years !== '' && !decades.includes(choices.years)}
          data-testid="watch-years-key"
          onClick={() => openSheet('years')}
        >
          {t('media.watchYearRange')}
        </MenuItem>
      </MenuPart>
      {page?.signed_in !== false && (
        <MenuPart title="media.watchDiscoverShow">
          <MenuCheck chosen={discover.hideWatched} onClick={toggleHideWatched}>
            {t('media.watchHideWatched')}
          </MenuCheck>
        </MenuPart>
      )}
    </>
  );
}

/** The items of the watch tab's filter menu. */
export function FilterMenu(props: FilterMenuProps) {
  const t = useTranslate();
  const { model, close } = props;
  const { choices, choose, own } = model;
  const view = choices.view.name;
  // Empty until the own list has something to show, and the genre part is then left out.
  const ownGenres = own.shown?.genres ?? [];
  const pick: typeof choose = (change) => {
    choose(change);
    close();
  };
  return (
    <>
      <MenuPart title="media.listHead">
        {own.offered.map((list) => (
          <MenuItem
            key={list}
            chosen={list === own.list && (view === 'own' || view === 'search')}
            onClick={() => {
              // The list is kept in `own`, apart from the choices, so two calls are needed: this
              // one selects the list, and the next leaves a discover, browse or search view for
              // it. Without the second, the old view would stay in front.
              own.setList(list);
              pick({ view: ownView });
            }}
          >
            {t(ownListLabels[list])}
          </MenuItem>
        ))}
      </MenuPart>
      <DiscoverPart {...props} />
      {view === 'discover' && <NarrowingParts {...props} />}
      {view === 'own' && ownGenres.length > 0 && (
        <GenrePart
          genres={ownGenres.map((genre) => [genre, genre])}
          value={choices.ownGenre}
          onChoose={(ownGenre) => pick({ ownGenre })}
        />
      )}
    </>
  );
}
