/*
 * Shows the search box, the filter pills and the two menus above the device list. It holds only
 * which menu is open; the view and the query belong to the caller, and each choice goes up as a
 * partial change to the view. An empty string means that a filter is not set, and the pills, the
 * menus and the clear actions all rely on that.
 */
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import { ListToolsBar, useListMenus } from '~/shell/controls/ListToolsBar';
import { MenuPart, MenuRadios } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { deviceKinds, deviceRoles } from './deviceLabels';
import {
  type DeviceView,
  deviceSortLabels,
  type FilterName,
  filterNames,
  groupingLabels,
  groupings,
  groupLabel,
  notGiven,
  sorts,
  type ViewChange,
} from './deviceView';
import type { Devices } from './useDevices';

/**
 * The menus look up their texts here by filter name, so a new name in filterNames needs an entry
 * too. The const assertion keeps the keys as literal types.
 */
const filterTexts = {
  kind: { title: 'devices.menuKind', any: 'devices.anyKind' },
  role: { title: 'devices.menuRole', any: 'devices.anyRole' },
  person: { title: 'devices.menuPerson', any: 'devices.anyone' },
  seen: { title: 'devices.menuSeen', any: 'devices.seenAny' },
} as const;

/** The values that each filter offers; undefined for one that could not narrow the list. */
function filterValues({ rows, offers }: Devices, view: DeviceView): Record<FilterName, string[] | undefined> {
  // Distinct accounts in sorted order, without the empty ones.
  const accounts = [...new Set(rows.map(({ account }) => account).filter(Boolean))].sort();
  // Devices without an account share one extra value. Accounts 'b', 'a', 'b' and one missing give
  // 'a', 'b' and notGiven.
  const people = rows.some(({ account }) => !account) ? [...accounts, notGiven] : accounts;
  // With a single person the filter could not narrow the list, so it is left out. It stays while a
  // person is set, or the menu would give no way to change it.
  return {
    kind: [...deviceKinds, notGiven],
    role: offers.roles ? deviceRoles : undefined,
    person: people.length > 1 || view.person ? people : undefined,
    seen: ['week', 'stale'],
  };
}

interface DeviceToolsProps {
  devices: Devices;
  view: DeviceView;
  /**
   * Gets only the fields that change; the others are to stay as they are.
   */
  onView: (change: ViewChange) => void;
  query: string;
  setQuery: (text: string) => void;
}

/** The bar that filters, sorts and groups the devices, with its two menus. */
export function DeviceTools({ devices, view, onView, query, setQuery }: DeviceToolsProps) {
  const t = useTranslate();
  const { keys, open, close } = useListMenus();
  // Closes the menu before passing on the choice. The pills call onView directly, as no menu needs
  // closing there.
  const choose = (change: ViewChange) => {
    close();
    onView(change);
  };
  const values = filterValues(devices, view);
  // One pill for each filter that is set, in the order of filterNames. Clearing it sets the filter
  // back to the empty string.
  const pills = filterNames
    .filter((name) => view[name])
    .map((name) => ({ key: name, label: groupLabel(t, name, view[name]), clear: () => onView({ [name]: '' }) }));
  // Joins the labels of the pills, so with no filter set the result is empty and the text for
  // "all" takes over.
  const show = dotted(...pills.map(({ label }) => label)) || t('devices.showAll');

  // Clearing everything resets the four filters but leaves the sort order, the grouping and the
  // typed query alone.
  return (
    <div className="device-tools">
      <ListToolsBar
        query={query}
        setQuery={setQuery}
        placeholder={t('devices.filterBox')}
        {...keys}
        filterLabel={t('threads.showLabel', { show })}
        pills={pills}
        onClearAll={() => onView({ kind: '', role: '', person: '', seen: '' })}
        sortLabel={t('threads.sortLabel', {
          sort: dotted(t(deviceSortLabels[view.sort]), t(groupingLabels[view.group])),
        })}
      />
      {open === 'sort' && (
        <PopoverMenu anchor={keys.sortRef} label={t('devices.sortMenu')} onClose={close}>
          <MenuPart title="devices.menuOrder">
            <MenuRadios
              options={sorts.map((sort) => [sort, t(deviceSortLabels[sort])])}
              value={view.sort}
              onChoose={(sort) => choose({ sort })}
            />
          </MenuPart>
          <MenuPart title="devices.menuGroup">
            <MenuRadios
              options={groupings.map((group) => [group, t(groupingLabels[group])])}
              value={view.group}
              onChoose={(group) => choose({ group })}
            />
          </MenuPart>
        </PopoverMenu>
      )}
      {open === 'filter' && (
        <PopoverMenu anchor={keys.filterRef} align="left" label={t('devices.filterMenu')} onClose={close}>
          {filterNames.map(
            (name) =>
              values[name] && (
                <MenuPart key={name} title={filterTexts[name].title}>
                  <MenuRadios
                    options={['', ...values[name]].map((value) => [
                      value,
                      value ? groupLabel(t, name, value) : t(filterTexts[name].any),
                    ])}
                    value={view[name]}
                    onChoose={(value) => choose({ [name]: value })}
                  />
                </MenuPart>
              ),
          )}
        </PopoverMenu>
      )}
    </div>
  );
}
