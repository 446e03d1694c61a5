import { useState } from 'react';
import { openExternal } from '~/core/native/links';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

interface AccountKeysProps {
  /** The sign-up URL, if the server has one. */
  signup: string;
  busy: boolean;
  onSignIn: () => void;
}

/** The keys for signing in with an account and for creating one. */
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
