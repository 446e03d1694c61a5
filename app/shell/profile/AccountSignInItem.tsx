/*
 * Offers account sign-in as a menu item: a click starts the sign-in at the offered server, then
 * shows its page, with any failure noted below the item.
 */
import { useState } from 'react';
import { isNative } from '~/core/native/bridge';
import { errorText } from '~/core/net/apiError';
import { showSignInPage, startSignIn } from '~/core/pairing/pair/signIn';
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Note } from '~/shell/ui/Note';
import type { SignInOffer } from './useSignInOffer';

interface AccountSignInItemProps {
  offer: SignInOffer;
  onClose: () => void;
}

/** Signs in with an account on a device that was paired without one. */
export function AccountSignInItem({ offer, onClose }: AccountSignInItemProps) {
  const t = useTranslate();
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');

  const start = async () => {
    setBusy(true);
    // Otherwise the last error would stay on show during a new attempt.
    setError('');
    try {
      const page = await startSignIn(offer.base, offer.account);
      await showSignInPage(page);
      // Only the native app closes the menu here; elsewhere it stays as it is.
      if (isNative()) onClose();
    } catch (failure) {
      setError(errorText(failure));
    }
    // Failures get here too, as the catch doesn't rethrow, so the item becomes usable again.
    setBusy(false);
  };
  return (
    <>
      <MenuItem waits={busy} data-testid="profile-account-sign-in" onClick={start}>
        {t('profile.accountSignIn')}
      </MenuItem>
      {error && <Note failed>{error}</Note>}
    </>
  );
}
