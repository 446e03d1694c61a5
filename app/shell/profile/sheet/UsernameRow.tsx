/*
 * Lets the user edit the username in an expandable row and submits the trimmed text through the
 * account's `save`. The submit key is ready only while that text is neither empty nor the present
 * username.
 */
import { type FormEvent, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { ProfileRow, type RowProps, SaveKey } from './ProfileRow';

export function UsernameRow({ account, profile, open, onToggle, onSaved }: RowProps) {
  const t = useTranslate();
  const [name, setName] = useState(profile.username);
  // Typing " ann " where the username is "ann" gives "ann", so there is nothing to save.
  const username = name.trim();

  const save = (event: FormEvent) => {
    event.preventDefault();
    // The callback runs only after the save has succeeded; a failure leaves the row open with the
    // typed text.
    void account.save({ action: 'username', username }, () => {
      onSaved();
      return t('profile.saved');
    });
  };
  return (
    <ProfileRow name="username" label={t('profile.username')} value={profile.username} open={open} onToggle={onToggle}>
      <form onSubmit={save}>
        <input
          className="input"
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
      </form>
    </ProfileRow>
  );
}
