/*
 * Signs this phone in to the user's Matrix account, verifies it with a security key and reports
 * how the encrypted copy stands. A single status drives the view: signed out shows the sign-in
 * form, signed in adds sign-out, and a device not yet verified also gets the key form. Sign-in,
 * verification and sign-out share one path, which stores the companion's new status or shows why
 * it refused. Phone events and a poll refresh the same status in between.
 */
import { useState } from 'react';
import {
  hasPhoneMatrix,
  type MatrixStatus,
  phoneMatrixSignIn,
  phoneMatrixSignOut,
  phoneMatrixStatus,
  phoneMatrixVerify,
} from '~/core/phone/companion/matrix';
import { usePhoneEvent } from '~/devices/bridges/phone/usePhoneEvent';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { dotted } from '~/lib/text';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { MatrixSignInForm, MatrixVerifyForm } from './matrixForms';
import { copyStatus, matrixErrorText } from './matrixTexts';

const copyPollMs = 15_000;

/**
 * Used both signed in and signed out, since a wanted copy has something to say in either case. The
 * line and the error are independent, so a running copy can still report its last failure.
 */
function EncryptedCopyStatus({ status, wantsCopy }: { status: MatrixStatus; wantsCopy: boolean }) {
  const { line, error } = copyStatus(useTranslate(), status, wantsCopy);
  return (
    <>
      {line && <p className="hint">{line}</p>}
      {error && <p className="phone-warning">{error}</p>}
    </>
  );
}

/**
 * An empty `keyBackup` means that there is no version to name, and the warning takes its place.
 */
function Verified({ keyBackup }: { keyBackup: string }) {
  const t = useTranslate();
  return (
    <>
      <p className="hint">
        {dotted(t('bridges.matrixVerified'), keyBackup && t('bridges.matrixKeyBackup', { version: keyBackup }))}
      </p>
      {!keyBackup && <p className="phone-warning">{t('bridges.matrixNoKeyBackup')}</p>}
    </>
  );
}

/**
 * The question stays up, busy, until the sign-out has settled. A refusal by the companion closes
 * it too, because `run` resolves after setting the error, which then shows at the foot of the
 * panel.
 */
function SignOut({ busy, onSignOut }: { busy: boolean; onSignOut: () => Promise<unknown> }) {
  const t = useTranslate();
  const [confirming, setConfirming] = useState(false);
  return confirming ? (
    <Confirm
      danger
      question={t('bridges.matrixConfirmOut')}
      confirmLabel={t('bridges.signOut')}
      cancelLabel={t('bridges.matrixKeep')}
      busy={busy}
      onConfirm={() => onSignOut().then(() => setConfirming(false))}
      onCancel={() => setConfirming(false)}
    />
  ) : (
    <KeyRow>
      <Key waits={busy} onClick={() => setConfirming(true)}>
        {t('bridges.signOut')}
      </Key>
    </KeyRow>
  );
}

/** Makes this phone a device of the user's Matrix account, to which the encrypted copy of its chats is locked. */
export function MatrixCopyPanel({ account, wantsCopy }: { account: string; wantsCopy: boolean }) {
  const t = useTranslate();
  const isOffered = useLoad('offered', hasPhoneMatrix).data;
  // The key stays null until the companion is known to offer Matrix.
  const load = useLoad(isOffered ? 'status' : null, phoneMatrixStatus);
  const { data: status, setData: setStatus } = load;
  const action = useAction();

  // Without a first status there is nothing to refresh. An answer that is not ok is dropped, so a
  // failed poll leaves the last good status on screen instead of replacing the forms with an
  // error.
  const refresh = async () => {
    const answer = status && (await phoneMatrixStatus());
    if (answer?.ok) setStatus(answer);
  };
  usePhoneEvent('mivora:phone-settings', refresh);
  // Progress is polled every 15 seconds while the copy is on, also when the page is hidden. Once a
  // status says it is off, the polling is disabled.
  usePoller(refresh, () => copyPollMs, { enabled: status?.copy?.on === true, whileHidden: true });
  if (!isOffered) return null;

  // `name` becomes the running action's name, by which the panel tells a verification from other
  // work.
  const run = (name: string, ask: () => Promise<MatrixStatus>) =>
    action.run(name, async () => {
      const answer = await ask();
      // A refused answer is not stored as the status. If it were, the form in use would give way
      // to a load error.
      if (!answer.ok) return action.setError(matrixErrorText(t, answer));
      // After a sign-out the copy's figures belong to an account that is no longer here, so they
      // are removed. `copyStatus` then gives nothing, or says that the copy waits if one is
      // wanted.
      setStatus(name === 'signOut' && !answer.signed_in ? { ...answer, copy: undefined } : answer);
    });

  return (
    <div className="phone-part divided" data-testid="matrix-copy">
      <h3>{t('bridges.matrixTitle')}</h3>
      <p className="hint">{t('bridges.matrixNote')}</p>
      <LoadState of={status?.ok === false ? { ...load, error: new Error(matrixErrorText(t, status)) } : load} />
      {status?.ok && !status.signed_in && (
        <>
          <EncryptedCopyStatus status={status} wantsCopy={wantsCopy} />
          <MatrixSignInForm
            account={account}
            busy={action.busy}
            onSignIn={(credentials) => run('signIn', () => phoneMatrixSignIn(credentials))}
          />
        </>
      )}
      {status?.ok && status.signed_in && (
        <>
          <p>{dotted(status.user_id, status.device_name || status.device_id)}</p>
          {status.verified && <Verified keyBackup={status.key_backup} />}
          <EncryptedCopyStatus status={status} wantsCopy={wantsCopy} />
          {!status.verified && (
            <MatrixVerifyForm
              verifying={action.running === 'verify'}
              waits={action.busy}
              onVerify={(key) => run('verify', () => phoneMatrixVerify(key))}
            />
          )}
          <SignOut busy={action.busy} onSignOut={() => run('signOut', phoneMatrixSignOut)} />
        </>
      )}
      <ActionNote of={action} />
    </div>
  );
}
