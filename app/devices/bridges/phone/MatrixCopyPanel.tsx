/*
 * Lets the user sign this phone in to Matrix, verify it with a security key, follow the encrypted
 * copy and sign out again. The panel first asks whether the phone offers Matrix, then loads a
 * status that decides which form is shown. Sign-in, verification and sign-out go through one `run`
 * helper, whose good answers replace that status. A phone event and a poller keep it current
 * between actions.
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
import { shortDateTime } from '~/devices/bridges/accountLabels';
import { formatNumber, type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { own } from '~/lib/data/records';
import { dotted } from '~/lib/text';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { usePhoneEvent } from './usePhoneEvent';

/**
 * Reason codes that have a text of their own. Any other reason falls back to the bare error.
 */
const reasons: Record<string, TextKey> = {
  bad_password: 'bridges.matrixBadPassword',
  no_homeserver: 'bridges.matrixNoHomeserver',
  no_secret_storage: 'bridges.matrixNoSecretStorage',
  wrong_key: 'bridges.matrixWrongKey',
  already_signed_in: 'bridges.matrixAlreadySignedIn',
  not_signed_in: 'bridges.matrixNotSignedIn',
  homeserver_error: 'bridges.matrixHomeserverError',
  bad_request: 'bridges.matrixBadRequest',
};

/** The line for an answer of the companion that is not ok. */
function matrixErrorText(t: Translate, { reason, error }: MatrixStatus): string {
  // A known reason is put into words around the error, and the result is then set into the general
  // failure line. An answer with the reason 'wrong_key' and no error gives the wrong-key text with
  // '?' as its cause.
  const key = own(reasons, reason);
  const why = error || '?';
  return t('bridges.matrixFailed', { why: key ? t(key, { why }) : why });
}

/** How the encrypted copy stands, and why its last try failed; nothing where no copy is made or wanted. */
function copyStatus(t: Translate, status: MatrixStatus, wantsCopy: boolean): { line?: string; error?: string } {
  const { copy } = status;
  // A wanted copy waits for both sign-in and verification, and until then this line takes the
  // place of any count or error.
  if (wantsCopy && !(status.signed_in && status.verified)) return { line: t('bridges.copyWaits') };
  // Past this line, a copy that is off is reported only if it is wanted, but one that is on is
  // reported even if it is not.
  if (!copy || (!copy.on && !wantsCopy)) return {};
  const running = copy.behind ? 'bridges.copyCatchingUp' : 'bridges.copyOn';
  // The count is shown for a stopped copy too. `last_pass` is divided by 1,000 for
  // `shortDateTime`, so 1,700,000,000,000 goes in as 1,700,000,000, and a zero or absent one gives
  // no time text.
  return {
    line: dotted(
      t(copy.on ? running : 'bridges.copyOff', { n: formatNumber(copy.copied) }),
      copy.last_pass && t('bridges.copyLastPass', { when: shortDateTime(copy.last_pass / 1_000) }),
    ),
    error: copy.last_error && t('bridges.copyError', { why: copy.last_error }),
  };
}

interface SignInFormProps {
  /** The account that the server knows for the copy. */
  account: string;
  busy: boolean;
  /**
   * The user id comes trimmed, the password exactly as typed.
   */
  onSignIn: (credentials: { user_id: string; password: string }) => void;
}

