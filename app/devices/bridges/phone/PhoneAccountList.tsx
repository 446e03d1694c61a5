/*
 * Lists the logins of one network and signs them out one at a time after a question. The list
 * itself comes from the parent: a successful sign-out hands the remaining accounts to `onChange`,
 * and the row goes away only when the parent passes a new `network`. A refused sign-out leaves the
 * list as it is and puts a note in the row concerned.
 */
import { useState } from 'react';
import { type PhoneAccounts, phoneSignOut } from '~/core/phone/companion/accounts';
import { AccountRow, ChatsToggle } from '~/devices/bridges/accounts/AccountRow';
import { loginStateLabel, phoneLoginDetails } from '~/devices/bridges/accounts/loginLabels';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { List } from '~/shell/ui/rows/ListRow';

interface PhoneAccountListProps {
  network: PhoneAccounts['networks'][number];
  canSignOut: boolean;
  /** Called with the accounts that are left after a sign-out. */
  onChange: (accounts: PhoneAccounts) => void;
}

/** The accounts that the companion has on one network. */
export function PhoneAccountList({ network, canSignOut, onChange }: PhoneAccountListProps) {
  const t = useTranslate();
  const action = useAction();
  // One id for the whole list, so asking about a second account closes the question of the first.
  const [confirming, setConfirming] = useState<string>();
  // Keeps the login beside the cause, so that the note appears in that account's row alone.
  const [failure, setFailure] = useState<{ login: string; why: string }>();

  const ask = (login: string) => {
    // An earlier failure disappears as soon as the user asks again, for whichever account.
    setFailure(undefined);
    setConfirming(login);
  };
  const signOut = (login: string) =>
    action.run(login, async () => {
      const answer = await phoneSignOut(login, network.id);
      // Closes the question for a success and a refusal alike. If the request throws, this is not
      // reached and the question stays open.
      setConfirming(undefined);
      // The presence of `accounts` marks success. Any other answer is a failure, with '?' standing
      // in for an empty or absent error.
      if ('accounts' in answer) onChange(answer.accounts);
      else setFailure({ login, why: answer.error || '?' });
    });

  return (
    <List>
      {network.logins.map((login) => (
        <AccountRow
          key={login.id}
          name={login.name}
          state={login.state}
          stateLabel={loginStateLabel(t, login.state)}
          details={phoneLoginDetails(t, login)}
        >
          {failure?.login === login.id && <Note failed>{t('bridges.signOutFailed', { why: failure.why })}</Note>}
          {confirming === login.id ? (
            <Confirm
              danger
              question={t('bridges.accountConfirmOut')}
              confirmLabel={t('bridges.signOut')}
              cancelLabel={t('bridges.matrixKeep')}
              busy={action.busy}
              onConfirm={() => signOut(login.id)}
              onCancel={() => setConfirming(undefined)}
            />
          ) : (
            <KeyRow>
              <ChatsToggle account={login.id} />
              {canSignOut && (
                <Key waits={action.busy} onClick={() => ask(login.id)}>
                  {t('bridges.signOut')}
                </Key>
              )}
            </KeyRow>
          )}
        </AccountRow>
      ))}
    </List>
  );
}
