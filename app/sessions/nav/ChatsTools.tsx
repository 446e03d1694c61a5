/*
 * Shows the search, filter and sort keys of a conversation list, with at most one of two popover
 * menus below them. The current view and query come in as props, but changes are written to the
 * shared stores `chatsView` and `chatsQuery`, so whoever renders this has to pass the new values
 * back in. Only which menu is open is kept here.
 */
import { useRef, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { chatsViewLabel } from '~/sessions/chats/chatsFilters';
import { chatsShowLabels, chatsSortLabels } from '~/sessions/chats/chatsLabels';
import { type ChatsView, chatsQuery, chatsView, clearedFilters } from '~/sessions/chats/chatsView';
import { filterPills } from '~/sessions/chats/filterPills';
import { ListToolsBar } from '~/shell/controls/listTools/ListToolsBar';
import { SearchLink } from '~/shell/nav/SearchLink';
import { MenuChoices } from '~/shell/overlay/MenuChoices';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';

interface ChatsToolsProps {
  view: ChatsView;
  query: string;
  /**
   * Runs when the user follows the search link out of the list.
   */
  leave: () => void;
}

/** Search, filter and sort controls for the menu's conversation list. */
export function ChatsTools({ view, query, leave }: ChatsToolsProps) {
  const t = useTranslate();
  // Each popover is anchored to its own key, so both refs go to the bar and to the matching menu.
  const filterKey = useRef<HTMLButtonElement>(null);
  const sortKey = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState<'show' | 'sort'>();

  // Menu choices, pills and "clear all" end here. It replaces the whole view, so callers spread
  // the old one to keep the fields they don't change, and it closes the open menu.
  const change = (next: ChatsView) => {
    chatsView.set(next);
    setOpen(undefined);
  };
  // With "show" open, pressing its key gives undefined and shuts it, while pressing the sort key
  // swaps straight to "sort".
  const toggle = (menu: 'show' | 'sort') => setOpen(open === menu ? undefined : menu);
  const showLabel = t('threads.showLabel', { show: chatsViewLabel(view, t) });
  const sortLabel = t('threads.sortLabel', { sort: t(chatsSortLabels[view.sort]) });
  return (
    <>
      <ListToolsBar
        id="menu-chats-filter"
        filterRef={filterKey}
        filterLabel={showLabel}
        filterOpen={open === 'show'}
        onFilter={() => toggle('show')}
        sortRef={sortKey}
        sortLabel={sortLabel}
        sortOpen={open === 'sort'}
        onSort={() => toggle('sort')}
        pills={filterPills(view, change, { defaultShow: 'active', showLabel: t(chatsShowLabels[view.show]), t })}
        onClearAll={() => change({ ...view, ...clearedFilters })}
        query={query}
        setQuery={chatsQuery.set}
        placeholder={t('chats.filterPlaceholder')}
        search={<SearchLink q={query} label={t('nav.searchEverything')} onClick={leave} />}
      />
      {open === 'show' && (
        <PopoverMenu
          anchor={filterKey}
          align="left"
          label={showLabel}
          className="filter-menu"
          onClose={() => setOpen(undefined)}
        >
          <MenuChoices labels={chatsShowLabels} value={view.show} onChoose={(show) => change({ ...view, show })} />
        </PopoverMenu>
      )}
      {open === 'sort' && (
        <PopoverMenu anchor={sortKey} label={sortLabel} className="sort-menu" onClose={() => setOpen(undefined)}>
          <MenuChoices labels={chatsSortLabels} value={view.sort} onChoose={(sort) => change({ ...view, sort })} />
        </PopoverMenu>
      )}
    </>
  );
}
