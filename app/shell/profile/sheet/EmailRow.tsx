/*
 * Draws the row for a new email address, which is trimmed, sent through `account.save` and cleared
 * once that succeeds.
 */
import { type FormEvent, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { ProfileRow, type RowProps, SaveKey } from './ProfileRow';

export function EmailRow({ account, profile, open, onToggle, onSaved }: RowProps) {
  const t = useTranslate();
  const [address, setAddress] = useState('');
  const email = address.trim();

  const send = (event: FormEvent) => {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // `email` is the address as it was when sent, even if the field changes before the answer. It
    // fills the message when `pending_email` is empty.
    void account.save({ action: 'email', email }, ({ pending_email }) => {
      onSaved();
      setAddress('');
      return t('profile.emailSent', { email: pending_email || email });
    });
  };
  return (
    <ProfileRow name="email" label={t('profile.email')} value={profile.email} open={open} onToggle={onToggle}>
      <form onSubmit={send} noValidate>
        <p className="hint">{t('profile.emailHow')}</p>
        <input
          className="input"
          type="email"
          aria-label={t('profile.emailNew')}
          placeholder={t('profile.emailNew')}
          autoComplete="email"
          value={address}
          onChange={(event) => setAddress(event.target.value)}
        />
        <SaveKey account={account} action="email" label={t('profile.emailSend')} ready={email.includes('@')} />
      </form>
    </ProfileRow>
  );
}
