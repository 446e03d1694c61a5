import { routedFetch } from '~/core/net/request';
import { noteRefusal } from '~/core/net/routing/serverStatus';
import { startPoller } from '~/lib/async/poller';
import { forgetThreads, ownedBy } from './forgetServer';
import { pairingAt, serversInUse, storedPairings } from './pairings';
import { credentialOf, isRefusedBy, refusals } from './refusal';
import { resetAllServerStores } from './serverStore';

/** A restart is over by then. Pollers may run up to five seconds early. */
const againMs = 10_000;

/** Each asks the server of a credential whether it refuses that. */
const checks = new Map<string, () => Promise<boolean>>();

/** Asks the servers that refuse this device once more, without waiting for the next time. */
export const askAgain = () => Promise.all([...checks.values()].map((check) => check()));

/**
 * Call after a 401. A server that refuses even to say who this device is may have revoked it. But one that restarts can
 * say the same for a moment, and so can a stranger at its address in another network. So it is asked until it takes the
 * credential again. Only when it refuses for the second time do its threads go, from the screen and from this device.
 */
export function checkRefusal(base: string): void {
  const pairing = pairingAt(base);
  if (!pairing) return;
  const credential = credentialOf(pairing);
  if (checks.has(credential)) return;

  const check = async () => {
    const answer = await routedFetch('/me', { limitMs: againMs }, base).catch(() => undefined);
    const refuses = answer?.status === 401 && storedPairings().some((one) => credentialOf(one) === credential);
    const { [credential]: before, ...others } = refusals.get();
    if (refuses || before) noteRefusal(base, refuses);
    if (refuses && before !== 'again') {
      refusals.set({ ...others, [credential]: before ? 'again' : 'once' });
      if (before) await forget();
    }
    if (!refuses) {
      if (before) refusals.set(others);
      checks.delete(credential);
      poller.stop();
    }
    return refuses;
  };
  const forget = () => {
    // What other servers show stays. The next lists leave out this one.
    if (serversInUse().every((server) => isRefusedBy(server.base))) resetAllServerStores();
    return forgetThreads(ownedBy(pairing));
  };

  checks.set(credential, check);
  const poller = startPoller(check, () => againMs);
}
