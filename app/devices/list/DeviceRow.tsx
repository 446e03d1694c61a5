/*
 * Draws one device of the list, either as a tick box while selecting or as a row that opens to its
 * details. The open row builds one changes object and shares it between the settings panels and
 * the Rename and Revoke keys. Which of those two steps is open is kept in the shared devices
 * object under the device's id, while typed text and the warning about drafts are local state.
 * Whether the row is on, and what a toggle does, is up to the caller.
 */
import { useState } from 'react';
import type { DeviceEntry } from '~/core/api/devices/devices';
import { useAdvancedMode } from '~/core/device/switches';
import { hasUnsent } from '~/core/pairing/forgetServer';
import { untilLabel } from '~/devices/pairing/expiry';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { dotted, withoutDirectionMarks } from '~/lib/text';
import { useFocusBack } from '~/shell/focus/useFocusInside';
import { useBackClose } from '~/shell/overlay/backStack';
import { pairingKeyWith } from '~/shell/profile/pairingWith';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { ListRow } from '~/shell/ui/rows/ListRow';
import { RowText } from '~/shell/ui/rows/RowText';
import { DevicePanels } from './DevicePanels';
import { type DeviceChanges, deviceChanges } from './deviceChanges';
import { kindLabel, pairedDate, roleLabel, roleOf, seenText } from './deviceLabels';
import type { Devices } from './useDevices';

interface DeviceActionsProps {
  devices: Devices;
  device: DeviceEntry;
  changes: DeviceChanges;
}

/**
 * Stands in place of the two action keys. Cancel, going back and a finished save all leave through
 * onClose, which clears the shared editing step.
 */
function RenameForm({ devices, device: { name }, changes, onClose }: DeviceActionsProps & { onClose: () => void }) {
  const t = useTranslate();
  const { busy } = devices.action;
  const renaming = changes.isRunning('rename');
  // Read once when the form opens, so a reload of the list doesn't overwrite what the user is
  // typing.
  const [typed, setTyped] = useState(() => withoutDirectionMarks(name));
  const wanted = typed.trim();
  useBackClose(true, onClose);
  const form = useFocusBack<HTMLFormElement>();
  // An empty or unchanged name closes the form without a request. Otherwise it closes only if the
  // rename reports success, so after a failure the typed text is still there to try again. The
  // comparison uses the raw name, so saving one that held direction marks sends it without them.
  const save = async () => {
    if (!wanted || wanted === name || (await changes.rename(wanted))) onClose();
  };
  return (
    <Form ref={form} className="device-rename" busy={renaming} onSubmit={save}>
      <Field
        label={t('devices.renameTo')}
        value={typed}
        maxLength={80}
        autoFocus
        onChange={(event) => setTyped(event.target.value)}
      />
      <KeyRow>
        <Key onClick={onClose}>{t('common.cancel')}</Key>
        <BusyKey type="submit" look="primary" busy={renaming} disabled={!wanted} waits={busy}>
          {t('common.save')}
        </BusyKey>
      </KeyRow>
    </Form>
  );
}

/** Rename and Revoke, each of which opens its own step in their place. */
function DeviceActions(props: DeviceActionsProps) {
  const { devices, device, changes } = props;
  const { editing, setEditing } = devices;
  const { busy } = devices.action;
  const { id, name } = device;
  const t = useTranslate();
  // The editing state is shared by all rows and holds a single device id, so opening a step here
  // replaces one that was open on another device.
  const step = editing?.id === id ? editing.step : undefined;
  const isSelf = id === devices.self;
  // Whether revoking this device would lose unsent drafts. Only the check in askToRevoke sets it,
  // and only for the device in hand.
  const [loses, setLoses] = useState(false);
  const close = () => setEditing(undefined);
  // For the device in hand, the search for unsent drafts is awaited before the step opens, so the
  // question can already mention the loss. For another device the step opens at once, as its
  // drafts can't be seen from here.
  const askToRevoke = async () => {
    // A revoked device can't save its drafts any more.
    const check = async () => setLoses(await hasUnsent(pairingKeyWith(devices.server)));
    if (isSelf) await devices.action.run(`revoke:${id}`, check);
    setEditing({ id, step: 'revoke' });
  };
  // Closes the step first and doesn't wait for the result. The normal keys come back, and the
  // Revoke key shows the progress through isRunning.
  const revoke = () => {
    close();
    void changes.revoke();
  };

  if (step === 'rename') return <RenameForm {...props} onClose={close} />;
  if (step === 'revoke') {
    // The second sentence is false when nothing would be lost, and the filter drops it so that no
    // stray word or space is joined in.
    const selfQuestion = [t('devices.confirmRevokeSelf'), loses && t('profile.signOutLoses')].filter(Boolean).join(' ');
    return (
      <Confirm
        danger
        question={isSelf ? selfQuestion : t('devices.confirmRevoke', { name })}
        confirmLabel={t('devices.revoke')}
        busy={busy}
        onConfirm={revoke}
        onCancel={close}
      />
    );
  }
  return (
    <KeyRow>
      <Key waits={busy} onClick={() => setEditing({ id, step: 'rename' })}>
        {t('devices.rename')}
      </Key>
      <BusyKey look="danger" busy={changes.isRunning('revoke')} waits={busy} onClick={askToRevoke}>
        {t('devices.revoke')}
      </BusyKey>
    </KeyRow>
  );
}

interface DeviceProps {
  devices: Devices;
  device: DeviceEntry;
}

function DeviceDetails({ devices, device }: DeviceProps) {
  const t = useTranslate();
  const advanced = useAdvancedMode();
  // Bound to this one device. The panels and the actions must get the same object, as both send
  // their changes through it.
  const changes = deviceChanges(devices, device);
  const { id, account } = device;
  // Like the account, the date may be absent, and then its part of the line is left out. The
  // address and the id are added only in advanced mode.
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
  /**
   * Ticks the device while selecting and opens or closes it otherwise; the caller picks which list
   * of ids changes.
   */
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
  // An absent or zero expires_at, or an absent scope, gives an empty part, so a device without
  // limits shows nothing about them.
  const hint = dotted(
    kindLabel(t, device.kind),
    offers.roles && roleLabel(t, roleOf(device)),
    device.expires_at ? untilLabel(t, device.expires_at, now) : '',
    device.scope ? t('devices.seesSomeShort') : '',
    seenText(t, device.last_seen, now),
  );

  // The label wraps the whole row, so a click anywhere on it ticks the box. The details aren't
  // mounted in this mode, and their local state is dropped.
  if (selecting) {
    return (
      <li className="ui-row" data-device={device.id}>
        <label className="ui-row-main">
          <input type="checkbox" className="ui-check" checked={on} onChange={onToggle} />
          {dot}
          <RowText label={label} hint={hint} />
        </label>
      </li>
    );
  }
  // The details exist only while the row is open, so an unsaved name is gone after closing it,
  // though the shared editing step is not reset here.
  return (
    <ListRow data-device={device.id} icon={dot} label={label} hint={hint} expanded={on} onClick={onToggle}>
      {on && <DeviceDetails devices={devices} device={device} />}
    </ListRow>
  );
}
