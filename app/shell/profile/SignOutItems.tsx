import { useState } from 'react';
import { signOutDevice } from '~/core/api/account/account';
import { authMode } from '~/core/pairing/pairings';
import { forgetCurrentPairing } from '~/core/pairing/signOut';
import { useTranslate } from '~/i18n/runtime';
import { MenuItem } from '~/shell/overlay/MenuItem';

/** A server that is out of reach must not keep the user signed in. */
const longestWaitMs = 8_000;

/** Signs this device out of the current server. Another paired server becomes current, with empty list caches. */
async function signOutHere(): Promise<void> {
  if (authMode() === 'device') await signOutDevice(AbortSignal.timeout(longestWaitMs)).catch(() => {});
  await forgetCurrentPairing();
}

/** Signs out after a confirmation. */
export function SignOutItems({ onSignedOut }: { onSignedOut: () => void }) {
  const t = useTranslate();
  const [asking, setAsking] = useState(false);
  const [busy, setBusy] = useState(false);

  if (!asking) {
    return (
      <MenuItem data-testid="profile-signout" onClick={() => setAsking(true)}>
        {t('profile.signOut')}
      </MenuItem>
    );
  }
  const signOut = async () => {
    setBusy(true);
    await signOutHere();
    setBusy(false);
    onSignedOut();
  };
  return (
    <fieldset>
      <legend className="profile-ask">{t('profile.signOutAsk')}</legend>
      <MenuItem className="danger" disabled={busy} data-testid="profile-signout-yes" onClick={signOut}>
        {t('profile.signOut')}
      </MenuItem>
      <MenuItem autoFocus disabled={busy} onClick={() => setAsking(false)}>
        {t('profile.cancel')}
      </MenuItem>
    </fieldset>
  );
}
