/*
 * Draws the row for deleting the account, which asks for confirmation and then sends a `delete`
 * change through `account.save`.
 */
import { useTranslate } from '~/i18n/runtime';
import { Confirm } from '~/shell/ui/feedback/Confirm';
import { ProfileRow, type RowProps } from './ProfileRow';

export function DeleteRow({ account, profile, open, onToggle, onSaved }: RowProps) {
  const t = useTranslate();
  const { saving, save } = account;
  // On success the row closes and the message names `sent_to`, or `email` if that is empty.
  const sendLink = () =>
    save({ action: 'delete' }, ({ sent_to, email }) => {
      onSaved();
      return t('profile.deleteSent', { email: sent_to || email });
    });
  // Any running save makes the question busy, but only `delete` changes its label.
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
