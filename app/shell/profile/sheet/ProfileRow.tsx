import type { ReactNode } from 'react';
import type { AccountChange, AccountProfile } from '~/core/api/account/account';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import type { Account } from './useAccount';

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
  value?: string;
  children: ReactNode;
}

/** One field of the account, which expands for editing. */
export function ProfileRow({ name, label, value, open, onToggle, children }: ProfileRowProps) {
  const classes = ['profile-row', name === 'delete' && 'profile-delete', open && 'open'].filter(Boolean).join(' ');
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
  action: AccountChange['action'];
  label: string;
  /** The row holds something to save. */
  ready: boolean;
}

/** Sends the form of a row. */
export function SaveKey({ account: { saving }, action, label, ready }: SaveKeyProps) {
  const t = useTranslate();
  return (
    <Key type="submit" look="primary" busy={saving === action} disabled={!ready} waits={saving !== undefined}>
      {saving === action ? t('profile.saving') : label}
    </Key>
  );
}
