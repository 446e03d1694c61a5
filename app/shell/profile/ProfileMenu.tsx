/*
 * Builds the signed-in user's menu, whose items depend on the pairing: one without an account may
 * offer sign-in, and sign-out needs an account or advanced mode. Sign-in and sign-out each run
 * through their own `useAction`, which supplies the busy state and the note shown below them.
 * Sign-out takes two steps, a question and its confirmation. Navigation goes through one helper
 * that closes the menu first.
 */
import { type ComponentProps, type RefObject, useState } from 'react';
import { useNavigate } from 'react-router';
import { isNative } from '~/core/device/bridge';
import { useAdvancedMode } from '~/core/device/switches';
import { hasUnsent, signOutOf } from '~/core/pairing/forgetServer';
import { fetchEnrolAccounts, type SignInAccount, showSignInPage, startSignIn } from '~/core/pairing/pair/signIn';
import { isPaired, type PairingEntry } from '~/core/servers/pairings';
import { useTranslate } from '~/i18n/runtime';
import { cachedByKey } from '~/lib/async/cached';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import { useFollow } from '~/shell/notices/useFollow';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { signOutNote } from './SignOutNote';

/** Each server's sign-in accounts, fetched once per page load. */
const offers = cachedByKey(fetchEnrolAccounts);

interface AccountSignInItemProps {
  server: string;
  account: SignInAccount;
  onClose: () => void;
}

/** Signs in with an account on a device that was paired without one. */
function AccountSignInItem({ server, account, onClose }: AccountSignInItemProps) {
  const t = useTranslate();
  const action = useAction();
  const start = async () => {
    // The sign-in must have started before its page can be shown. `keepCurrent` is set although
    // the server is the one already in use.
    await showSignInPage(await startSignIn(server, account, { keepCurrent: true }));
    // Reached only if both steps succeeded; after a failure the menu stays open with the note.
    if (isNative()) onClose();
  };
  return (
    <>
      <MenuItem waits={action.busy} data-testid="profile-account-sign-in" onClick={() => action.run('signIn', start)}>
        {t('profile.accountSignIn')}
      </MenuItem>
      <ActionNote of={action} />
    </>
  );
}

/**
 * While busy the visible label is just '…', so `aria-label` keeps the item's name for screen
 * readers. The other props are spread last and would override these.
 */
function SignOutItem({ busy, ...rest }: ComponentProps<typeof MenuItem> & { busy: boolean }) {
  const label = useTranslate()('profile.signOut');
  return (
    <MenuItem aria-busy={busy || undefined} aria-label={busy ? label : undefined} {...rest}>
      {busy ? '…' : label}
    </MenuItem>
  );
}

interface SignOutItemsProps {
  pairing: PairingEntry;
  onSignedOut: () => void;
}

/** Signs out of a server after a confirmation. If it was the current one, another takes its place. */
function SignOutItems({ pairing: { key, device_id: id }, onSignedOut }: SignOutItemsProps) {
  const t = useTranslate();
  // Doubles as the step: empty shows the plain item, any text shows the confirmation. Cancelling
  // sets it back to ''.
  const [question, setQuestion] = useState('');
  const action = useAction();
  const follow = useFollow();
  const { busy } = action;

  if (!question) {
    const ask = async () => {
      // Checked at each click, since unsent data may have come or gone since the last one. If
      // there is none, `loses` is false and the filter leaves only the first sentence.
      const loses = await hasUnsent(key);
      setQuestion([t('profile.signOutAsk'), loses && t('profile.signOutLoses')].filter(Boolean).join(' '));
    };
    return <SignOutItem busy={busy} data-testid="profile-signout" onClick={() => action.run('ask', ask)} />;
  }
  const signOut = async () => {
    // Taken before the wait, so that it can tell afterwards whether the user has left in the
    // meantime.
    const followed = follow();
    // A false result doesn't stop the flow: it leaves a note with the device's id, and the steps
    // below still run.
    if (!(await signOutOf({ key, revokes: true }))) signOutNote.set(t('settings.unpaired', { id }));
    // Whoever has gone on stays there, unless the last server has gone.
    if (!isPaired() || followed.isAwaited()) onSignedOut();
  };
  return (
    <fieldset>
      <legend className="profile-ask">{question}</legend>
      <MenuItem autoFocus waits={busy} onClick={() => setQuestion('')}>
        {t('profile.cancel')}
      </MenuItem>
      <SignOutItem
        busy={busy}
        className="danger"
        data-testid="profile-signout-yes"
        onClick={() => action.run('signOut', signOut)}
      />
      <ActionNote of={action} />
    </fieldset>
  );
}

interface ProfileMenuProps {
  anchor: RefObject<HTMLElement | null>;
  /** The server that the user is signed in to. */
  server: string;
  pairing: PairingEntry;
  /** The user's display name; empty if unknown. */
  name: string;
  /** The URL of the user's picture, unless it failed to load. */
  picture: string;
  /** The user's server keeps an account that can be edited here. */
  editable: boolean;
  onEdit: () => void;
  onClose: () => void;
}

/** The menu of the signed-in user. */
export function ProfileMenu(props: ProfileMenuProps) {
  const { anchor, server, pairing, name, picture, editable, onEdit, onClose } = props;
  const { account = '' } = pairing;
  // Only a pairing without an account passes its server here. The first account on the list is
  // offered; with no data yet, or an empty list, `signIn` is undefined and the item is left out.
  const [signIn] = useLoad(account ? null : server, () => offers.get(server)).data ?? [];
  const t = useTranslate();
  const navigate = useNavigate();
  const advanced = useAdvancedMode();
  // Closes the menu before navigating, as the new page may not remove it by itself.
  const go = (path: string) => {
    onClose();
    void navigate(path);
  };

  return (
    <PopoverMenu anchor={anchor} label={t('profile.menu')} className="profile-menu" onClose={onClose}>
      {name && (
        <div className="profile-head">
          {picture && <img className="profile-picture" src={picture} alt="" referrerPolicy="no-referrer" />}
          <div>
            <strong>{name}</strong>
            {account && <div className="profile-email">{account}</div>}
          </div>
        </div>
      )}
      {editable && (
        <MenuItem data-testid="profile-edit" onClick={onEdit}>
          {t('profile.edit')}
        </MenuItem>
      )}
      {signIn && <AccountSignInItem server={server} account={signIn} onClose={onClose} />}
      <MenuItem onClick={() => go('/settings')}>{t('home.settings')}</MenuItem>
      <MenuItem onClick={() => go('/about')}>{t('profile.about')}</MenuItem>
      {(account || advanced) && (
        <>
          <hr />
          <SignOutItems pairing={pairing} onSignedOut={() => go('/welcome')} />
        </>
      )}
    </PopoverMenu>
  );
}
