/*
 * Shows the account's picture, or the first letter of the username without one, and sends changes
 * through the `save` it gets from the account. A visible key opens a hidden file input; the chosen
 * file is scaled and then sent as the `picture` action. While any save of the account is running,
 * both keys wait, and the one whose action it is shows the saving text.
 */
import { type ChangeEvent, useRef } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import type { RowProps } from './ProfileRow';
import { scaleProfilePicture } from './scaleProfilePicture';

/** The user's picture, to add, change or take away. */
export function ProfilePhoto({ account, profile }: Pick<RowProps, 'account' | 'profile'>) {
  const t = useTranslate();
  const choice = useRef<HTMLInputElement>(null);
  const { saving, save, report } = account;
  const { picture, username } = profile;
  const changeLabel = picture ? 'profile.photoChange' : 'profile.photoAdd';

  const change = async ({ target }: ChangeEvent<HTMLInputElement>) => {
    // The file must be taken before the input is cleared, as clearing also empties its file list.
    const file = target.files?.[0];
    // The same file can be chosen again.
    target.value = '';
    if (!file) return;
    // A failed scaling becomes an empty string, so it ends in the same error text as an empty
    // result, and nothing is sent.
    const data = await scaleProfilePicture(file).catch(() => '');
    if (data) await save({ action: 'picture', data });
    else report(t('profile.photoBad'));
  };
  return (
    <div className="profile-photo">
      {picture ? (
        <img className="profile-picture" src={picture} alt="" referrerPolicy="no-referrer" />
      ) : (
        <span className="profile-initial" aria-hidden="true">
          {[...username][0]?.toUpperCase()}
        </span>
      )}
      <Key
        busy={saving === 'picture'}
        waits={saving !== undefined}
        data-testid="profile-photo-change"
        onClick={() => choice.current?.click()}
      >
        {t(saving === 'picture' ? 'profile.saving' : changeLabel)}
      </Key>
      <input ref={choice} type="file" accept="image/*" hidden data-testid="profile-photo-file" onChange={change} />
      {picture && (
        <Key look="quiet" waits={saving !== undefined} onClick={() => save({ action: 'remove_picture' })}>
          {t(saving === 'remove_picture' ? 'profile.saving' : 'profile.photoRemove')}
        </Key>
      )}
    </div>
  );
}
