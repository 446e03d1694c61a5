/*
 * Draws the search bar and keeps in its own state which of its two menus is open. The choices
 * themselves stay with the caller: the bar, the pills and the menus report partial changes through
 * `onChange`, and the labels are worked out from the `choices` that come back. One ref for each
 * key ties the bar to the menus, since the bar attaches it and the open menu is anchored to it.
 */
import { type ReactNode, useRef, useState } from 'react';
import type { SearchAnswer } from '~/core/sessions/reads/searchAnswer';
import { useTranslate } from '~/i18n/runtime';
import type { SearchChoices } from '~/lists/search/searchChoices';
import { filterLabel, searchPills, sortLabels } from '~/lists/search/searchLabels';
import { ListToolsBar } from '~/shell/controls/listTools/ListToolsBar';
import { MenuChoices } from '~/shell/overlay/MenuChoices';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { SearchFilterMenu } from './SearchFilterMenu';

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
  const filterKey = useRef<HTMLButtonElement>(null);
  const sortKey = useRef<HTMLButtonElement>(null);
  // One value for both menus, so they can't be open together: setting 'sort' while 'filter' is
  // open swaps them. Undefined means that both are closed.
  const [menu, setMenu] = useState<'filter' | 'sort'>();
  const close = () => setMenu(undefined);
  // Closes the menu after the choice, also when the chosen sort is the current one. The filter
  // menu gets `close` just as its `onClose`, so a choice made there does not call it from here.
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
        filterRef={filterKey}
        filterLabel={t('threads.showLabel', { show: filterLabel(t, choices) })}
        filterOpen={menu === 'filter'}
        onFilter={() => setMenu('filter')}
        pills={searchPills(t, choices).map(({ key, label, reset }) => ({ key, label, clear: () => onChange(reset) }))}
        onClearAll={onClearAll}
        sortRef={sortKey}
        sortLabel={t('threads.sortLabel', { sort: t(sortLabels[choices.sort]) })}
        sortOpen={menu === 'sort'}
        onSort={() => setMenu('sort')}
      />
      {menu === 'filter' && (
        <SearchFilterMenu anchor={filterKey} choices={choices} answer={answer} onChange={onChange} onClose={close} />
      )}
      {menu === 'sort' && (
        <PopoverMenu anchor={sortKey} label={t('search.sortMenu')} onClose={close}>
          <MenuChoices labels={sortLabels} value={choices.sort} onChoose={chooseSort} />
        </PopoverMenu>
      )}
    </>
  );
}
