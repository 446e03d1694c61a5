/*
 * Asks for confirmation before requesting the account's deletion, then tells the user which
 * address the message went to.
 */
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { ProfileRow, type RowProps } from './ProfileRow';

export function DeleteRow({ account, profile, open, onToggle, onSaved }: RowProps) {
  const t = useTranslate();
  const { saving, save } = account;
  // The callback runs on the answer and returns the notice; an empty `sent_to` falls back to
  // `email`. The key is disabled during any save, but shows progress only for its own.
  const sendLink = () =>
    save({ action: 'delete' }, ({ sent_to, email }) => {
      onSaved();
      return t('profile.deleteSent', { email: sent_to || email });
    });
  return (
    <ProfileRow name="delete" label={t('profile.delete')} open={open} onToggle={onToggle}>
      <p>{t('profile.deleteHow', { email: profile.email })}</p>
      <div className="profile-keys">
        <Key onClick={onToggle}>{t('profile.cancel')}</Key>
        <Key
          className="danger"
          busy={saving === 'delete'}
          disabled={saving !== undefined}
          data-testid="profile-delete-yes"
          onClick={sendLink}
        >
          {t(saving === 'delete' ? 'profile.saving' : 'profile.deleteSend')}
        </Key>
      </div>
    </ProfileRow>
  );
}
