import { routedFetch } from '~/core/net/request';
import { noteRefusal } from '~/core/net/routing/serverStatus';
import { startPoller } from '~/lib/async/poller';
import { forgetThreads, ownedBy } from './forgetServer';
import { pairingAt, storedPairings } from './pairings';
import { credentialOf, refused } from './refusal';
import { resetServerStores } from './serverStore';

const againMs = 10_000;

/** Each asks the server of a credential whether it refuses that. */
const checks = new Map<string, () => Promise<boolean>>();

/** Asks the servers that refuse this device once more, without waiting for the next time. */
export const askAgain = () => Promise.all([...checks.values()].map((check) => check()));

/**
 * Call after a 401. A server that refuses even to say who this device is may have revoked it. But one that restarts can
 * say the same for a moment, and so can a stranger at its address in another network. So it is asked until it takes the
 * credential again, and only when it refuses for the second time do the copies of its threads go.
 */
export function checkRefusal(base: string): void {
  const pairing = pairingAt(base);
  if (!pairing) return;
  const credential = credentialOf(pairing);
  if (checks.has(credential)) return;

  const check = async () => {
    const answer = await routedFetch('/me', { limitMs: againMs }, base).catch(() => undefined);
    const refuses = answer?.status === 401 && storedPairings().some((one) => credentialOf(one) === credential);
    const others = refused.get().filter((other) => other !== credential);
    const refusedBefore = others.length < refused.get().length;
    if (refuses || refusedBefore) noteRefusal(base, refuses);
    if (refuses !== refusedBefore) refused.set(refuses ? [...others, credential] : others);
    if (!refuses) {
      checks.delete(credential);
      poller.stop();
    }
    return refuses;
  };

  let refusals = 0;
  const checkAgain = async () => {
    if (!(await check())) return;
    refusals += 1;
    if (refusals !== 2) return;
    // The lists in memory have its threads, too. And from here on, an open one is no longer stored.
    resetServerStores();
    await forgetThreads(ownedBy(pairing));
  };

  checks.set(credential, check);
  const poller = startPoller(checkAgain, () => againMs);
}
