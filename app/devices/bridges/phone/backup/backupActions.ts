import {
  phoneBackupNow,
  phoneBackupStatus,
  setPhoneBackup,
  showPhoneRecoveryCode,
} from '~/core/phone/companion/backup';
import { dispatchPhoneEvent } from '~/core/phone/companion/bridges';
import { translate } from '~/i18n/runtime';

export const phoneBackupEvent = 'mivora:phone-backup';

const backupFailure = (why: string) => new Error(translate('bridges.backupFailed', { why }));

/** Turns the nightly backup on or off. A recovery code that this creates is shown at once. */
export async function switchPhoneBackup(on: boolean): Promise<void> {
  const answer = await setPhoneBackup(on);
  dispatchPhoneEvent(phoneBackupEvent);
  if ('error' in answer) throw backupFailure(answer.error);
  if (answer.status.new_key) void showPhoneRecoveryCode(true);
}

export async function backUpNow(): Promise<void> {
  const failure = await phoneBackupNow();
  dispatchPhoneEvent(phoneBackupEvent);
  if (failure !== null) throw backupFailure(failure);
}

/** Makes the nightly switch follow the backup's target when that changes to or from "off". */
export async function followBackupTarget(before: string, after: string): Promise<void> {
  const on = after !== 'off';
  if (on === (before !== 'off')) return;
  const status = await phoneBackupStatus();
  if (status?.enabled === !on) await switchPhoneBackup(on);
}
