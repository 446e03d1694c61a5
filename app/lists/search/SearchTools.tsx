/*
 * Draws the tools of a search: a bar with the query, the pills and two menu keys, and below it
 * whichever menu is open. The choices belong to the caller: a change goes up through `onChange` as
 * a partial object and shows once it comes back in `choices`. `useListMenus` says which menu is
 * open and supplies the refs that the menus are anchored to. The agents and projects on offer are
 * gathered at each render from the known rows, the targets and the hits of the current answer.
 */
import type { ReactNode, RefObject } from 'react';
import { agentLabel, harnessIds } from '~/core/model/harnesses';
import type { SearchAnswer } from '~/core/search/searchAnswer';
import { targetsStore } from '~/core/sessions/cachedLists';
import { projectLabel } from '~/core/sessions/projects';
import { harnessOf } from '~/core/sessions/rows/rowKinds';
import { rowStore } from '~/core/sessions/rows/rowStore';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { withChosen } from '~/lists/model/menuOptions';
import { threadShowOptions } from '~/lists/model/threadFilter';
import { chatsShowLabels } from '~/sessions/chats/chatsFilters';
import { ListToolsBar, useListMenus } from '~/shell/controls/ListToolsBar';
import { MenuChecks, MenuChoices, MenuPart, MenuRadios } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { knownSections, type SearchChoices, searchSections } from './searchChoices';
import {
  filterLabel,
  kindLabels,
  searchPills,
  searchSortLabels,
  sectionLabels,
  whenLabels,
  whoLabels,
} from './searchLabels';
import { hitThreads, sortProjects } from './shownHits';
import '~/lists/list/controls/controls.css';

/**
 * Worked out once, when the module loads. Filtering keeps the order of `threadShowOptions`, so the
 * radios follow that order too.
 */
const offeredShows = threadShowOptions.filter((show) => !['active', 'quiet', 'remind'].includes(show));

interface SearchFilterMenuProps {
  anchor: RefObject<HTMLElement | null>;
  choices: SearchChoices;
  /** Its hits may have agents and projects that no list has shown. */
  answer: SearchAnswer | undefined;
  /**
   * Each part of the menu sends just its own key, such as `{ who: 'me' }`, so the receiver has to
   * merge it into the other choices.
   */
  onChange: (changes: Partial<SearchChoices>) => void;
  onClose: () => void;
}

/** Everything by which a search can be narrowed. It stays open while the user chooses. */
function SearchFilterMenu({ anchor, choices, answer, onChange, onClose }: SearchFilterMenuProps) {
  const t = useTranslate();
  const rows = useStore(rowStore);
  // The store may have no list yet. The empty array keeps the spread below from failing until it
  // does.
  const places = useStore(targetsStore, (list) => list?.places) ?? [];
  const threads = [...rows.values(), ...hitThreads(answer)];
  // The chosen agent is put in as well, so its radio stays in the menu even when no row or hit
  // belongs to it. With no agent chosen this adds a null, which the next step drops.
  const known = new Set([choices.harness, ...threads.map(harnessOf)]);
  // Going through `harnessIds` instead of the set gives a fixed order, whatever order the threads
  // come in.
  const harnesses = harnessIds.filter((harness) => known.has(harness));
  // Names come from the threads and from the targets, so a project can be offered before any
  // thread of it is known. The current choice is handed over too, as it may be in neither.
  const projects = withChosen(
    sortProjects([...threads.map(({ project }) => project), ...places.map(({ name }) => name)]),
    choices.project,
  );
  // Puts a null option before the values: two projects give three radios. Null is also what
  // `choices.harness` and `choices.project` hold when nothing is chosen, so the first radio is
  // then the marked one.
  const orAll = (all: string, values: string[], labelOf: (value: string) => string): [string | null, string][] => [
    [null, all],
    ...values.map((value): [string, string] => [value, labelOf(value)]),
  ];
  // The checked sections pass through `knownSections` before they go up, which restores their
  // fixed order: checking docs and then threads still gives threads, docs. Unchecking all of them
  // is allowed and gives an empty list.
  return (
    <PopoverMenu anchor={anchor} align="left" label={t('search.filterMenu')} className="list-menu" onClose={onClose}>
      <MenuPart title="threads.menuShow">
        <MenuRadios
          options={offeredShows.map((show) => [show, t(chatsShowLabels[show])])}
          value={choices.show}
          onChoose={(show) => onChange({ show })}
        />
      </MenuPart>
      <MenuPart title="search.menuSections">
        <MenuChecks
          options={searchSections}
          labels={sectionLabels}
          values={choices.sections}
          onChange={(sections) => onChange({ sections: knownSections(sections) })}
        />
      </MenuPart>
      <MenuPart title="search.menuWho">
        <MenuChoices labels={whoLabels} value={choices.who} onChoose={(who) => onChange({ who })} />
      </MenuPart>
      <MenuPart title="search.menuWhen">
        <MenuChoices labels={whenLabels} value={choices.when} onChoose={(when) => onChange({ when })} />
      </MenuPart>
      <MenuPart title="search.menuKind">
        <MenuChoices labels={kindLabels} value={choices.kind} onChoose={(kind) => onChange({ kind })} />
      </MenuPart>
      <MenuPart title="threads.menuAgent">
        <MenuRadios
          options={orAll(t('threads.allAgents'), harnesses, agentLabel)}
          value={choices.harness}
          onChoose={(harness) => onChange({ harness })}
        />
      </MenuPart>
      <MenuPart title="threads.menuProject">
        <MenuRadios
          options={orAll(t('threads.allProjects'), projects, (project) => projectLabel(project, undefined, t))}
          value={choices.project}
          onChoose={(project) => onChange({ project })}
        />
      </MenuPart>
    </PopoverMenu>
  );
}

interface SearchToolsProps {
  choices: SearchChoices;
  answer: SearchAnswer | undefined;
  box: ReactNode;
  onChange: (changes: Partial<SearchChoices>) => void;
  onClearAll: () => void;
}

/** The search box between the filter and sort keys, their menus, and a pill for every choice made. */
export function SearchTools({ choices, answer, box, onChange, onClearAll }: SearchToolsProps) {
  const t = useTranslate();
  // `keys` is spread into the bar and also holds the refs for both menus, so each menu is anchored
  // to the key that the bar drew.
  const { keys, open, close } = useListMenus();
  // A sort is a single choice, so its menu closes at once, unlike the filter menu, where several
  // choices can follow each other.
  const chooseSort = (sort: SearchChoices['sort']) => {
    onChange({ sort });
    close();
  };
  return (
    <>
      <ListToolsBar
        box={box}
        query={choices.query}
        setQuery={(query) => onChange({ query })}
        placeholder={t('search.placeholder')}
        {...keys}
        filterLabel={t('threads.showLabel', { show: filterLabel(t, choices) })}
        pills={searchPills(t, choices).map(({ key, label, reset }) => ({ key, label, clear: () => onChange(reset) }))}
        onClearAll={onClearAll}
        sortLabel={t('threads.sortLabel', { sort: t(searchSortLabels[choices.sort]) })}
      />
      {open === 'filter' && (
        <SearchFilterMenu
          anchor={keys.filterRef}
          choices={choices}
          answer={answer}
          onChange={onChange}
          onClose={close}
        />
      )}
      {open === 'sort' && (
        <PopoverMenu anchor={keys.sortRef} label={t('search.sortMenu')} onClose={close}>
          <MenuChoices labels={searchSortLabels} value={choices.sort} onChoose={chooseSort} />
        </PopoverMenu>
      )}
    </>
  );
}
