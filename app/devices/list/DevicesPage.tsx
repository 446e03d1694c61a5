import { RotateCw } from 'lucide-react';
import { useState } from 'react';
import { useSearchParams } from 'react-router';
import { statusOf } from '~/core/net/apiError';
import { ActionToast } from '~/devices/ActionToast';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { highestFirst, mergeUnique, toggled } from '~/lib/data/lists';
import { useStore } from '~/lib/store';
import { joinSummary, usePageContext } from '~/shell/ask/pageInView';
import { SettingsOf } from '~/shell/controls/servers/SettingsOf';
import { SubPage } from '~/shell/nav/SubPage';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { BulkChangeBar } from './bulk/BulkChangeBar';
import { DeviceGroups } from './DeviceGroups';
import { DeviceRow } from './DeviceRow';
import { DeviceTools } from './DeviceTools';
import { seenText } from './model/deviceLabels';
import { foldedGroups, readDeviceView, withViewChange } from './model/deviceView';
import { groupDevices } from './model/groupDevices';
import { type Devices, useDevices } from './model/useDevices';
import { PairNewDeviceSections } from './PairNewDeviceSections';
import { SelectionBar } from './SelectionBar';
import { usePairNewDevice } from './usePairNewDevice';
import './devices.css';

const devicesInSummary = 8;

function pageSummary(t: Translate, { rows, self, now }: Devices, pairingWith?: string): string {
  const listed = highestFirst(rows, ({ id }) => Number(id === self))
    .slice(0, devicesInSummary)
    .map(({ id, name, last_seen: seen }) => {
      const mark = id === self ? ` (${t('devices.thisDevice')})` : '';
      return `${name}${mark} ${seenText(t, seen, now)}`;
    });
  return joinSummary(pairingWith !== undefined && t('devices.scan', { name: pairingWith }), ...listed);
}

/** The devices that are paired with a server: letting new ones in, their settings, and revoking them. */
export function DevicesPage() {
  const t = useTranslate();
  const devices = useDevices();
  const { list, rows, self, now, action } = devices;
  const [params, setParams] = useSearchParams();
  const [query, setQuery] = useState('');
  const [openIds, setOpenIds] = useState(params.getAll('device'));
  // Undefined while the user is not selecting.
  const [selectedIds, select] = useState<string[]>();
  const pairing = usePairNewDevice(devices, (id) => setOpenIds((ids) => mergeUnique(ids, [id])));
  usePageContext({ label: t('devices.title'), summary: pageSummary(t, devices, pairing.minted?.code.name) });

  const view = readDeviceView(params);
  const folded = useStore(foldedGroups);
  const groups = groupDevices(t, rows, { view, query, self, now });
  const unfolded = groups.length > 1 ? groups.filter(({ id }) => !folded.includes(id)) : groups;
  const selected = rows.filter(({ id }) => selectedIds?.includes(id));
  const selecting = selectedIds !== undefined;
  const endSelecting = () => select(undefined);
  // A filter that is set must stay within reach, also when only one device is left.
  const showsTools = rows.length > 1 || (rows.length > 0 && groups.length === 0);

  const reloadKey = (
    <Key look="icon" aria-label={t('harnesses.checkAgain')} title={t('harnesses.checkAgain')} onClick={list.reload}>
      <RotateCw size="1em" aria-hidden />
    </Key>
  );
  const selectionBar = selecting && (
    <SelectionBar
      selected={selected.map(({ id }) => id)}
      shown={unfolded.flatMap((group) => group.rows.map(({ id }) => id))}
      onSelect={select}
      onDone={endSelecting}
    />
  );

  return (
    <SubPage
      title={t('devices.title')}
      className="devices-page"
      testId="devices-page"
      actions={reloadKey}
      bar={selectionBar}
    >
      {statusOf(list.error) === 403 ? (
        <Note>{t('devices.notEnrolled')}</Note>
      ) : (
        <LoadState of={list} loadingText={t('settings.checking')} />
      )}
      <SettingsOf at={devices.at} />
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
                on={(selectedIds ?? openIds).includes(device.id)}
                onToggle={() => (selecting ? select : setOpenIds)(toggled(selectedIds ?? openIds, device.id))}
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
