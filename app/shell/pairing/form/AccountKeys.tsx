/*
 * Offers sign-in with an account, and account creation where the server's first account names a
 * sign-up page. Both depend on the server check in `offer`, so their texts change as it loads.
 * Creating an account happens outside this page, and the user comes back to sign in.
 */
import { useState } from 'react';
import { openExternal } from '~/core/native/links';
import { hostOf } from '~/core/pairing/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import type { PairFormProps } from './PairForm';

/** The keys for signing in with an account and for creating one. */
export function AccountKeys({ deps: { state }, offer, onSignIn }: PairFormProps) {
  const t = useTranslate();
  const [opened, setOpened] = useState(false);
  // Undefined while the check has no data or the list is empty. The sign-in key is shown even
  // then, with a general hint.
  const account = offer.data?.accounts[0];
  const signup = account?.signup;
  // Once the page was asked for, the hint under the key changes to the one for coming back.
  const create = (page: string) => {
    void openExternal(page);
    setOpened(true);
  };
  return (
    <>
      <div className="pair-way">
        <Key data-testid="account-sign-in" waits={state.busy} onClick={() => onSignIn(state.server, account)}>
          {t('pairing.signInAccount')}
        </Key>
        <p className="hint">
          {account
            ? t('pairing.signInAt', { server: hostOf(state.server), provider: hostOf(account.authorization_endpoint) })
            : t('pairing.signInHint')}
        </p>
      </div>
      {signup && (
        <div className="pair-way">
          <Key data-testid="account-create" waits={state.busy} onClick={() => create(signup)}>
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
