/*
 * Waits for a decision on a join request by asking every five seconds, also while the page is
 * hidden. Approval brings a device, which `afterPairing` turns into the next state; a refusal or
 * an error ends the wait with a reason.
 */
import { errorText } from '~/core/net/apiError';
import { clearJoinPending, type WaitOutcome, waitForJoin } from '~/core/pairing/pair/waits';
import { type TextKey, translate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { afterPairing } from '~/shell/pairing/outcome';
import type { PairingDeps } from '~/shell/pairing/pairingState';

const pollMs = 5_000;

/**
 * A status without an entry here is not an end, so polling goes on.
 */
const endings: Partial<Record<WaitOutcome['status'], TextKey>> = {
  denied: 'pairing.joinDenied',
  lapsed: 'pairing.joinLapsed',
  unknown: 'pairing.joinUnknown',
};

/** Polls until an administrator approves or denies a sign-in. Returns a function that cancels the wait. */
export function useJoinRequest({ state: { join }, update, demo }: PairingDeps) {
  async function ask() {
    if (!join) return;
    try {
      const outcome = await waitForJoin(join);
      if ('device' in outcome) return update(await afterPairing(outcome.device, demo));
      const ending = endings[outcome.status];
      if (ending) update({ type: 'joinOver', join, why: translate(ending) });
    } catch (failure) {
      // A thrown error ends the wait at once; it is not retried at the next poll.
      update({ type: 'joinOver', join, why: errorText(failure) });
    }
  }
  usePoller(ask, () => pollMs, { enabled: join !== null, restart: [join?.id], whileHidden: true });

  // Giving up clears the stored request as well, so a later visit does not resume it. The empty
  // `why` ends the wait with no reason to show.
  return () => {
    void clearJoinPending();
    if (join) update({ type: 'joinOver', join, why: '' });
  };
}
