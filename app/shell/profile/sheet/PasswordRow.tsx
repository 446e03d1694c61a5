/*
 * Draws the row for changing the password, by typing the current and a new one or by asking for a
 * link. Both ways go through `account.save`, but only the first closes the row and empties the
 * fields.
 */
import { type FormEvent, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { Field } from '~/shell/ui/Field';
import { Key } from '~/shell/ui/Key';
import { ProfileRow, type RowProps, SaveKey } from './ProfileRow';

/**
 * Counted without trimming: 7 characters keep the key disabled, 8 enable it if the current
 * password isn't empty.
 */
const shortest = 8;

export function PasswordRow({ account, open, onToggle, onSaved }: RowProps) {
  const t = useTranslate();
  const [current, setCurrent] = useState('');
  const [password, setPassword] = useState('');

  const save = (event: FormEvent) => {
    // Keeps the browser from submitting the form itself, which would leave the page.
    event.preventDefault();
    // The callback runs on success only, so a refusal leaves both fields filled in.
    void account.save({ action: 'password', current, password }, () => {
      onSaved();
      setCurrent('');
      setPassword('');
      return t('profile.passwordChanged');
    });
  };
  // Needs neither field, so it also works for a user who doesn't know the current password.
  const sendLink = () =>
    account.save({ action: 'password_link' }, ({ sent_to, email }) =>
      t('profile.passwordLinkSent', { email: sent_to || email }),
    );
  return (
    <ProfileRow name="password" label={t('profile.password')} value="••••••••" open={open} onToggle={onToggle}>
      <form onSubmit={save}>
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
      </form>
    </ProfileRow>
  );
}
