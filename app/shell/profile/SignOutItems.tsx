import { useState } from 'react';
import { signOutDevice } from '~/core/api/account/account';
import { authMode } from '~/core/pairing/pairings';
import { forgetCurrentPairing } from '~/core/pairing/signOut';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';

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
  const action = useAction();
  const { busy } = action;

  if (!asking) {
    return (
      <MenuItem data-testid="profile-signout" onClick={() => setAsking(true)}>
        {t('profile.signOut')}
      </MenuItem>
    );
  }
  const signOut = async () => {
    if (await action.run('signOut', signOutHere)) onSignedOut();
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
      <ActionNote of={action} />
    </fieldset>
  );
}
