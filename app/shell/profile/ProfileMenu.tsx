import type { RefObject } from 'react';
import { useNavigate } from 'react-router';
import { useAdvancedMode } from '~/core/net/features/advancedMode';
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { AccountSignInItem } from './AccountSignInItem';
import { SignOutItems } from './SignOutItems';
import { useSignInOffer } from './useSignInOffer';

interface ProfileMenuProps {
  anchor: RefObject<HTMLElement | null>;
  /** The user's display name; empty if unknown. */
  name: string;
  account: string;
  /** The URL of the user's picture, unless it failed to load. */
  picture: string;
  /** The user's server keeps an account that can be edited here. */
  editable: boolean;
  /** That server. */
  base: string;
  onEdit: () => void;
  onClose: () => void;
}

/** The menu of the signed-in user. */
export function ProfileMenu(props: ProfileMenuProps) {
  const { anchor, name, account, picture, editable, base, onEdit, onClose } = props;
  const offer = useSignInOffer(account ? '' : base);
  const t = useTranslate();
  const navigate = useNavigate();
  const advanced = useAdvancedMode();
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
      {offer && <AccountSignInItem offer={offer} onClose={onClose} />}
      <MenuItem onClick={() => go('/settings')}>{t('home.settings')}</MenuItem>
      <MenuItem onClick={() => go('/about')}>{t('profile.about')}</MenuItem>
      {(account || advanced) && (
        <>
          <hr />
          <SignOutItems onSignedOut={() => go('/welcome')} />
        </>
      )}
    </PopoverMenu>
  );
}
