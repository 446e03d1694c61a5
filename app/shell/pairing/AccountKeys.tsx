import { useState } from 'react';
import { openExternal } from '~/core/native/links';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

interface AccountKeysProps {
  /** Where a new account is made, when the server names a place. */
  signup: string;
  busy: boolean;
  onSignIn: () => void;
}

/** Signing in with an account instead of a code, and the way to a new one. */
export function AccountKeys({ signup, busy, onSignIn }: AccountKeysProps) {
  const t = useTranslate();
  const [opened, setOpened] = useState(false);
  const create = () => {
    void openExternal(signup);
    setOpened(true);
  };
  return (
    <>
      <div className="pair-way">
        <Key data-testid="account-sign-in" disabled={busy} onClick={onSignIn}>
          {t('pairing.signInAccount')}
        </Key>
        <p className="hint">{t('pairing.signInHint')}</p>
      </div>
      {signup && (
        <div className="pair-way">
          <Key data-testid="account-create" disabled={busy} onClick={create}>
            {t('pairing.createAccount')}
          </Key>
          <p className="hint" data-testid="account-create-hint">
            {t(opened ? 'pairing.createAccountBack' : 'pairing.createAccountHint')}
          </p>
        </div>
      )}
    </>
  );
}
