/*
 * Collects what the Matrix panel needs to sign in and to verify this device: an account with its
 * password, and a security key. Each form holds its input in its own state and hands it to a
 * callback on submit. The secret is cleared from that state at the same moment, so another try
 * after a failure needs it typed again.
 */
import { type FormEvent, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { Field, verbatimInput } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';

interface SignInFormProps {
  /** The account that the server knows for the copy. */
  account: string;
  busy: boolean;
  onSignIn: (credentials: { user_id: string; password: string }) => void;
}

/** The password leaves its box as it is sent, and is kept nowhere. */
export function MatrixSignInForm({ account, busy, onSignIn }: SignInFormProps) {
  const t = useTranslate();
  // Undefined until the user edits the box, so the known account shows meanwhile, even if it
  // changes. An emptied box is '' and stays empty, because `??` replaces null and undefined alone.
  const [typedAccount, setAccount] = useState<string>();
  const [password, setPassword] = useState('');
  const userId = typedAccount ?? account;
  // The account is trimmed but the password is not, since spaces can be part of a password.
  const isFilled = userId.trim() !== '' && password !== '';
  const submit = (event: FormEvent) => {
    // Keeps the browser from submitting the form itself, which would reload the page.
    event.preventDefault();
    // Clearing takes effect with the next render. `password` in this call still holds what was
    // typed, so it can be passed on below.
    setPassword('');
    if (isFilled) onSignIn({ user_id: userId.trim(), password });
  };
  return (
    <form className="phone-part" onSubmit={submit}>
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
    </form>
  );
}

interface VerifyFormProps {
  /**
   * True for a verification alone, which changes the key's text; `waits` covers other running
   * actions as well.
   */
  verifying: boolean;
  waits: boolean;
  onVerify: (key: string) => void;
}

/** The security key leaves its box as it is sent, and is kept nowhere. */
export function MatrixVerifyForm({ verifying, waits, onVerify }: VerifyFormProps) {
  const t = useTranslate();
  const [typed, setTyped] = useState('');
  // A key made of spaces counts as empty. It is computed before the submit handler clears the box,
  // so the handler still has it.
  const key = typed.trim();
  const submit = (event: FormEvent) => {
    event.preventDefault();
    setTyped('');
    if (key) onVerify(key);
  };
  return (
    <form className="phone-part" onSubmit={submit}>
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
    </form>
  );
}
