import { clearJoinPending, type WaitOutcome, waitForJoin } from '~/core/pairing/waits';
import { type TextKey, translate } from '~/i18n/runtime';
import { useVisiblePoller } from '~/lib/async/poller';
import { afterPairing } from '~/shell/pairing/outcome';
import type { PairingDeps } from '~/shell/pairing/pairingDeps';

const askAgainMs = 5_000;

const endings: Partial<Record<WaitOutcome['status'], TextKey>> = {
  denied: 'pairing.joinDenied',
  lapsed: 'pairing.joinLapsed',
  unknown: 'pairing.joinUnknown',
};

/** Waits for an administrator to approve a sign-in. Answers how to give up. */
export function useJoinRequest({ state: { join }, update, demo }: PairingDeps) {
  async function ask() {
    if (!join) return;
    const outcome = await waitForJoin(join);
    if ('device' in outcome) return update(await afterPairing(outcome.device, demo));
    const ending = endings[outcome.status];
    if (ending) update({ type: 'joinOver', join, why: translate(ending) });
  }
  useVisiblePoller(ask, () => askAgainMs, join !== null, [join?.id]);

  return () => {
    void clearJoinPending();
    if (join) update({ type: 'joinOver', join, why: '' });
  };
}
