/*
 * Puts together the page of paired devices: pairing, tools, bulk changes and the grouped list.
 * Data and actions come from useDevices, the filters and sorting from the address, and folded
 * groups from a store. On each render the rows are filtered and grouped with these, and the folded
 * groups are then taken out. Open rows and selected rows are two separate lists of ids, and one
 * row component serves both by switching between them.
 */
import { ChevronDown, ChevronRight, RotateCw, X } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { useSearchParams } from 'react-router';
import type { DeviceEntry } from '~/core/api/devices/devices';
import { ActionToast } from '~/devices/ActionToast';
import { PairNewDeviceSections, usePairNewDevice } from '~/devices/pairing/PairNewDevice';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { highestFirst, mergeUnique, toggled } from '~/lib/data/lists';
import { useStore } from '~/lib/store';
import { joinSummary, usePageContext } from '~/shell/ask/pageInView';
import { SettingsOf } from '~/shell/controls/servers/SettingsOf';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { SubPage } from '~/shell/nav/SubPage';
import { useBackClose } from '~/shell/overlay/backStack';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { List } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { BulkChangeBar } from './BulkChangeBar';
import { DeviceRow } from './DeviceRow';
import { DeviceTools } from './DeviceTools';
import { seenText } from './deviceLabels';
import { type DeviceGroup, foldedGroups, groupDevices, readDeviceView, withViewChange } from './deviceView';
import { isNotEnrolled } from './loadDevices';
import { type Devices, useDevices } from './useDevices';
import './devices.css';

interface SelectionBarProps {
  /**
   * Ids as text, for all selected devices, including those that a filter or a folded group hides.
   */
  selected: string[];
  /** The ids of the rows in view, which "Select all" adds. */
  shown: string[];
  onSelect: (ids: string[]) => void;
  onDone: () => void;
}

/** The page's header while several devices are being selected. */
function SelectionBar({ selected, shown, onSelect, onDone }: SelectionBarProps) {
  const t = useTranslate();
  const bar = useFocusBack<HTMLDivElement>();
  useBackClose(true, onDone);
  // Looks only at the rows in view. The length check is needed because every() is true for an
  // empty list, which would offer "Select none" with nothing shown.
  const hasAll = shown.length > 0 && shown.every((id) => selected.includes(id));
  // "Select all" adds to the selection: with ['1'] selected and ['2', '3'] in view, it becomes 1,
  // 2 and 3. "Select none" empties it, hidden devices included.
  return (
    <div ref={bar} className="selection-bar">
      <Key look="icon" aria-label={t('threads.selectDone')} title={t('threads.selectDone')} onClick={onDone}>
        <X size="1em" aria-hidden />
      </Key>
      <h1 aria-live="polite">{t('threads.selectedCount', { count: selected.length })}</h1>
      <Key look="quiet" onClick={() => onSelect(hasAll ? [] : mergeUnique(selected, shown))}>
        {t(hasAll ? 'threads.selectNone' : 'threads.selectAll')}
      </Key>
    </div>
  );
}

interface DeviceGroupsProps {
  groups: DeviceGroup[];
  unfolded: DeviceGroup[];
  children: (device: DeviceEntry) => ReactNode;
}

/** The groups of the list. If there are several, each has a heading that folds it. */
const DeviceGroups = ({ groups, unfolded, children: renderRow }: DeviceGroupsProps) =>
  groups.map((group) => {
    // Works by identity, which holds because the page passes either groups itself or a filtered
    // array of the same objects.
    const open = unfolded.includes(group);
    const Chevron = open ? ChevronDown : ChevronRight;
    // Changes only the store. The page subscribes to it with useStore, renders again and works out
    // the unfolded groups anew.
    const fold = () => foldedGroups.set((ids) => toggled(ids, group.id));
    return (
      <div key={group.id} className="device-group">
        {groups.length > 1 && (
          <h2>
            <button type="button" aria-expanded={open} onClick={fold}>
              {group.label} <span className="device-count">{group.rows.length}</span>
              <Chevron size="1.2em" aria-hidden />
            </button>
          </h2>
        )}
        {open && (
          <Section>
            <List>{group.rows.map(renderRow)}</List>
          </Section>
        )}
      </div>
    );
  });

/**
 * The most devices that the page summary names, which keeps it short for long lists.
 */
const devicesInSummary = 8;

function pageSummary(t: Translate, { rows, self, now }: Devices, pairingWith?: string): string {
  // The device in hand scores 1 and the others 0, so it comes first and survives the cut. Of
  // twelve devices, the summary names this one and seven more.
  const listed = highestFirst(rows, ({ id }) => Number(id === self))
    .slice(0, devicesInSummary)
    .map(({ id, name, last_seen: seen }) => {
      const mark = id === self ? ` (${t('devices.thisDevice')})` : '';
      return `${name}${mark} ${seenText(t, seen, now)}`;
    });
  // The pairing line comes first, and only while there is a code; otherwise false stands in its
  // place.
  return joinSummary(pairingWith !== undefined && t('devices.scan', { name: pairingWith }), ...listed);
}

