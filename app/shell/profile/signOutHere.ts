import { signOutDevice } from '~/core/api/account/account';
import { authMode } from '~/core/pairing/pairings';
import { forgetCurrentPairing } from '~/core/pairing/signOut';

/** A server that is out of reach must not keep the user signed in. */
const longestWaitMs = 8_000;

/** Signs this device out of the current server. Another paired server becomes current, with empty list caches. */
export async function signOutHere(): Promise<void> {
  if (authMode() === 'device') await signOutDevice(AbortSignal.timeout(longestWaitMs)).catch(() => {});
  await forgetCurrentPairing();
}
