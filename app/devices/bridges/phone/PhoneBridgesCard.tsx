/*
 * Shows the chat networks that the companion app has on this phone, each with its accounts, and
 * lets accounts be signed in or out where the companion allows it. The card loads the accounts,
 * whether the app is installed and whether sign-out is possible, then passes each network to an
 * account list. A sign-out answers with the accounts that are left, and these go straight into the
 * card's loaded data, so the lists redraw without another query. Backup restore and settings load
 * as separate parts inside the shared section.
 */
import { useState } from 'react';
import {
  canPhoneSignOut,
  type PhoneAccounts,
  phoneAccounts,
  phoneSignIn,
  phoneSignOut,
} from '~/core/phone/companion/accounts';
import { useCompanionStarting } from '~/core/phone/companion/starting';
import { isCompanionInstalled, openCompanion } from '~/core/phone/companion/state';
import { AccountRow, ChatsToggle } from '~/devices/bridges/AccountRow';
import { loginStateLabel, phoneLoginDetails } from '~/devices/bridges/accountLabels';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useOnReturn } from '~/lib/dom/visibility';
import { dotted } from '~/lib/text';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { List } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import './phone.css';

interface PhoneAccountListProps {
  network: PhoneAccounts['networks'][number];
  /**
   * False also while the answer is still loading, so the sign-out key appears once it is known to
   * work.
   */
  canSignOut: boolean;
  /** Called with the accounts that are left after a sign-out. */
  onChange: (accounts: PhoneAccounts) => void;
}

/** The accounts that the companion has on one network. */
function PhoneAccountList({ network, canSignOut, onChange }: PhoneAccountListProps) {
  const t = useTranslate();
  // One action serves the whole list: while one account signs out, the sign-out keys of the others
  // wait.
  const action = useAction();
  /** The account whose sign-out was asked for last. */
  const [asked, setAsked] = useState<string>();
  // Kept apart from `asked`, because the question closes before the outcome is shown. `asked` must
  // then still name the row under which the note belongs.
  const [confirming, setConfirming] = useState(false);

  // The note is emptied before `asked` moves to another row. Otherwise the outcome of the previous
  // account would appear under this one.
  const ask = (login: string) => {
    action.setNote();
    setAsked(login);
    setConfirming(true);
  };
  // Closes the question as soon as the companion has answered, whether it agreed or not. An answer
  // without `accounts` is a refusal: it is thrown out of the job so that `action` carries it, and
  // the row goes back to its keys with the reason beside them. If the call itself rejects, the
  // question stays open.
  const signOut = ({ id, name }: (typeof network.logins)[number]) => {
    const job = async () => {
      const answer = await phoneSignOut(id, network.id);
      setConfirming(false);
      if ('accounts' in answer) onChange(answer.accounts);
      else throw new Error(t('bridges.signOutFailed', { why: answer.error || '?' }));
    };
    return action.run(id, job, name);
  };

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
          {asked === login.id && <ActionNote of={action} />}
          {asked === login.id && confirming ? (
            <Confirm
              danger
              question={t('bridges.accountConfirmOut')}
              confirmLabel={t('bridges.signOut')}
              cancelLabel={t('bridges.matrixKeep')}
              busy={action.busy}
              onConfirm={() => signOut(login)}
              onCancel={() => setConfirming(false)}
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

/**
 * Each part is fetched when it is first needed. The import gives a module, from which the named
 * component is picked out.
 */
const LazyPhoneBackupRestore = lazyPart(async () => (await import('./PhoneBackupRestore')).PhoneBackupRestore);
const LazyPhoneSettingsPanel = lazyPart(async () => (await import('./PhoneSettingsPanel')).PhoneSettingsPanel);

/** The networks that the companion app bridges on this phone, with its backup and settings. Absent without it. */
export function PhoneBridgesCard() {
  const t = useTranslate();
  const accounts = useLoad('accounts', phoneAccounts);
  const installed = useLoad('installed', isCompanionInstalled).data;
  // Has three states. Undefined, while not yet known, shows neither the hint nor the sign-in key;
  // false shows the hint; true shows the keys.
  const canSignOut = useLoad('canSignOut', canPhoneSignOut).data;
  const starting = useCompanionStarting();
  // Accounts may change while the page is out of view, for example in the companion itself, so
  // they are read again on return.
  useOnReturn(accounts.reload);
  // Either one is enough: loaded accounts show the card before the installed check has answered,
  // and an installed companion without accounts still gets its section. The return stands after
  // the hooks, whose order must not change between renders.
  if (!accounts.data && !installed) return null;

  // Missing accounts count as no networks. With none, a single section without a network name is
  // drawn; with one, a single section holding its accounts; with two, three sections, the last for
  // what they share.
  const networks = accounts.data?.networks ?? [];
  // A single network shares its card with what concerns all of them.
  const only = networks.length === 1 ? networks[0] : undefined;
  const titleOf = (name?: string) => dotted(name, t('messages.onThisPhone'));
  // The comparison with true turns the undefined of a running load into false, as the list's prop
  // is a plain boolean.
  const accountsOn = (network: (typeof networks)[number]) => (
    <PhoneAccountList network={network} canSignOut={canSignOut === true} onChange={accounts.setData} />
  );

  return (
    <>
      {!only &&
        networks.map((network) => (
          <Section key={network.id} title={titleOf(network.name)} testId="phone-bridges">
            {accountsOn(network)}
          </Section>
        ))}
      <Section title={titleOf(only?.name)} className="phone-bridges" testId="phone-bridges">
        {only && accountsOn(only)}
        {canSignOut === false && <p className="hint">{t('bridges.onPhoneNote')}</p>}
        {starting && <Note>{t('bridges.phoneStarting')}</Note>}
        {canSignOut && (
          <KeyRow>
            <Key onClick={() => phoneSignIn()}>{t('bridges.signInAnother')}</Key>
          </KeyRow>
        )}
        <LazyPhoneBackupRestore />
        <LazyPhoneSettingsPanel />
        {installed && (
          <KeyRow>
            <Key onClick={openCompanion}>{t('bridges.openCompanion')}</Key>
          </KeyRow>
        )}
      </Section>
    </>
  );
}
