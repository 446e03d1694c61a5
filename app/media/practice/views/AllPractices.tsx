/*
 * Shows the practice catalogue as foldable groups, or hands the same screen to a search of the
 * video site while `model.finding` is set. The parent owns the model and the row renderer;
 * `AllTools` changes the model through its menus, pills and find key, and `GroupedRows` draws the
 * groups that the model has already worked out. Two ways of narrowing are kept apart: folding a
 * group is stored across visits, while opening a style moves the model's `drill` path one step
 * deeper.
 */
import type { ReactNode } from 'react';
import * as v from 'valibot';
import type { PracticeCatalog, PracticeItem } from '~/core/api/media/practice';
import { useTranslate } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import { storedStore, useStore } from '~/lib/store';
import { dotted } from '~/lib/text';
import { OpenStyleKey, StyleCrumbs } from '~/media/practice/StyleChooser';
import { ChoiceItems, MediaListTools } from '~/media/ui/lists/MediaListTools';
import { GroupHead, NearRows } from '~/media/ui/lists/MediaRow';
import { useInnerPage } from '~/shell/nav/scroll/scrollPlaces';
import { MenuPart, MenuRadios } from '~/shell/overlay/MenuItem';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { practiceLines } from './allViewRules';
import { PracticeFind } from './PracticeFind';
import type { AllViewModel } from './useAllView';

/**
 * Holds the keys of the groups that are closed, not of those that are open, so a group that turns
 * up for the first time starts unfolded. The keys are the ones that `groupPractices` builds.
 */
const foldedGroups = storedStore('mivora.media.practice.closed', v.array(v.string()), []);

function AllTools({ model }: { model: AllViewModel }) {
  const t = useTranslate();
  const { filter, grouping, sort, finding, findStyles } = model;
  // Null both when no search is on and when the search is by words, so a non-null value means that
  // a style is being searched for.
  const style = finding?.by === 'style' ? finding.style : null;
  const byWords = finding?.by === 'words';
  // The starting choices, "all" and "source", get no pill. With the list on "most" and the
  // grouping on "source" there is one pill, and clearing it sets the list back to "all".
  const ownPills = [
    ...(filter.value === 'all' ? [] : [{ key: 'list', label: filter.label, clear: () => filter.choose('all') }]),
    ...(grouping.value === 'source'
      ? []
      : [{ key: 'group', label: grouping.label, clear: () => grouping.choose('source') }]),
  ];
  // A search by style replaces the catalogue, so the pills for list and grouping would describe
  // something that is not on screen. The style's pill stands alone and clearing it ends the
  // search.
  const pills = style ? [{ key: 'style', label: style, clear: model.endFind }] : ownPills;

  const filterMenu = (close: () => void) => {
    // The list and the grouping shape the catalogue and have no effect on a search, so choosing
    // either also ends the search. Without that the choice would change nothing visible.
    const backToList = () => {
      model.endFind();
      close();
    };
    return (
      <>
        <MenuPart title="media.listHead">
          <ChoiceItems of={filter} close={backToList} />
        </MenuPart>
        {findStyles.length > 0 && (
          <MenuPart title="media.watchDiscoverHead">
            <MenuRadios
              options={findStyles.map((name) => [name, name])}
              value={style ?? ''}
              onChoose={(chosen) => {
                // Starts a search for the style, which swaps the grouped rows for `PracticeFind`.
                // The menu closes here because, unlike the two choices around it, this one must
                // not end the search.
                model.findStyle(chosen);
                close();
              }}
            />
          </MenuPart>
        )}
        <MenuPart title="media.groupHead">
          <ChoiceItems of={grouping} close={backToList} />
        </MenuPart>
      </>
    );
  };

  return (
    <MediaListTools
      id="practice-filter"
      query={model.query}
      setQuery={model.setQuery}
      placeholder={t(finding ? 'media.practiceFindPlaceholder' : 'media.practiceFind')}
      show={style ?? dotted(filter.label, grouping.label)}
      sort={sort}
      pills={pills}
      onClearAll={() => {
        // Runs the pills that are on show, so during a style search this ends the search and
        // leaves the stored list and grouping as they were.
        for (const pill of pills) pill.clear();
      }}
      filterMenu={filterMenu}
      onFilterOpen={model.loadFindStyles}
      sortMenuLabel={t('media.practiceSortHead')}
      find={{
        label: t('media.practiceFindKey'),
        on: byWords,
        testId: 'practice-find-key',
        onToggle: model.toggleFind,
      }}
    />
  );
}

interface AllPracticesProps {
  catalog: PracticeCatalog;
  model: AllViewModel;
  renderRow: (item: PracticeItem) => ReactNode;
}

/** The way back up from a style that has opened in place of all. */
function OpenStyle({ path, onPath }: { path: string[]; onPath: (path: string[]) => void }) {
  // Going back climbs one level at a time: from the path Yoga, Yin it sets Yoga, and from Yoga it
  // sets the empty path, which takes this component away.
  useInnerPage(() => onPath(path.slice(0, -1)));
  return <StyleCrumbs path={path} onPath={onPath} />;
}

function GroupedRows({ catalog, model, renderRow }: AllPracticesProps) {
  const t = useTranslate();
  const folded = useStore(foldedGroups);
  const { groups, grouping, filter, query, drill, setDrill } = model;
  // Feeds count as content too, since a feed without episodes still gets a row in the "all" list.
  if (catalog.items.length + catalog.feeds.length === 0) return <LoadState empty={t('media.practiceEmpty')} />;
  // Tells two kinds of empty list apart: nothing is left unplayed, or the chosen list and find
  // text leave nothing. Any play count above zero counts as played.
  const allPlayed = filter.value === 'unplayed' && catalog.items.every(({ plays }) => plays);
  return (
    <>
      {grouping.value === 'style' && drill.length > 0 && <OpenStyle path={drill} onPath={setDrill} />}
      <LoadState
        empty={groups.length === 0 && t(allPlayed ? 'media.practiceEmptyUnplayed' : 'media.nothingKind')}
        typed={query}
        filtered={drill.length > 0}
      />
      <NearRows lines={practiceLines(groups, grouping.value, folded)} keyOf={({ key }) => key}>
        {(line) => {
          // A line is either a practice or a group's head. Practices go to the parent's renderer,
          // and what follows can rely on `line.group`.
          if ('item' in line) return renderRow(line.item);
          const { key, name, practices, deeper } = line.group;
          return (
            <GroupHead
              name={name}
              count={practices.length}
              open={line.open}
              onToggle={() => foldedGroups.set((now) => toggled(now, key))}
            >
              {deeper && <OpenStyleKey name={name} onClick={() => setDrill([...drill, name])} />}
            </GroupHead>
          );
        }}
      </NearRows>
      {groups.length > 0 && <p className="hint">{t('media.practiceHint')}</p>}
    </>
  );
}

/** The whole catalogue in groups, or a search of the video site for more. */
export function AllPractices(props: AllPracticesProps) {
  const { model } = props;
  const { finding } = model;
  return (
    <>
      <AllTools model={model} />
      {finding ? (
        <PracticeFind
          words={model.query}
          style={finding.by === 'style' ? finding.style : ''}
          onStyles={model.learnFindStyles}
        />
      ) : (
        <GroupedRows {...props} />
      )}
    </>
  );
}
