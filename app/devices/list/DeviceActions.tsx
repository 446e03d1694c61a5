/*
 * Shows the keys for renaming or revoking one device, and swaps them for a form or a confirmation
 * while such a step is open. The open step lives in the shared devices object, while the changes
 * themselves go through the changes object. Revoking the device in use first checks for unsent
 * work, so that the question can warn of its loss.
 */
import { type FormEvent, useState } from 'react';
import type { DeviceEntry } from '~/core/api/devices/devices';
import { hasUnsent } from '~/core/pairing/forgetServer';
import { useTranslate } from '~/i18n/runtime';
import { withoutDirectionMarks } from '~/lib/text';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Field } from '~/shell/ui/Field';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import type { DeviceChanges } from './model/deviceChanges';
import type { Devices } from './model/useDevices';

interface DeviceActionsProps {
  devices: Devices;
  device: DeviceEntry;
  changes: DeviceChanges;
}

function RenameForm({ devices, device: { name }, changes, onClose }: DeviceActionsProps & { onClose: () => void }) {
  const t = useTranslate();
  const { busy } = devices.action;
  // The name is read once, when the form opens, so a later change to it doesn't overwrite what the
  // user is typing.
  const [typed, setTyped] = useState(() => withoutDirectionMarks(name));
  const wanted = typed.trim();
  const save = async (event: FormEvent) => {
    event.preventDefault();
    // Text that is blank or the same as the name closes the form without a request. If the rename
    // doesn't succeed, the form stays open with the typed text.
    if (!wanted || wanted === name || (await changes.rename(wanted))) onClose();
  };
  return (
    <form className="device-rename" onSubmit={save}>
      <Field
        label={t('devices.renameTo')}
        value={typed}
        maxLength={80}
        autoFocus
        onChange={(event) => setTyped(event.target.value)}
      />
      <KeyRow>
        <Key onClick={onClose}>{t('common.cancel')}</Key>
        <BusyKey type="submit" look="primary" busy={changes.isRunning('rename')} disabled={!wanted} waits={busy}>
          {t('common.save')}
        </BusyKey>
      </KeyRow>
    </form>
  );
}

/** Rename and Revoke, each of which opens its own step in their place. */
export function DeviceActions(props: DeviceActionsProps) {
  const { devices, device, changes } = props;
  const { editing, setEditing } = devices;
  const { busy } = devices.action;
  const { id, name } = device;
  const t = useTranslate();
  // There is one editing entry for the whole list, so opening a step on one device closes the step
  // open on another.
  const step = editing?.id === id ? editing.step : undefined;
  const isSelf = id === devices.self;
  const [loses, setLoses] = useState(false);
  const close = () => setEditing(undefined);
  const askToRevoke = async () => {
    // A revoked device can't save its drafts any more.
    const check = async () => setLoses(await hasUnsent(devices.server));
    // Awaited before the step opens, so that the question has its warning from the start. Other
    // devices skip the check, as their unsent work can't be seen from here.
    if (isSelf) await devices.action.run(`revoke:${id}`, check);
    setEditing({ id, step: 'revoke' });
  };
  const revoke = () => {
    // Closing first brings the keys back, and the Revoke key then shows the progress.
    close();
    void changes.revoke();
  };

  if (step === 'rename') return <RenameForm {...props} onClose={close} />;
  if (step === 'revoke') {
    // When nothing would be lost, loses is false and the filter drops it; otherwise the word
    // “false” would end up in the question.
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