/** The password leaves its box as it is sent, and is kept nowhere. */
function MatrixSignInForm({ account, busy, onSignIn }: SignInFormProps) {
  const t = useTranslate();
  // Undefined until the user types, so the box follows `account` up to then. An emptied box holds
  // '' and stays empty, because `??` does not fall back on an empty string.
  const [typedAccount, setAccount] = useState<string>();
  const [password, setPassword] = useState('');
  const userId = typedAccount ?? account;
  // The password is not trimmed, since spaces can be part of it.
  const isFilled = userId.trim() !== '' && password !== '';
  const submit = () => {
    // Setting the state leaves `password` in this closure as it was, so the typed value is still
    // sent below. After a failed sign-in the user has to type it again.
    setPassword('');
    if (isFilled) onSignIn({ user_id: userId.trim(), password });
  };
  return (
    <Form className="phone-part" busy={busy} onSubmit={submit}>
      <Field
        {...verbatimInput}
        label={t('bridges.matrixAccount')}
        autoComplete="username"
        placeholder="@name:example.org"
        value={userId}
        onChange={(event) => setAccount(event.target.value)}
      />
      <Field
        label={t('bridges.matrixPassword')}
        type="password"
        autoComplete="current-password"
        value={password}
        onChange={(event) => setPassword(event.target.value)}
      />
      <KeyRow>
        <Key type="submit" look="primary" busy={busy} disabled={!isFilled}>
          {t(busy ? 'bridges.matrixSigningIn' : 'bridges.matrixSignIn')}
        </Key>
      </KeyRow>
    </Form>
  );
}

interface VerifyFormProps {
  verifying: boolean;
  /**
   * Some action of the panel is running, such as a sign-out, and not necessarily this form's own.
   */
  waits: boolean;
  onVerify: (key: string) => void;
}

/** The security key leaves its box as it is sent, and is kept nowhere. */
function MatrixVerifyForm({ verifying, waits, onVerify }: VerifyFormProps) {
  const t = useTranslate();
  const [typed, setTyped] = useState('');
  const key = typed.trim();
  const submit = () => {
    // `key` was worked out during the render, so emptying the box first does not lose it.
    setTyped('');
    if (key) onVerify(key);
  };
  return (
    <Form className="phone-part" busy={verifying} onSubmit={submit}>
      <Field
        {...verbatimInput}
        label={t('bridges.matrixVerifyTitle')}
        hint={t('bridges.matrixKeyNote')}
        type="password"
        value={typed}
        onChange={(event) => setTyped(event.target.value)}
      />
      <KeyRow>
        <Key type="submit" look="primary" busy={verifying} disabled={!key} waits={waits}>
          {t(verifying ? 'bridges.matrixVerifying' : 'bridges.matrixVerify')}
        </Key>
      </KeyRow>
    </Form>
  );
}

const copyPollMs = 15_000;

/**
 * Used on both sides of the sign-in, as a wanted copy has to say that it waits even before there
 * is an account.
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
 * An empty `keyBackup` leaves out the version and brings up the warning instead.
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

function SignOut({ busy, onSignOut }: { busy: boolean; onSignOut: () => Promise<unknown> }) {
  const t = useTranslate();
  // Local state, so an open question is forgotten once the signed-in part leaves the screen.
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
  // The null key holds the status request back until the phone is known to offer Matrix.
  const load = useLoad(isOffered ? 'status' : null, phoneMatrixStatus);
  const { data: status, setData: setStatus } = load;
  const action = useAction();

  const refresh = async () => {
    // Does nothing before the first status is there, which leaves the first load to `useLoad`. An
    // answer that is not ok is dropped, so the last good status stays on screen.
    const answer = status && (await phoneMatrixStatus());
    if (answer?.ok) setStatus(answer);
  };
  usePhoneEvent('mivora:phone-settings', refresh);
  // Polls only while the last status says that the copy is on. Otherwise the phone event and the
  // user's own actions bring the changes.
  usePoller(refresh, () => copyPollMs, { enabled: status?.copy?.on === true, whileHidden: true });
  // Has to stay below the hooks, which React needs to run in the same order on each render.
  if (!isOffered) return null;

  const run = (name: string, ask: () => Promise<MatrixStatus>) =>
    action.run(
      name,
      async () => {
        const answer = await ask();
        // A refusal becomes the action's error and leaves the status alone, so the form that was
        // in use stays on screen.
        if (!answer.ok) return action.setError(matrixErrorText(t, answer));
        // Without this, a sign-out answer that still reports its copy as on could show a running
        // copy above the sign-in form and keep the poller going.
        setStatus(name === 'signOut' && !answer.signed_in ? { ...answer, copy: undefined } : answer);
      },
      t('bridges.matrixTitle'),
    );

  // A loaded status that is not ok is passed off as a load error, and neither the sign-in form nor
  // the account part appears with it.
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
