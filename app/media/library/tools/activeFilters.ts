/*
 * Derives a summary and removable pills from the current view, pairing each pill with the model or
 * place call that undoes it. An open catalogue is described by itself and its genre; otherwise the
 * list, the grouping and the place count.
 */
import type { Translate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import type { LibraryModel, LibraryView } from '~/media/library/model/LibraryModel';
import { type ListChoice, listChoice } from '~/media/library/model/libraryLists';
import type { PlacePath } from '~/media/sheets/places/placePath';
import type { FilterPill } from '~/shell/controls/listTools/ListToolsBar';

export interface FilterFacts {
  model: LibraryModel;
  view: LibraryView;
  /** The lists that can be chosen. */
  lists: ListChoice[];
  placePath: PlacePath;
}

/** Names what the list shows, and gives a pill for each choice that differs from the default. */
export function activeFilters(t: Translate, { model, view, lists, placePath }: FilterFacts) {
  const { catalog, grouping, list } = view;
  // The first list on offer is the default, and 'recent' stands in when none is offered.
  const firstList = lists[0]?.id ?? 'recent';
  const showFirstList = () => model.chooseList(firstList);
  const clearGenre = () => model.chooseGenre(undefined);
  const clearPlace = () => placePath.set([]);
  const clearAll = () => {
    model.chooseGrouping();
    clearPlace();
    showFirstList();
  };

  const pills: FilterPill[] = [];
  // Returns early, so a grouping or place that is still set gets no pill while a catalogue is
  // open.
  if (catalog) {
    // Falls back to the genre's id when the offer lacks it or gives it an empty name.
    const genre = view.catalogOffer.genres.find(({ id }) => id === catalog.genre)?.name || catalog.genre;
    pills.push({ key: 'catalog', label: t(catalog.list.label), clear: showFirstList });
    if (genre) pills.push({ key: 'genre', label: genre, clear: clearGenre });
    return { show: dotted(t(catalog.list.label), genre), pills, clearAll };
  }

  const listLabel = t(listChoice(model.kind, list).label);
  const groupingLabel = grouping.field && t(grouping.label);
  // With the lists recent and albums, choosing albums gives a pill and recent gives none. A single
  // list never gets one.
  if (lists.length > 1 && list !== firstList) pills.push({ key: 'list', label: listLabel, clear: showFirstList });
  if (groupingLabel) pills.push({ key: 'grouping', label: groupingLabel, clear: () => model.chooseGrouping() });
  if (placePath.where) pills.push({ key: 'where', label: placePath.where, clear: clearPlace });
  return { show: dotted(listLabel, groupingLabel, placePath.where), pills, clearAll };
}
