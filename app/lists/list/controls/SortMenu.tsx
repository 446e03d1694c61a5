/*
 * Draws the popover in which the user sets the order of a list and the look of its rows. The mode
 * of the view picks one entry of listSettings, which supplies the change function and the stores
 * for compact rows and full titles, so the same menu serves different lists and keeps no state
 * itself. Every choice goes through pick, which closes the menu and then acts.
 */
import type { RefObject } from 'react';
import { useFeature } from '~/core/net/features/featureHooks';
import { useAnyUnheard } from '~/core/sessions/reads/unheard';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { type ListView, listSettings, sortsFor } from '~/lists/model/listView';
import { MenuCheck, MenuItem, MenuPart, MenuRadios } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { markAllHeard } from '~/speech/store/heardMarks';

interface SortMenuProps {
  anchor: RefObject<HTMLElement | null>;
  view: ListView;
  onClose: () => void;
}

/** A list's order, and how its rows look. */
export function SortMenu({ anchor, view, onClose }: SortMenuProps) {
  const t = useTranslate();
  const { change, compact, fullTitles } = listSettings[view.mode];
  const isCompact = useStore(compact);
  const hasFullTitles = useStore(fullTitles);
  // Marking all as heard needs both this feature and something unheard; either one alone leaves
  // the item out.
  const canMarkAllHeard = useFeature('mark_all_heard');
  const anyUnheard = useAnyUnheard();
  // Closes first, so the menu has been told to go whatever the action does. Choosing the order
  // 'own' closes the menu too but changes nothing, since its action stops at the comparison.
  function pick(action: () => unknown) {
    onClose();
    action();
  }
  return (
    <PopoverMenu
      anchor={anchor}
      align="left"
      label={t('threads.sortMenu')}
      className="list-menu sort-menu"
      onClose={onClose}
    >
      <MenuPart title="threads.menuSort">
        <MenuRadios
          options={[...sortsFor(view)].map(([sort, label]) => [sort, t(label)])}
          value={view.sort}
          onChoose={(sort) => pick(() => sort !== 'own' && change({ sort }))}
        />
      </MenuPart>
      <MenuPart title="threads.menuView">
        <MenuCheck chosen={isCompact} onClick={() => pick(() => compact.set(!isCompact))}>
          {t('threads.compactRows')}
        </MenuCheck>
        <MenuCheck
          chosen={hasFullTitles}
          data-testid="full-titles"
          onClick={() => pick(() => fullTitles.set(!hasFullTitles))}
        >
          {t('threads.fullTitles')}
        </MenuCheck>
        {canMarkAllHeard && anyUnheard && (
          <MenuItem data-testid="mark-all-heard" onClick={() => pick(markAllHeard)}>
            <span className="menu-mark" />
            {t('threads.markAllHeard')}
          </MenuItem>
        )}
        {view.mode !== 'threads' && (
          <MenuCheck chosen={view.people} onClick={() => pick(() => change({ people: !view.people }))}>
            {t('people.onePerRow')}
          </MenuCheck>
        )}
      </MenuPart>
    </PopoverMenu>
  );
}
