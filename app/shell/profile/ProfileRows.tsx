/*
 * Draws the four rows of the account sheet, each a heading button that expands into a form or a
 * confirmation. The parent decides which row is open through `open` and `onToggle`, while a row
 * keeps nothing but the text being typed. Submitting hands a change to `account.save` along with a
 * callback, which runs on success and returns the message for the user. `account.saving` names the
 * action under way and is shared by the rows, so a save started in one also affects the keys of
 * the others.
 */
import { type ReactNode, useState } from 'react';
import type { AccountChange, AccountProfile } from '~/core/api/account/account';
import { useTranslate } from '~/i18n/runtime';
import { Field, Input } from '~/shell/ui/Field';
import { Form } from '~/shell/ui/Form';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { Key } from '~/shell/ui/Key';
import type { Account } from './useAccount';

/**
 * These names also form the test ids of the heading buttons, such as `profile-email`, and tell the
 * sheet which row is open.
 */
export type RowName = 'username' | 'email' | 'password' | 'delete';

/** The props of each row of the account sheet. */
export interface RowProps {
  account: Account;
  profile: AccountProfile;
  open: boolean;
  onToggle: () => void;
  /** Called after a successful save, to close the row. */
  onSaved: () => void;
}

interface ProfileRowProps extends Pick<RowProps, 'open' | 'onToggle'> {
  name: RowName;
  label: string;
  /**
   * Shown beside the label when it isn't empty. The delete row passes none.
   */
  value?: string;
  children: ReactNode;
}

/** One field of the account, which expands for editing. */
function ProfileRow({ name, label, value, open, onToggle, children }: ProfileRowProps) {
  // False entries drop out before joining: an open delete row gets `profile-row profile-delete
  // open`, a closed email row just `profile-row`.
  const classes = ['profile-row', name === 'delete' && 'profile-delete', open && 'open'].filter(Boolean).join(' ');
  // The children are mounted only while the row is open. Typed text therefore lives in the row
  // components, which stay mounted when the row closes.
  return (
    <section className={classes}>
      <button type="button" aria-expanded={open} data-testid={`profile-${name}`} onClick={onToggle}>
        <span>{label}</span>
        {value && <span className="profile-value">{value}</span>}
      </button>
      {open && children}
    </section>
  );
}

interface SaveKeyProps {
  account: Account;
  /**
   * Compared with `account.saving` to tell this key's own save from another one.
   */
  action: AccountChange['action'];
  label: string;
  /** The row holds something to save. */
  ready: boolean;
}

/** Sends the form of a row. */
function SaveKey({ account: { saving }, action, label, ready }: SaveKeyProps) {
  const t = useTranslate();
  // While `saving` is 'email', the email key is busy and shows the saving text, whereas a username
  // key keeps its label and only waits.
  return (
    <Key type="submit" look="primary" busy={saving === action} disabled={!ready} waits={saving !== undefined}>
      {saving === action ? t('profile.saving') : label}
    </Key>
  );
}

export function UsernameRow({ account, profile, open, onToggle, onSaved }: RowProps) {
  const t = useTranslate();
  // The stored name is read once, on mounting. A later change of the profile doesn't overwrite
  // what is being typed.
  const [name, setName] = useState(profile.username);
  // The trimmed name is both compared and sent, so ' Ada ' counts as unchanged when the stored
  // name is 'Ada', and the key stays disabled.
  const username = name.trim();

  // Unlike the email and password rows, this one keeps its text after a save, so it is still there
  // when the row is opened again.
  const save = () =>
    account.save({ action: 'username', username }, () => {
      onSaved();
      return t('profile.saved');
    });
  return (
    <ProfileRow name="username" label={t('profile.username')} value={profile.username} open={open} onToggle={onToggle}>
      <Form busy={account.saving === 'username'} onSubmit={save}>
        <Input
          aria-label={t('profile.username')}
          autoCapitalize="none"
          autoCorrect="off"
          autoComplete="username"
          spellCheck={false}
          maxLength={60}
          value={name}
          onChange={(event) => setName(event.target.value)}
        />
        <SaveKey
          account={account}
          action="username"
          label={t('profile.save')}
          ready={username !== '' && username !== profile.username}
        />
      </Form>
    </ProfileRow>
  );
}

