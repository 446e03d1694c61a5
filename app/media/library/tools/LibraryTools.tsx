/*
 * Connects the shared list tools to one library: text, search mode and sort order come from
 * `view`, and changes go back through `model`. `activeFilters` turns the same facts into the
 * summary, the pills and the action that clears them, while `FilterMenu` gets those facts to offer
 * the choices.
 */
import { useTranslate } from '~/i18n/runtime';
import { kindLabels, sortLabels } from '~/media/library/model/libraryLists';
import { MediaListTools } from '~/media/ui/lists/MediaListTools';
import { MenuChoices } from '~/shell/overlay/MenuChoices';
import { activeFilters, type FilterFacts } from './activeFilters';
import { FilterMenu } from './FilterMenu';

/**
 * A kind set to undefined has no search key: books get no `find` toggle and keep the placeholder
 * for finding within the list.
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
  const findIn = t('media.findIn', { kind: t(kindLabels[model.kind]) });
  // The placeholder tells the two uses of the box apart. The search text appears only while
  // `view.searching` is on and the kind has search texts.
  return (
    <div>
      <MediaListTools
        id={`media-${model.kind}-filter`}
        query={view.query}
        setQuery={model.setQuery}
        placeholder={search && view.searching ? t(search.placeholder) : findIn}
        show={show}
        sort={t(sortLabels[view.sort])}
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
        sortMenu={(close) => (
          <MenuChoices
            labels={sortLabels}
            value={view.sort}
            onChoose={(sort) => {
              // The sort menu has to be closed here, whereas `FilterMenu` receives `close` and
              // calls it itself.
              model.chooseSort(sort);
              close();
            }}
          />
        )}
      />
    </div>
  );
}