/** The devices that are paired with a server: letting new ones in, their settings, and revoking them. */
export function DevicesPage() {
  const t = useTranslate();
  const devices = useDevices();
  const { list, rows, self, now, action } = devices;
  // Filters, sorting and grouping are read from the address, so they outlast a reload. The typed
  // query is plain state and doesn't.
  const [params, setParams] = useSearchParams();
  const [query, setQuery] = useState('');
  // A link can name devices to open, with one device parameter for each. The address is read only
  // for the first render, and later toggles don't write to it.
  const [openIds, setOpenIds] = useState(params.getAll('device'));
  // Devices are named by text here, as in the address. Undefined while the user is not selecting.
  const [selectedIds, select] = useState<string[]>();
  // A device that has just been paired is opened in the list. Its id is turned into text to match
  // the ids from the address, and the merge keeps it from being listed twice.
  const pairing = usePairNewDevice(devices, (id) => setOpenIds((ids) => mergeUnique(ids, [String(id)])));
  usePageContext({ label: t('devices.title'), summary: pageSummary(t, devices, pairing.minted?.code.name) });

  const view = readDeviceView(params);
  const folded = useStore(foldedGroups);
  const groups = groupDevices(t, rows, { view, query, self, now });
  // A single group has no heading to unfold it with, so its stored fold is ignored. Without this,
  // filtering down to one folded group would show no rows and no way to open them.
  const unfolded = groups.length > 1 ? groups.filter(({ id }) => !folded.includes(id)) : groups;
  // Taken from all rows rather than the visible groups, so a filter doesn't drop devices from the
  // selection. Ids whose device has left the list fall out by themselves.
  const selected = rows.filter(({ id }) => selectedIds?.includes(String(id)));
  // An empty array still counts as selecting; only undefined ends the mode. Starting it therefore
  // sets [].
  const selecting = selectedIds !== undefined;
  const endSelecting = () => select(undefined);
  // A filter that is set must stay within reach, also when only one device is left.
  const showsTools = rows.length > 1 || (rows.length > 0 && groups.length === 0);

  const reloadKey = (
    <Key look="icon" aria-label={t('harnesses.checkAgain')} title={t('harnesses.checkAgain')} onClick={list.reload}>
      <RotateCw size="1em" aria-hidden />
    </Key>
  );
  // Only rows of unfolded groups are passed as shown, so "Select all" never picks a device that
  // the user can't see.
  const selectionBar = selecting && (
    <SelectionBar
      selected={selected.map(({ id }) => String(id))}
      shown={unfolded.flatMap((group) => group.rows.map(({ id }) => String(id)))}
      onSelect={select}
      onDone={endSelecting}
    />
  );

  // A change of view replaces the history entry, so going back doesn't step through old filters.
  // While selecting, toggles change selectedIds and leave openIds untouched, so the rows that were
  // open before open again afterwards. The setter and the list it starts from must be switched
  // together, or ticking would overwrite one with the other.
  return (
    <SubPage
      title={t('devices.title')}
      className="devices-page"
      testId="devices-page"
      actions={reloadKey}
      bar={selectionBar}
    >
      {isNotEnrolled(list.error) ? (
        <Note>{t('devices.notEnrolled')}</Note>
      ) : (
        <LoadState of={list} loadingText={t('settings.checking')} />
      )}
      <SettingsOf server={devices.server} />
      <ActionToast of={action} />
      {list.data && (
        <>
          <PairNewDeviceSections
            devices={devices}
            pairing={pairing}
            selecting={selecting}
            onSelect={() => select([])}
          />
          {showsTools && (
            <DeviceTools
              devices={devices}
              view={view}
              onView={(change) => setParams(withViewChange(params, change), { replace: true })}
              query={query}
              setQuery={setQuery}
            />
          )}
          {selecting && <BulkChangeBar devices={devices} selected={selected} onRevoked={endSelecting} />}
          <DeviceGroups groups={groups} unfolded={unfolded}>
            {(device) => (
              <DeviceRow
                key={device.id}
                devices={devices}
                device={device}
                selecting={selecting}
                on={(selectedIds ?? openIds).includes(String(device.id))}
                onToggle={() => (selecting ? select : setOpenIds)(toggled(selectedIds ?? openIds, String(device.id)))}
              />
            )}
          </DeviceGroups>
          {rows.length > 0 && groups.length === 0 && <Note>{t('devices.noneShown')}</Note>}
          <p className="hint devices-foot">{t('devices.foot')}</p>
        </>
      )}
    </SubPage>
  );
}
