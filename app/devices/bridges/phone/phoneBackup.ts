/*
 * Runs the phone's nightly backup and words its state for the panels. The actions call the
 * companion, then send one event so that listeners read the status again, and throw a translated
 * error if the companion refused. The text functions change nothing: they choose a line from the
 * status, a listed backup or a restore's result.
 */
import {
  type LocalBackup,
  type PhoneBackupStatus,
  phoneBackupNow,
  phoneBackupStatus,
  type RestoreResult,
  setPhoneBackup,
  showPhoneRecoveryCode,
} from '~/core/phone/companion/backup';
import { dispatchPhoneEvent } from '~/core/phone/companion/bridges';
import { networkName } from '~/core/phone/companion/status';
import { shortDateTime } from '~/devices/bridges/accountLabels';
import { formatList, formatNumber, type Translate, translate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';

/**
 * Senders and listeners must share this name, so both take it from here.
 */
export const phoneBackupEvent = 'mivora:phone-backup';

const backupFailure = (why: string) => new Error(translate('bridges.backupFailed', { why }));

/** Turns the nightly backup on or off. A recovery code that this creates is shown at once. */
export async function switchPhoneBackup(on: boolean): Promise<void> {
  const answer = await setPhoneBackup(on);
  // Sent before the error check, so that the panels also catch up with the phone after a refusal.
  dispatchPhoneEvent(phoneBackupEvent);
  if ('error' in answer) throw backupFailure(answer.error);
  // Not awaited: the switch counts as done while the code is still on show.
  if (answer.status.new_key) void showPhoneRecoveryCode(true);
}

export async function backUpNow(): Promise<void> {
  const failure = await phoneBackupNow();
  dispatchPhoneEvent(phoneBackupEvent);
  // Null is the success value here. An empty string would still count as a failure.
  if (failure !== null) throw backupFailure(failure);
}

/** Makes the nightly switch follow the backup's target when that changes to or from "off". */
export async function followBackupTarget(before: string, after: string): Promise<void> {
  const on = after !== 'off';
  // Moving from one target to another leaves the switch alone, as both sides are on. From "off" to
  // a target, `on` is true and the old side false, so the work goes on.
  if (on === (before !== 'off')) return;
  const status = await phoneBackupStatus();
  // Acts when the switch is known to stand the wrong way. A missing status, or a companion whose
  // `enabled` is undefined, matches neither true nor false and is left as it is.
  if (status?.enabled === !on) await switchPhoneBackup(on);
}

/**
 * Counts a megabyte as 1,000,000 bytes, with up to one decimal below ten: 2,340,000 bytes give 2.3
 * and 12,600,000 give 13.
 */
const megabytesLabel = (bytes: number) =>
  formatNumber(bytes / 1e6, { style: 'unit', unit: 'megabyte', maximumFractionDigits: bytes < 1e7 ? 1 : 0 });

/**
 * Falls back to `created` when `made` is missing or 0.
 */
export const lastBackupTime = ({ made, created }: PhoneBackupStatus) => made || created;

/** How the nightly backup stands. */
export function backupStatusLine(t: Translate, status: PhoneBackupStatus): string {
  const made = lastBackupTime(status);
  // A running backup hides the details of the last one, so it is checked before them.
  if (status.running) return t('bridges.backupRunning');
  if (!made) return t('bridges.backupNone');
  return dotted(
    t('bridges.backupLast', { when: shortDateTime(made) }),
    status.size && megabytesLabel(status.size),
    t(status.last_uploaded === made ? 'bridges.backupUploaded' : 'bridges.backupNotUploaded'),
  );
}

/** Says what backup there is, for a companion that has no nightly switch. */
export function plainBackupLine(t: Translate, { ready, created, last_uploaded: uploaded }: PhoneBackupStatus): string {
  if (!ready || !created) return t('bridges.backupNone');
  const made = t('bridges.backupMade', { when: shortDateTime(created) });
  if (!uploaded) return dotted(made, t('bridges.backupNotUploaded'));
  // Equal times mean that the newest backup is the one uploaded. With `created` at 200 and
  // `uploaded` at 100, an older one is on the server, and the last line names its time.
  if (uploaded === created) return dotted(made, t('bridges.backupUploaded'));
  return dotted(made, t('bridges.backupUploadedOlder', { when: shortDateTime(uploaded) }));
}

export const backupDevice = (t: Translate, backup: LocalBackup) => backup.device_name || t('bridges.restoreUnnamed');

export const backupLabel = (t: Translate, backup: LocalBackup) =>
  dotted(backupDevice(t, backup), shortDateTime(backup.created), megabytesLabel(backup.size));

/** How restoring a backup went. */
export function restoreLine(t: Translate, result: RestoreResult, backup: LocalBackup): string {
  // Prefers the reason over the error text, with "?" when neither says anything.
  if (!result.ok) return t('bridges.restoreFailed', { why: result.reason || result.error || '?' });
  const when = shortDateTime(result.created || backup.created);
  // With no networks the joined text is empty, which picks the line that names none. The sign-in
  // reminder follows in both cases.
  const networks = formatList(result.networks.map(networkName));
  return `${t(networks ? 'bridges.restoreDone' : 'bridges.restoreDoneNone', { when, networks })} ${t('bridges.restoreSignIn')}`;
}
