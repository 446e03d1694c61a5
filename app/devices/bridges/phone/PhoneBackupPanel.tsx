/*
 * Shows how the phone's backup stands and lets the user switch it, run it now or see the recovery
 * code. The status is loaded once and then again at each backup event, which the poller also fires
 * while a backup runs. Switching and backing up share one action, so each makes the other's key
 * wait.
 */
import { phoneBackupStatus, showPhoneRecoveryCode } from '~/core/phone/companion/backup';
import { dispatchPhoneEvent } from '~/core/phone/companion/bridges';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { backUpNow, backupStatusLine, lastBackupTime, phoneBackupEvent, switchPhoneBackup } from './phoneBackup';
import { usePhoneEvent } from './usePhoneEvent';

const runningPollMs = 3_000;

/** Throws where there is no status, so that the last one stays on screen, and with it the recovery code. */
async function loadStatus() {
  const status = await phoneBackupStatus();
  if (!status) throw new Error('no backup status');
  return status;
}

/**
 * The nightly backup of the phone's chats. With `dest`, the target that the settings name, it has no switch of its own
 * and only offers to make the phone agree with that target.
 */
export function PhoneBackupPanel({ dest }: { dest?: string }) {
  const t = useTranslate();
  const { data: status, reload } = useLoad('backup', loadStatus);
  const action = useAction();
  usePhoneEvent(phoneBackupEvent, reload);
  // Fires the event instead of calling `reload`, which `usePhoneEvent` above then does, so that
  // other listeners to it are told as well. The polling ends with the first status that no longer
  // says it is running.
  usePoller(
    async () => dispatchPhoneEvent(phoneBackupEvent),
    () => runningPollMs,
    { enabled: status?.running === true },
  );
  // Covers both a status that has not loaded and one that does not tell whether the backup is on.
  // A plain false goes on, as a backup that is off.
  if (status?.enabled === undefined) return null;

  const { enabled, running, last_error: lastError } = status;
  // Any target but 'off' asks for the backup to be on. With `dest` 'off' and the backup on, true
  // equals true and they disagree; with another target and the backup on, true is compared with
  // false and they agree.
  const disagrees = dest !== undefined && enabled === (dest === 'off');
  const turn = (on: boolean) => action.run('switch', () => switchPhoneBackup(on));

  // The status line outlives the switch if there was an earlier backup. The recovery code depends
  // on `has_key` alone, so it can still be shown after the backup is turned off.
  return (
    <div className="phone-part" data-testid="phone-backup">
      {dest === undefined && (
        <SwitchRow label={t('bridges.backupSwitch')} checked={enabled} busy={action.busy} onChange={turn} />
      )}
      {disagrees && (
        <>
          <p className="phone-warning">{t(enabled ? 'bridges.backupOnHere' : 'bridges.backupOffHere')}</p>
          <KeyRow>
            <Key waits={action.busy} onClick={() => turn(!enabled)}>
              {t(enabled ? 'bridges.backupTurnOff' : 'bridges.backupTurnOn')}
            </Key>
          </KeyRow>
        </>
      )}
      {Boolean(enabled || lastBackupTime(status)) && <Note>{backupStatusLine(t, status)}</Note>}
      {lastError && <p className="phone-warning">{t('bridges.backupError', { why: lastError })}</p>}
      <KeyRow>
        {enabled && (
          <Key waits={action.busy || running} onClick={() => action.run('now', backUpNow)}>
            {t('bridges.backupNow')}
          </Key>
        )}
        {status.has_key && <Key onClick={() => showPhoneRecoveryCode(false)}>{t('bridges.backupShowCode')}</Key>}
      </KeyRow>
      <ActionNote of={action} />
    </div>
  );
}
