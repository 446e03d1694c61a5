/*
 * Draws the settings panels of one device and turns clicks in them into calls on the changes
 * object it is given. The panels read their values from the device entry and keep no copy, so a
 * switch moves only once the entry itself has changed. The one piece of extra state, whether the
 * list of devices to pause for is open, lives in the shared devices object. Which panels appear
 * depends on what the server offers and on whether the device is the one in hand.
 */
import type { DeviceEntry } from '~/core/api/devices/devices';
import { fetchFollowState } from '~/core/api/devices/stage';
import { isSameServer } from '~/core/net/routing/byServer';
import { useCurrentServerBase } from '~/core/servers/pairings';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { WaitingContext } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { Check, CheckList } from '~/shell/ui/rows/CheckList';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { DeviceLimits, KindRulesPanel } from './DeviceRules';
import { type DeviceChanges, followedBy, type StageChoice, type Tick } from './deviceChanges';
import { deviceRoles, roleHint, roleLabel, roleOf } from './deviceLabels';
import type { Devices } from './useDevices';

interface PausePanelProps {
  device: DeviceEntry;
  others: DeviceEntry[];
  /** The list of devices is open, though none may be ticked yet. */
  picking: boolean;
  setPicking: (open: boolean) => void;
  /**
   * The panel sends a Tick for a single box, and an empty list to go back to pausing for everyone.
   */
  onChange: (on: boolean, change?: Tick | Id[]) => void;
}

/** Whether what plays on a device pauses while someone talks, and for which devices. */
function PausePanel({ device, others, picking, setPicking, onChange }: PausePanelProps) {
  const t = useTranslate();
  const { pause_here: on, pause_for: chosen } = device;
  // An empty pause_for means everyone, which in the data looks the same as a list that was opened
  // but has no tick yet. The picking flag tells these two apart.
  const forAll = chosen.length === 0 && !picking;

  // Closes the list in both directions, so a device that is switched on with no devices chosen
  // starts out as pausing for everyone.
  const setOn = (next: boolean) => {
    setPicking(false);
    onChange(next);
  };
  // Unticking "anyone" sends nothing and only opens the list, because an empty choice would still
  // mean everyone. Ticking it closes the list, and sends the empty choice only if there were ticks
  // to clear.
  const setForAll = (next: boolean) => {
    setPicking(!next);
    if (next && chosen.length > 0) onChange(true, []);
  };
  // Here chosen is still the list from before this change. With [5], unticking 5 gives false || 1
  // > 1, so the list closes and "anyone" is ticked again. With [5, 7], unticking 5 keeps it open,
  // since 7 remains.
  const tick = (change: Tick) => {
    setPicking(change.on || chosen.length > 1);
    onChange(true, change);
  };

  return (
    <div>
      <SwitchRow label={t('devices.pauseHere')} hint={on && t('devices.pauseHint')} checked={on} onChange={setOn} />
      {on && (
        <CheckList label={t('devices.pauseFor')}>
          <Check
            label={t('devices.pauseAnyone')}
            checked={forAll}
            disabled={others.length === 0}
            onChange={setForAll}
          />
          {!forAll &&
            others.map(({ id, name }) => (
              <Check key={id} label={name} checked={chosen.includes(id)} onChange={(on) => tick({ id, on })} />
            ))}
        </CheckList>
      )}
    </div>
  );
}

interface MirrorPanelProps {
  device: DeviceEntry;
  others: DeviceEntry[];
  /** The id of this device. */
  self: Id;
  /** Whether the current server can be asked what the device shows now. */
  canAsk: boolean;
  /**
   * An id list comes from the switch, a Tick from a single box in the list.
   */
  onChange: (change: Tick | Id[]) => void;
}

