import { Plus } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { type FilterPill, ListToolsBar } from '~/shell/controls/listTools/ListToolsBar';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { Key } from '~/shell/ui/Key';

/** A menu's items; an item calls `close` when choosing it ends the menu. */
type Menu = (close: () => void) => ReactNode;

interface MediaListToolsProps {
  id: string;
  query: string;
  setQuery: (text: string) => void;
  placeholder: string;
  /** What the list shows and how it is sorted, for the keys' labels. */
  show: string;
  sort: string;
  pills: FilterPill[];
  onClearAll: () => void;
  filterMenu: Menu;
  sortMenu: Menu;
  sortMenuLabel?: string;
  onFilterOpen?: () => void;
  /** The "+" key, which searches beyond the user's own things. */
  find?: { label: string; on: boolean; testId: string; onToggle: () => void };
}

/** The search box above a media list, with its filter and sort menus. */
export function MediaListTools(props: MediaListToolsProps) {
  const { show, sort, filterMenu, sortMenu, sortMenuLabel, onFilterOpen, find, ...bar } = props;
  const t = useTranslate();
  const filterKey = useRef<HTMLButtonElement>(null);
  const sortKey = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState<'filter' | 'sort'>();
  const close = () => setOpen(undefined);
  const openFilter = () => {
    setOpen('filter');
    onFilterOpen?.();
  };
  const findKey = find && (
    <Key
      look="icon"
      on={find.on}
      aria-pressed={find.on}
      aria-label={find.label}
      title={find.label}
      data-testid={find.testId}
      onClick={() => find.onToggle()}
    >
      <Plus size="1.1em" aria-hidden />
    </Key>
  );

  return (
    <>
      <ListToolsBar
        {...bar}
        filterRef={filterKey}
        filterLabel={t('media.showLabel', { show })}
        filterOpen={open === 'filter'}
        onFilter={openFilter}
        sortRef={sortKey}
        sortLabel={t('threads.sortLabel', { sort })}
        sortOpen={open === 'sort'}
        onSort={() => setOpen('sort')}
        search={findKey}
      />
      {open === 'filter' && (
        <PopoverMenu anchor={filterKey} align="left" label={t('media.showMenu')} onClose={close}>
          {filterMenu(close)}
        </PopoverMenu>
      )}
      {open === 'sort' && (
        <PopoverMenu anchor={sortKey} label={sortMenuLabel ?? t('threads.sortMenu')} onClose={close}>
          {sortMenu(close)}
        </PopoverMenu>
      )}
    </>
  );
}
