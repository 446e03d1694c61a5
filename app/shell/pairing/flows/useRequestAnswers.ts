/*
 * Collects the answer to a phone request, with one poller for the relay and one for the server. A
 * server's approval already contains the device, while the relay's contains an address and a code
 * that still have to go through `pair`. Each poller runs only while its request exists and the
 * page is not about to be left, and restarts when the request's id changes.
 */
import { useRef } from 'react';
import { errorText } from '~/core/net/apiError';
import { type WaitOutcome, waitForPairing } from '~/core/pairing/pair/waits';
import { type TextKey, translate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { afterPairing } from '~/shell/pairing/outcome';
import type { PairingDeps } from '~/shell/pairing/pairingState';
import { pollRelayRequest } from '~/shell/pairing/relay/relay';
import type { usePairAttempt } from './usePairAttempt';

const pollMs = 4_000;
const limitedMs = 10_000;

const endings: Partial<Record<WaitOutcome['status'], TextKey>> = {
  denied: 'pairAsk.denied',
  lapsed: 'pairAsk.lapsed',
  unknown: 'pairAsk.unknown',
};

/** Polls this device's request until a phone approves or denies it, and pairs on approval. */
export function useRequestAnswers(
  { state, update, demo }: PairingDeps,
  pair: ReturnType<typeof usePairAttempt>['pair'],
): void {
  const { relay, ask, leaving } = state;
  // A ref, because the pause changes between polls without needing a render. The poller gets a
  // function and so reads the latest value.
  const pauseMs = useRef(pollMs);

  const end = (request: { id: string }, why: string) => update({ type: 'askOver', request, why });

  // A status that has no ending, such as `limited`, changes nothing and the next poll follows.
  function take(request: { id: string }, status: WaitOutcome['status']) {
    const ending = endings[status];
    if (ending) end(request, translate(ending));
  }

  async function askRelay() {
    if (!relay) return;
    const outcome = await pollRelayRequest(relay);
    if (outcome.status !== 'allowed') return take(relay, outcome.status);
    // `pair` resolves to an error text, or to an empty string when there is nothing to report. A
    // nonempty text ends the request, since its code was already used for this attempt.
    const why = await pair({ server: outcome.base, code: outcome.code });
    if (why) end(relay, why);
  }

  async function askServer() {
    if (!ask) return;
    try {
      const outcome = await waitForPairing(ask);
      // A `limited` answer stretches the pause from 4 to 10 seconds, and the next answer of
      // another kind brings it back to 4.
      pauseMs.current = outcome.status === 'limited' ? limitedMs : pollMs;
      if ('device' in outcome) update(await afterPairing(outcome.device, demo));
      else take(ask, outcome.status);
    } catch (failure) {
      end(ask, errorText(failure));
    }
  }

  // Also while hidden: an answer expires if nobody collects it.
  usePoller(askRelay, () => pollMs, {
    enabled: relay !== null && !leaving,
    restart: [relay?.id],
    whileHidden: true,
  });
  usePoller(askServer, () => pauseMs.current, {
    enabled: ask !== null && !leaving,
    restart: [ask?.id],
    whileHidden: true,
  });
}
