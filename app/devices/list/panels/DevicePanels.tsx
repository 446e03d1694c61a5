/*
 * Lays out the settings of one device and connects each panel to its change function. What appears
 * depends on the server's offers, on the device's own fields and on whether it is the device in
 * use. The state comes from useDevices and is shared by the whole list, so a running action makes
 * the panels of other devices wait as well.
 */
import type { DeviceEntry } from '~/core/api/devices/devices';
import type { DeviceChanges } from '~/devices/list/model/deviceChanges';
import { deviceRoles, roleHint, roleLabel, roleOf } from '~/devices/list/model/deviceLabels';
import type { Devices } from '~/devices/list/model/useDevices';
import { useTranslate } from '~/i18n/runtime';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { WaitingContext } from '~/shell/ui/waiting';
import { DeviceLimits } from './DeviceLimits';
import { KindRulesPanel } from './KindRulesPanel';
import { MirrorPanel } from './MirrorPanel';
import { PausePanel } from './PausePanel';
import { StagePanel } from './StagePanel';

/**
 * Expects a role already passed through roleOf, since an empty role matches none of the options.
 */
function RolePicker({ role, onChange }: { role: string; onChange: (role: string) => void }) {
  const t = useTranslate();
  const options = deviceRoles.map((value) => ({ value, label: roleLabel(t, value) }));
  return (
    <SelectRow label={t('devices.role')} hint={roleHint(t, role)} value={role} options={options} onChange={onChange} />
  );
}

/**
 * The changes must belong to the same device: the panels pass them new values without saying which
 * device is meant.
 */
interface DevicePanelsProps {
  devices: Devices;
  device: DeviceEntry;
  changes: DeviceChanges;
}

/** The settings of one device. All wait while any change runs. */
export function DevicePanels({ devices, device, changes }: DevicePanelsProps) {
  // rows, offers and action concern the whole list; the open pause picker is also shared, as one
  // device id. Opening it here therefore closes it on another device, and closing it stores
  // undefined.
  const { rows, self, server, offers, rules, list, action, now } = devices;
  // The pause and mirror panels get the list without this device, so it cannot be offered to
  // itself there. The stage panel gets all rows.
  const others = rows.filter(({ id }) => id !== device.id);
  // Decides two things: this device may ask to follow, though not when a server is named or its
  // follow change is running, and it gets no limits, so users cannot set an expiry or scope on the
  // device they are using.
  const isSelf = device.id === self;
  // While a change is on its way, the server would still name the device that was followed before.
  const canAsk = isSelf && !server && action.running !== `follow:${device.id}`;
  // Every panel sits inside this provider, so one busy flag reaches them all. A panel placed
  // outside would not wait.
  return (
    <WaitingContext value={action.busy}>
      <fieldset className="device-panels" aria-label={device.name}>
        {offers.roles && <RolePicker role={roleOf(device)} onChange={changes.role} />}
        <PausePanel
          device={device}
          others={others}
          picking={devices.pausePicking === device.id}
          setPicking={(open) => devices.setPausePicking(open ? device.id : undefined)}
          onChange={changes.pause}
        />
        {offers.follow && (
          <MirrorPanel device={device} others={others} self={self} canAsk={canAsk} onChange={changes.follow} />
        )}
        {offers.stage && <StagePanel device={device} rows={rows} onChange={changes.stage} />}
        {device.rules && <KindRulesPanel device={device} table={rules} onKind={changes.kind} onRule={changes.rule} />}
        {!isSelf && (
          <DeviceLimits
            device={device}
            choices={list.data?.scope_choices ?? []}
            now={now}
            setExpiry={changes.expiry}
            setScope={changes.scope}
          />
        )}
      </fieldset>
    </WaitingContext>
  );
}
