import { Plus } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useTypesOn } from '~/media/page/mediaContext';
import type { LabelledChoice } from '~/media/ui/mediaChoice';
import { type FilterPill, ListToolsBar, useListMenus } from '~/shell/controls/ListToolsBar';
import { MenuRadios } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { Key } from '~/shell/ui/Key';

/** A choice as the items of a menu, which closes when one is chosen. */
export function ChoiceItems<Value extends string>({ of, close }: { of: LabelledChoice<Value>; close: () => void }) {
  const choose = (value: Value) => {
    of.choose(value);
    close();
  };
  return <MenuRadios options={of.options} value={of.value} onChoose={choose} />;
}

interface MediaListToolsProps<Sort extends string> {
  id: string;
  query: string;
  setQuery: (text: string) => void;
  placeholder: string;
  /** What the list shows, for the filter key's label. */
  show: string;
  pills: FilterPill[];
  onClearAll: () => void;
  /** The filter menu's items; one calls `close` when choosing it ends the menu. */
  filterMenu: (close: () => void) => ReactNode;
  sort: LabelledChoice<Sort>;
  sortMenuLabel?: string;
  onFilterOpen?: () => void;
  /** The "+" key, which searches beyond the user's own things. */
  find?: { label: string; on: boolean; testId: string; onToggle: () => void };
}

/** The search box above a media list, with its filter and sort menus. */
export function MediaListTools<Sort extends string>(props: MediaListToolsProps<Sort>) {
  const { show, sort, filterMenu, sortMenuLabel, onFilterOpen, find, ...bar } = props;
  const t = useTranslate();
  const typesOn = useTypesOn(bar.placeholder);
  const { keys, open, close } = useListMenus();
  const box = useRef<HTMLTextAreaElement>(null);
  const onFilter = () => {
    keys.onFilter();
    onFilterOpen?.();
  };
  const toggleFind = () => {
    find?.onToggle();
    // A phone shows its keyboard only during the press.
    if (!find?.on && !bar.query) box.current?.focus();
  };
  const findKey = find && (
    <Key
      look="icon"
      on={find.on}
      aria-pressed={find.on}
      aria-label={find.label}
      title={find.label}
      data-testid={find.testId}
      onClick={toggleFind}
    >
      <Plus size="1.1em" aria-hidden />
    </Key>
  );

  return (
    <>
      <ListToolsBar
        {...bar}
        {...keys}
        autoFocus={typesOn}
        inputRef={box}
        onFilter={onFilter}
        filterLabel={t('media.showLabel', { show })}
        sortLabel={t('threads.sortLabel', { sort: sort.label })}
        search={findKey}
      />
      {open === 'filter' && (
        <PopoverMenu anchor={keys.filterRef} align="left" label={t('media.showMenu')} onClose={close}>
          {filterMenu(close)}
        </PopoverMenu>
      )}
      {open === 'sort' && (
        <PopoverMenu anchor={keys.sortRef} label={sortMenuLabel ?? t('threads.sortMenu')} onClose={close}>
          <ChoiceItems of={sort} close={close} />
        </PopoverMenu>
      )}
    </>
  );
}
