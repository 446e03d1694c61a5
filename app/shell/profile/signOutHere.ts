import { signOutDevice } from '~/core/api/account/account';
import { clearListCaches } from '~/core/cache/lists';
import { authMode, readCurrentPairing } from '~/core/pairing/pairings';
import { forgetCurrentPairing } from '~/core/pairing/signOut';

/** A server that is out of reach must not keep the user signed in. */
const longestWaitMs = 8_000;

/** Signs this device out of the current server. Another paired server takes its place, with none of the lists. */
export async function signOutHere(): Promise<void> {
  if (authMode() === 'device') await signOutDevice(AbortSignal.timeout(longestWaitMs)).catch(() => {});
  await forgetCurrentPairing();
  if (readCurrentPairing()) await clearListCaches();
}