export function EmailRow({ account, profile, open, onToggle, onSaved }: RowProps) {
  const t = useTranslate();
  const [address, setAddress] = useState('');
  const email = address.trim();

  // The message names `pending_email` from the answer, or the typed address if that is empty. The
  // field is cleared in the callback, so a refused address stays there to be corrected.
  const send = () =>
    account.save({ action: 'email', email }, ({ pending_email }) => {
      onSaved();
      setAddress('');
      return t('profile.emailSent', { email: pending_email || email });
    });
  return (
    <ProfileRow name="email" label={t('profile.email')} value={profile.email} open={open} onToggle={onToggle}>
      <Form busy={account.saving === 'email'} onSubmit={send} noValidate>
        <p className="hint">{t('profile.emailHow')}</p>
        <Input
          type="email"
          aria-label={t('profile.emailNew')}
          placeholder={t('profile.emailNew')}
          autoComplete="email"
          value={address}
          onChange={(event) => setAddress(event.target.value)}
        />
        <SaveKey account={account} action="email" label={t('profile.emailSend')} ready={email.includes('@')} />
      </Form>
    </ProfileRow>
  );
}

/**
 * The least length of a new password before it can be saved: 'seven77' has 7 characters and isn't
 * enough, 'eight888' has 8 and is.
 */
const shortest = 8;

export function PasswordRow({ account, open, onToggle, onSaved }: RowProps) {
  const t = useTranslate();
  const [current, setCurrent] = useState('');
  const [password, setPassword] = useState('');

  // Both fields are emptied only after a success. When the current password is refused, they stay
  // filled in for another try.
  const save = () =>
    account.save({ action: 'password', current, password }, () => {
      onSaved();
      setCurrent('');
      setPassword('');
      return t('profile.passwordChanged');
    });
  // Goes through the same `account.save`, but doesn't call `onSaved`, so the row stays open with
  // its fields untouched.
  const sendLink = () =>
    account.save({ action: 'password_link' }, ({ sent_to, email }) =>
      t('profile.passwordLinkSent', { email: sent_to || email }),
    );
  // The dots are a fixed text and don't reflect the length of the real password. Neither field is
  // trimmed, so spaces count as characters.
  return (
    <ProfileRow name="password" label={t('profile.password')} value="••••••••" open={open} onToggle={onToggle}>
      <Form busy={account.saving === 'password'} onSubmit={save}>
        <Field
          label={t('profile.passwordCurrent')}
          type="password"
          autoComplete="current-password"
          value={current}
          onChange={(event) => setCurrent(event.target.value)}
        />
        <Field
          label={t('profile.passwordNew')}
          type="password"
          autoComplete="new-password"
          value={password}
          onChange={(event) => setPassword(event.target.value)}
        />
        <SaveKey
          account={account}
          action="password"
          label={t('profile.save')}
          ready={current !== '' && password.length >= shortest}
        />
        <Key look="link" waits={account.saving !== undefined} onClick={sendLink}>
          {t(account.saving === 'password_link' ? 'profile.saving' : 'profile.passwordLink')}
        </Key>
      </Form>
    </ProfileRow>
  );
}

export function DeleteRow({ account, profile, open, onToggle, onSaved }: RowProps) {
  const t = useTranslate();
  const { saving, save } = account;
  const sendLink = () =>
    save({ action: 'delete' }, ({ sent_to, email }) => {
      onSaved();
      return t('profile.deleteSent', { email: sent_to || email });
    });
  // `busy` holds during a save of any row, but the label changes for `delete` alone. Cancelling
  // toggles the row, which is open whenever this question is mounted, and so closes it.
  return (
    <ProfileRow name="delete" label={t('profile.delete')} open={open} onToggle={onToggle}>
      <Confirm
        question={t('profile.deleteHow', { email: profile.email })}
        confirmLabel={t(saving === 'delete' ? 'profile.saving' : 'profile.deleteSend')}
        cancelLabel={t('profile.cancel')}
        danger
        busy={saving !== undefined}
        confirmTestId="profile-delete-yes"
        onConfirm={sendLink}
        onCancel={onToggle}
      />
    </ProfileRow>
  );
}
