/*
 * Draws the keys that open the Show and Sort menus, and the menus themselves. Both menus write to
 * the `viewChoices` store, which the page reads to filter and sort, so nothing is handed back to
 * the parent. `items` serves only to decide whether there is a Sort key and which sorts it offers.
 */
import { useRef, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import type { ListedEntry } from '~/organiser/agenda/orgLists';
import { MenuChecks, MenuRadios } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { Pill } from '~/shell/ui/Pill';
import { isShownAtFirst, showKinds, showLabels, sortLabels, sortsFor } from './viewRules';
import { viewChoices } from './viewState';

/** What a list shows, and in which order. Without `items` it has an order of its own. */
export function ViewTools({ items }: { items: ListedEntry[] | undefined }) {
  const t = useTranslate();
  const { show, sort } = useStore(viewChoices);
  // One state for both menus, so at most one is open at a time.
  const [open, setOpen] = useState<'show' | 'sort'>();
  const showKey = useRef<HTMLButtonElement>(null);
  const sortKey = useRef<HTMLButtonElement>(null);
  const close = () => setOpen(undefined);
  const menuKey = (menu: 'show' | 'sort') =>
    ({ 'aria-haspopup': 'menu', 'aria-expanded': open === menu, onClick: () => setOpen(menu) }) as const;
  // Stands on the Show key once the choice differs from the first one: with only plain entries
  // chosen, that is 1 of 3.
  const counts = { shown: show.length, total: showKinds.length };
  return (
    <div className="list-tools">
      <Pill ref={showKey} {...menuKey('show')}>
        {isShownAtFirst(show) ? t('org.show') : t('org.showCount', counts)}
      </Pill>
      {items && (
        <Pill ref={sortKey} {...menuKey('sort')}>
          {t('org.sortBy', { sort: t(sortLabels[sort]) })}
        </Pill>
      )}
      {open === 'show' && (
        <PopoverMenu anchor={showKey} align="left" label={t('org.showMenu')} onClose={close}>
          <MenuChecks
            options={showKinds}
            labels={showLabels}
            values={show}
            onChange={(show) => viewChoices.set((choices) => ({ ...choices, show }))}
          />
        </PopoverMenu>
      )}
      {open === 'sort' && items && (
        <PopoverMenu anchor={sortKey} align="left" label={t('org.sortMenu')} onClose={close}>
          <MenuRadios
            options={sortsFor(items).map((one) => [one, t(sortLabels[one])])}
            value={sort}
            onChoose={(sort) => {
              // The other choices are copied because `set` gets the whole new value. A sort is a
              // single pick, so the menu closes after it, while Show stays open for more ticks.
              viewChoices.set((choices) => ({ ...choices, sort }));
              close();
            }}
          />
        </PopoverMenu>
      )}
    </div>
  );
}
