/*
 * Joins the watch tab's search box, filter menu, sort menu and sheets around one model.
 * `describeChoices` turns the model's state into the filter key's label and the pills, and each
 * pill carries the change that undoes it. The menu asks for a sheet by name; that name is the
 * state here, so one sheet at most is open. What a sheet returns goes back into the model, and the
 * label and pills follow from it on the next render.
 */
import { useState } from 'react';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { MediaListTools } from '~/media/ui/lists/MediaListTools';
import { labelledChoice } from '~/media/ui/mediaChoice';
import type { WatchListModel } from '~/media/watch/useWatchList';
import type { FilterPill } from '~/shell/controls/ListToolsBar';
import {
  browseLabel,
  type ChoicePill,
  discoverLabel,
  filterPills,
  narrowingPills,
  noFilters,
  ownView,
} from './choices';
import { WatchFiltersSheet, WatchServicesSheet, WatchYearsSheet } from './DiscoverSheets';
import { type DiscoverSheet, FilterMenu } from './FilterMenu';
import { discoverSorts, kindWords, ownListLabels, watchSortLabels } from './vocabulary';
import { decades, lastYearAt } from './years';

/** The filter key's label and the pills, which both say what the list shows. */
function describeChoices(t: Translate, model: WatchListModel, lastYear: number): { show: string; pills: FilterPill[] } {
  const { kind, choices, choose, own, discover } = model;
  const { view, ownGenre } = choices;
  // Turns the change that a pill describes into a call that makes it, which keeps the pill
  // builders in `choices` free of the model.
  const toPill = ({ key, label, cleared }: ChoicePill) => ({ key, label, clear: () => choose(cleared) });
  // Clearing the view's pill leads back to the user's own list.
  const viewPill = (label: string) => ({ key: view.name, label, cleared: { view: ownView } });

  if (view.name === 'discover') {
    const page = discover.load.data;
    // The view comes first, then genre and years if set. With a genre "Drama" and no years, the
    // label joins the list's name and "Drama", and there are two pills.
    const named = [viewPill(discoverLabel(t, kind, view)), ...narrowingPills(t, choices, page, lastYear)];
    // Extra filters get pills but stay out of the key's label. The free films show none, even if
    // filter values are still held from another list.
    const extra = view.list === 'free' ? [] : filterPills(choices, page);
    return { show: dotted(...named.map(({ label }) => label)), pills: [...named, ...extra].map(toPill) };
  }
  if (view.name === 'browse') {
    const label = browseLabel(t, kind, view.mode);
    return { show: label, pills: [toPill(viewPill(label))] };
  }
  // Reached for both the own and the search view. The first list offered counts as the default,
  // and 'recent' stands in when none is offered.
  const [first = 'recent'] = own.offered;
  const label = t(ownListLabels[own.list]);
  // The default list gets no pill, as there is nothing to clear; another list's pill returns to
  // the default.
  const pills = own.list === first ? [] : [{ key: 'list', label, clear: () => own.setList(first) }];
  if (ownGenre) pills.push(toPill({ key: 'genre', label: ownGenre, cleared: { ownGenre: '' } }));
  return { show: dotted(label, ownGenre), pills };
}

/** The watch tab's search box, with its menus and the sheets that they open. */
export function WatchTools({ model, label }: { model: WatchListModel; label: string }) {
  const t = useTranslate();
  const [sheet, setSheet] = useState<DiscoverSheet>();
  // Worked out once on mount, so the menu, the pills and the years sheet agree on the last year
  // across renders.
  const [lastYear] = useState(() => lastYearAt(Date.now()));
  const { kind, query, setQuery, choices, choose, show, isSearching, own, discover } = model;
  const { view, years } = choices;
  const words = kindWords[kind];
  // Discover lists have a sort of their own, kept in the choices. Every other view uses the own
  // list's sort, with the options for this kind.
  const sort =
    view.name === 'discover'
      ? labelledChoice(
          t,
          watchSortLabels,
          choices.discoverSort,
          (discoverSort) => choose({ discoverSort }),
          discoverSorts,
        )
      : labelledChoice(t, watchSortLabels, own.sort, own.setSort, words.sorts);
  const closeSheet = () => setSheet(undefined);

  // The years sheet gets an empty span when a decade is chosen, as decades belong to the menu's
  // radios. Only a custom range is carried into its boxes.
  return (
    <>
      <MediaListTools
        id={`media-watch-${kind}-filter`}
        query={query}
        setQuery={setQuery}
        placeholder={isSearching ? t(words.find) : t('media.findIn', { kind: label })}
        {...describeChoices(t, model, lastYear)}
        onClearAll={() => {
          // `noFilters` doesn't cover the own list's selection, so it is reset separately. The
          // sort orders are left as they are.
          own.setList(own.offered[0] ?? 'recent');
          choose(noFilters);
        }}
        filterMenu={(close) => (
          <FilterMenu
            model={model}
            lastYear={lastYear}
            close={close}
            openSheet={(name) => {
              // The menu is closed before its sheet opens. The sheet's name is held in this
              // component, so the sheet doesn't go away with the menu.
              close();
              setSheet(name);
            }}
          />
        )}
        sort={sort}
        sortMenuLabel={t('media.watchSortMenu')}
        find={{
          label: t(words.add),
          on: isSearching,
          testId: 'watch-add',
          onToggle: model.toggleSearch,
        }}
      />
      {sheet === 'years' && (
        <WatchYearsSheet
          span={decades.includes(years) ? '' : years}
          lastYear={lastYear}
          onApply={(span) => choose({ years: span })}
          onClose={closeSheet}
        />
      )}
      {sheet === 'services' && (
        <WatchServicesSheet
          kind={kind}
          chosen={'service' in view ? view.service.id : undefined}
          onPick={(service) => {
            closeSheet();
            // The service is stored within the view, so its name can be shown and its key marked
            // without loading the services again.
            show({ name: 'discover', list: 'service', service });
          }}
          onClose={closeSheet}
        />
      )}
      {sheet === 'filters' && (
        <WatchFiltersSheet
          filters={discover.load.data?.filters ?? []}
          values={choices.filters}
          onChange={(filters) => choose({ filters })}
          onClose={closeSheet}
        />
      )}
    </>
  );
}