/** Which other devices' view a device mirrors. */
function MirrorPanel({ device, others, self, canAsk, onChange }: MirrorPanelProps) {
  const t = useTranslate();
  const followed = followedBy(device, others);
  // There is no separate on value: mirroring is on exactly while at least one device is followed,
  // so unticking the last box also turns the switch off.
  const on = followed.length > 0;
  // The device that the switch starts with: this one if it is among the others, or else the first
  // of them. With no others it is undefined, which disables the switch.
  const usual = (others.find(({ id }) => id === self) ?? others[0])?.id;
  // Passes the followed ids only if something is followed and the server can be asked, and null
  // otherwise. The note stays away until a name has come back.
  const showing = useLoad(canAsk && on ? followed : null, fetchFollowState).data?.name;

  return (
    <div>
      <SwitchRow
        label={t('devices.follow')}
        hint={on && t('devices.followHint')}
        checked={on}
        disabled={!usual}
        onChange={(next) => onChange(next && usual ? [usual] : [])}
      />
      {on && (
        <CheckList label={t('devices.followWhich')} hint={followed.length > 1 && t('devices.followLast')}>
          {others.map(({ id, name }) => (
            <Check key={id} label={name} checked={followed.includes(id)} onChange={(on) => onChange({ id, on })} />
          ))}
          {showing && <Note>{t('devices.followNow', { name: showing })}</Note>}
        </CheckList>
      )}
    </div>
  );
}

interface StagePanelProps {
  device: DeviceEntry;
  rows: DeviceEntry[];
  onChange: (choice: StageChoice) => void;
}

/** Whether a device shows Now playing by itself, and a way to stop what another device sent to it. */
function StagePanel({ device, rows, onChange }: StagePanelProps) {
  const t = useTranslate();
  // Only a stage of 'on' counts as sent and gets the Stop key. With stage_live alone the note
  // appears without it. The sender is looked up by id in the full list, and if it is no longer
  // there, the note falls back to the text without a name.
  const wasSent = device.stage === 'on';
  const sender = wasSent ? rows.find(({ id }) => id === device.stage_by) : undefined;
  return (
    <div>
      <ChoiceList<StageChoice>
        label={t('devices.stage')}
        hint={device.stage_auto && t('devices.stageHint')}
        value={device.stage_auto ? 'always' : 'off'}
        options={[
          { value: 'off', label: t('devices.stageOff') },
          { value: 'always', label: t('devices.stageAuto') },
        ]}
        onChange={onChange}
      />
      {(wasSent || device.stage_live) && (
        <div className="stage-showing">
          <Note>{sender ? t('devices.stageSent', { name: sender.name }) : t('devices.stageLive')}</Note>
          {wasSent && <Key onClick={() => onChange('stop')}>{t('stage.stop')}</Key>}
        </div>
      )}
    </div>
  );
}

/**
 * The role comes in already worked out by roleOf, and the hint explains that current role.
 */
function RolePicker({ role, onChange }: { role: string; onChange: (role: string) => void }) {
  const t = useTranslate();
  const options = deviceRoles.map((value) => ({ value, label: roleLabel(t, value) }));
  return (
    <SelectRow label={t('devices.role')} hint={roleHint(t, role)} value={role} options={options} onChange={onChange} />
  );
}

interface DevicePanelsProps {
  devices: Devices;
  device: DeviceEntry;
  changes: DeviceChanges;
}

/** The settings of one device. All wait while any change runs. */
export function DevicePanels({ devices, device, changes }: DevicePanelsProps) {
  const { rows, self, server, offers, rules, list, action, now } = devices;
  const current = useCurrentServerBase();
  // A device is left out of its own lists, so it can't be told to pause for itself or to mirror
  // itself.
  const others = rows.filter(({ id }) => id !== device.id);
  // Matters twice: only the device in hand is asked what it shows, and it gets no expiry or scope
  // limits here, so those can be set only from another device.
  const isSelf = device.id === self;
  // While a change is on its way, the server would still name the device that was followed before.
  const canAsk = isSelf && isSameServer(server, current) && action.running !== `follow:${device.id}`;
  // The shared pausePicking holds one device id, so the list of devices to pause for can be held
  // open without a tick on one device at a time.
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
            offered={offers.limits}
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
