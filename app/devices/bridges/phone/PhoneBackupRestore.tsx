/*
 * Restores one of the server's kept phone backups onto this phone, in steps: a key opens the list,
 * a row picks a backup, and a form asks for its recovery code. The part draws nothing until a
 * status has loaded and the local server is known to keep backups. Two states steer the view:
 * `open` for the list and `chosen` for the form, which takes the list's place. A restore that
 * succeeds resets both and sends the backup event, on which this component and other listeners
 * read the status again.
 */
import { useState } from 'react';
import { usePageServer } from '~/core/net/pageServer';
import {
  fetchLocalBackups,
  type LocalBackup,
  phoneBackupStatus,
  restorePhoneBackup,
} from '~/core/phone/companion/backup';
import { dispatchPhoneEvent } from '~/core/phone/companion/bridges';
import { hasLocalBackup } from '~/core/phone/sync/localServer';
import { shortDateTime } from '~/devices/bridges/accountLabels';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { backupDevice, backupLabel, phoneBackupEvent, plainBackupLine, restoreLine } from './phoneBackup';
import { usePhoneEvent } from './usePhoneEvent';

/** The name under which a password manager files the recovery code. */
const companionName = 'Vidida Direruv';

/**
 * The server check runs after the phone has given a status, so a phone without one costs a single
 * call. Null from either check keeps the whole part off the screen.
 */
async function loadRestorableStatus() {
  const status = await phoneBackupStatus();
  return status && (await hasLocalBackup()) ? status : null;
}

interface RestoreFormProps {
  backup: LocalBackup;
  busy: boolean;
  onRestore: (code: string) => void;
  onCancel: () => void;
}

function RestoreForm({ backup, busy, onRestore, onCancel }: RestoreFormProps) {
  const t = useTranslate();
  const [code, setCode] = useState('');
  // Enter can submit while the key is disabled, so the blank check is repeated here. A code typed
  // as " ab12 " is handed on as "ab12", and one of spaces alone stops at the empty string.
  const submit = () => code.trim() && onRestore(code.trim());
  return (
    <Form className="phone-part" busy={busy} onSubmit={submit}>
      <p>{t('bridges.restoreOf', { device: backupDevice(t, backup), when: shortDateTime(backup.created) })}</p>
      <p className="phone-warning">{t('bridges.restoreWarn')}</p>
      <input
        className="visually-hidden"
        autoComplete="username"
        value={companionName}
        readOnly
        tabIndex={-1}
        aria-hidden
      />
      <Field
        {...verbatimInput}
        label={t('bridges.restoreCode')}
        type="password"
        name="recovery-code"
        autoComplete="current-password"
        autoFocus
        value={code}
        onChange={(event) => setCode(event.target.value)}
      />
      <KeyRow>
        <Key waits={busy} onClick={onCancel}>
          {t('common.cancel')}
        </Key>
        <Key type="submit" look="primary" busy={busy} disabled={!code.trim()}>
          {t(busy ? 'bridges.restoring' : 'bridges.restoreGo')}
        </Key>
      </KeyRow>
    </Form>
  );
}

/** Lists the backups that the server keeps, and restores one onto this phone with its recovery code. */
export function PhoneBackupRestore() {
  const t = useTranslate();
  const server = usePageServer();
  const { data: status, setData: setStatus } = useLoad('backup', loadRestorableStatus);
  const [open, setOpen] = useState(false);
  // While this is set the form shows, whatever `open` says. Clearing it unmounts the form, and the
  // typed code goes with it.
  const [chosen, setChosen] = useState<LocalBackup>();
  // The key is null while the list is closed and becomes 'backups' when it opens, so the list's
  // loading is tied to the user asking for it.
  const list = useLoad(
    open ? 'backups' : null,
    async (signal) => (await fetchLocalBackups({ server, signal })).backups,
  );
  const action = useAction();
  usePhoneEvent(phoneBackupEvent, async () => {
    // A companion that restarts after a restore gives no status, which must not take the outcome off the screen.
    const next = status && (await phoneBackupStatus());
    if (next) setStatus(next);
  });
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // on each render.
  if (!status) return null;

  // Serves three moves: opening the list and cancelling the form pass no backup, while picking a
  // row passes one. The old note is emptied first, so that an earlier outcome doesn't stand beside
  // a new attempt.
  const showList = (backup?: LocalBackup) => {
    action.setNote();
    setOpen(true);
    setChosen(backup);
  };
  // A refused restore returns early with `open` and `chosen` untouched, so the form keeps its code
  // for another try. The outcome line is made before the branch because `restoreLine` words both
  // cases.
  const restore = (backup: LocalBackup, code: string) =>
    action.run('restore', async () => {
      const result = await restorePhoneBackup(backup.id, code, server);
      const line = restoreLine(t, result, backup);
      if (!result.ok) return action.setError(line);
      action.setNote(line);
      setOpen(false);
      setChosen(undefined);
      // Sent last, after the note is set: the handler above then refreshes the status and keeps
      // the old one if the phone gives none.
      dispatchPhoneEvent(phoneBackupEvent);
    });

  return (
    <div className="phone-part" data-testid="phone-restore">
      {status.enabled === undefined && <Note>{plainBackupLine(t, status)}</Note>}
      {chosen && (
        <RestoreForm
          backup={chosen}
          busy={action.busy}
          onRestore={(code) => restore(chosen, code)}
          onCancel={() => showList()}
        />
      )}
      {open && !chosen && (
        <div>
          <LoadState
            of={list}
            loadingText={t('bridges.restoreLooking')}
            errorText={() => t('bridges.restoreListFailed')}
            empty={list.data?.length === 0 && t('bridges.restoreNone')}
          />
          {list.data?.map((backup) => (
            <LinkRow key={backup.id} label={backupLabel(t, backup)} onClick={() => showList(backup)} />
          ))}
        </div>
      )}
      {!chosen && (
        <KeyRow>
          <Key onClick={() => (open ? setOpen(false) : showList())}>
            {t(open ? 'common.cancel' : 'bridges.restoreOpen')}
          </Key>
        </KeyRow>
      )}
      <ActionNote of={action} />
    </div>
  );
}
