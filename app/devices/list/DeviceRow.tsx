import type { DeviceEntry } from '~/core/api/devices/devices';
import { useAdvancedMode } from '~/core/net/features/advancedMode';
import { untilLabel } from '~/devices/pairing/expiry';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { dotted } from '~/lib/text';
import { ListRow } from '~/shell/ui/rows/ListRow';
import { RowText } from '~/shell/ui/rows/RowText';
import { DeviceActions } from './DeviceActions';
import { deviceChanges } from './model/deviceChanges';
import { kindLabel, pairedDate, roleLabel, roleOf, seenText } from './model/deviceLabels';
import type { Devices } from './model/useDevices';
import { DevicePanels } from './panels/DevicePanels';

interface DeviceProps {
  devices: Devices;
  device: DeviceEntry;
}

function DeviceDetails({ devices, device }: DeviceProps) {
  const t = useTranslate();
  const advanced = useAdvancedMode();
  const changes = deviceChanges(devices, device);
  const { id, account } = device;
  const date = pairedDate(device.created);
  return (
    <>
      <p className="hint">
        {dotted(
          seenText(t, device.last_seen, devices.now),
          date && t('devices.pairedOn', { date }),
          account && t('devices.byAccount', { account }),
          device.enrol && t('devices.enrols'),
          advanced && dotted(device.last_ip, id),
        )}
      </p>
      <DevicePanels devices={devices} device={device} changes={changes} />
      <DeviceActions devices={devices} device={device} changes={changes} />
    </>
  );
}

interface DeviceRowProps extends DeviceProps {
  selecting: boolean;
  /** Selected while selecting, and otherwise open. */
  on: boolean;
  onToggle: () => void;
}

/** A device in the list. It opens to its settings or, while selecting, is a tick box. */
export function DeviceRow({ devices, device, selecting, on, onToggle }: DeviceRowProps) {
  const t = useTranslate();
  const { self, offers, now } = devices;
  const dot = <span className={classNames('dot', device.last_seen > 0 && 'live')} />;
  const label = (
    <span className="device-name">
      {device.name} {device.id === self && <span className="badge live">{t('devices.thisDevice')}</span>}
    </span>
  );
  const hint = dotted(
    kindLabel(t, device.kind),
    offers.roles && roleLabel(t, roleOf(device)),
    device.expires_at ? untilLabel(t, device.expires_at, now) : '',
    device.scope ? t('devices.seesSomeShort') : '',
    seenText(t, device.last_seen, now),
  );

  if (selecting) {
    return (
      <li className="ui-row" data-testid="device-row" data-device={device.id}>
        <label className="ui-row-main">
          <input type="checkbox" className="ui-check" checked={on} onChange={onToggle} />
          {dot}
          <RowText label={label} hint={hint} />
        </label>
      </li>
    );
  }
  return (
    <ListRow
      testId="device-row"
      data-device={device.id}
      icon={dot}
      label={label}
      hint={hint}
      expanded={on}
      onClick={onToggle}
    >
      {on && <DeviceDetails devices={devices} device={device} />}
    </ListRow>
  );
}
