import * as v from 'valibot';
import { errorText } from '~/core/model/apiError';
import { type CallOptions, get } from '~/core/net/call';
import { authHeadersFor } from '~/core/servers/pairings';
import { flag, idText, list, maybe, number, text } from '~/lib/data/fields';
import { askCompanion, tryCompanion } from './bridges';
import { waitForCompanion } from './starting';
import { companionHasVersion } from './state';

/** Seconds, or a date as text. */
const time = maybe(v.union([v.number(), v.string()]));

const backupStatus = v.object({
  /** Backs up every night; absent where the companion has no such switch. */
  enabled: maybe(v.boolean()),
  running: flag,
  /** When the last backup was made; some companions say `created`. */
  made: time,
  created: time,
  ready: flag,
  last_uploaded: time,
  size: maybe(v.number()),
  last_error: text,
  /** There is a recovery code to show; `new_key`: it has just been made. */
  has_key: flag,
  new_key: flag,
});

/** The backup status of the phone's chats. */
export type PhoneBackupStatus = v.InferOutput<typeof backupStatus>;

export async function phoneBackupStatus(): Promise<PhoneBackupStatus | null> {
  if (!(await companionHasVersion(4))) return null;
  return waitForCompanion(() => askCompanion('backupStatus'))
    .then((answer) => v.parse(backupStatus, answer))
    .catch(() => null);
}

/** Turns the nightly backup on or off. */
export async function setPhoneBackup(on: boolean): Promise<{ status: PhoneBackupStatus } | { error: string }> {
  try {
    const answer = await waitForCompanion(() => askCompanion('setBackupEnabled', { on }));
    return { status: v.parse(backupStatus, answer) };
  } catch (error) {
    return { error: errorText(error) };
  }
}

/** Starts a backup; the text of the failure, or null when it runs. */
export const phoneBackupNow = (): Promise<string | null> =>
  waitForCompanion(() => askCompanion('backupNow')).then(() => null, errorText);

/** Asks the companion to show the recovery code needed to restore a backup. */
export const showPhoneRecoveryCode = (firstTime: boolean): Promise<boolean> =>
  tryCompanion('showRecoveryCode', { firstTime });

const restored = v.object({ ok: flag, created: time, networks: list(v.string()), reason: text, error: text });
export type RestoreResult = v.InferOutput<typeof restored>;

/** Restores a backup that the server `base` keeps. The companion fetches it there itself. */
export async function restorePhoneBackup(id: string, code: string, base: string): Promise<RestoreResult> {
  try {
    const { Authorization: authorization = '' } = authHeadersFor(base);
    return v.parse(restored, await askCompanion('restoreBackup', { base, authorization, id, code }));
  } catch (error) {
    return v.parse(restored, { ok: false, error: errorText(error) });
  }
}

const backup = v.object({ id: idText, device_name: text, created: number, size: number });
export type LocalBackup = v.InferOutput<typeof backup>;

/** The copies that the server keeps of the chats on the user's phones. */
export const fetchLocalBackups = (options?: CallOptions) =>
  get('/local/backups', v.object({ backups: list(backup) }), options);
