/*
 * Asks a phone to approve this device and collects its answer. The first hook sends the request,
 * to the relay first and to a server second, stores it and puts it in the pairing state. The
 * second polls whichever request that state holds until it ends in a pairing or an `askOver`
 * update. The hooks meet only in the state and `update`, so the polling doesn't depend on who put
 * the request there.
 */
import { useRef } from 'react';
import { errorText } from '~/core/model/apiError';
import { pairRequestOffered } from '~/core/pairing/pair/signIn';
import { PairError } from '~/core/pairing/pair/unpairedRequest';
import {
  clearPairAsk,
  keepPairAsk,
  type PairAsk,
  requestPairing,
  type WaitOutcome,
  waitForPairing,
} from '~/core/pairing/pair/waits';
import { deviceName } from '~/core/pairing/thisDevice';
import { normalizeBase } from '~/core/servers/serverBase';
import { type TextKey, translate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import type { Id } from '~/lib/data/fields';
import { type Followed, useFollow } from '~/shell/notices/useFollow';
import { afterPairing, pairingErrorText } from './outcome';
import type { PairingDeps } from './pairingState';
import { pollRelayRequest, RelayError, startRelayRequest } from './relay/relay';
import { clearRelayRequest, keepRelayRequest, type RelayRequest } from './relay/relayRequest';
import type { usePairAttempt } from './usePairAttempt';

/**
 * A status outside this table, such as 500, gets the general pairing error text instead.
 */
const refusals: Record<number, TextKey> = { 429: 'pairAsk.tooMany', 404: 'pairAsk.notHere' };

/** Requests approval from a phone: through the relay, or else through the server in the form. */
export function usePhoneRequest({ state, update, adding }: PairingDeps, takesRequests: boolean) {
  const follow = useFollow();
  /** The request that is on its way. An answer to an earlier one changes nothing. */
  const asking = useRef<Followed>(undefined);

  // The ref is emptied first, so a `start` that still waits for its answer finds another value
  // there and drops it. Both stores are cleared because either may hold the request.
  function forget(): void {
    asking.current = undefined;
    void clearPairAsk();
    void clearRelayRequest();
  }

  function cancel(): void {
    forget();
    update({ type: 'askOver', why: '' });
  }

  // Throws unless a server is given and takes requests. The server is questioned only if neither
  // an open request nor `takesRequests` has settled that already.
  async function askServer(server: string, relayFailure: unknown): Promise<PairAsk> {
    const offered = server && (state.ask || takesRequests || (await pairRequestOffered(server)));
    if (!offered) throw relayFailure instanceof RelayError ? new Error(translate('pairAsk.noRelay')) : relayFailure;
    return requestPairing(server, { keepCurrent: adding }).catch((failure) => {
      const known = failure instanceof PairError ? refusals[failure.status] : undefined;
      throw new Error(known ? translate(known) : pairingErrorText(failure));
    });
  }

  // The result has exactly one of the two keys; `start` tests for it and spreads it into its
  // update.
  async function request(): Promise<{ relay: RelayRequest } | { ask: PairAsk }> {
    try {
      return { relay: await startRelayRequest(await deviceName()) };
    } catch (failure) {
      // Too many requests at the relay end the attempt here, while its other failures lead on to
      // the server.
      if (failure instanceof RelayError && failure.status === 429) throw new Error(translate('pairAsk.tooMany'));
      // A renewed request goes to the server of the open one, even if the form now names another.
      return { ask: await askServer(normalizeBase(state.ask?.base ?? state.server), failure) };
    }
  }

  async function start(): Promise<void> {
    update({ type: 'begun' });
    const followed = follow();
    asking.current = followed;
    // A failure becomes a string, which the type check below tells from a request.
    const answer = await request().catch((failure: unknown) => errorText(failure));
    // After a cancel or a second `start` the ref holds something else, and this late answer must
    // not touch the state.
    if (asking.current !== followed) return;
    if (typeof answer === 'string') return update({ type: 'askOver', why: answer });
    // Whoever has left would be greeted by the code at their next visit.
    if (!followed.isAwaited()) return update({ type: 'stopped' });
    await ('relay' in answer ? keepRelayRequest(answer.relay) : keepPairAsk(answer.ask));
    // A leftover of the other kind would still count as pending when the page is next opened.
    await ('relay' in answer ? clearPairAsk() : clearRelayRequest());
    update({ type: 'asking', ...answer });
  }

  return { start, cancel, forget };
}

const pollMs = 4_000;
const limitedMs = 10_000;

/**
 * A status that is missing here, such as `limited`, ends nothing, and the polling goes on.
 */
const endings: Partial<Record<WaitOutcome['status'], TextKey>> = {
  denied: 'pairAsk.denied',
  lapsed: 'pairAsk.lapsed',
  unknown: 'pairAsk.unknown',
};

/** Polls this device's request until a phone approves or denies it, and pairs on approval. */
export function useRequestAnswers({ state, update, demo }: PairingDeps, pair: ReturnType<typeof usePairAttempt>): void {
  const { relay, ask, leaving } = state;
  const pauseMs = useRef(pollMs);

  const end = (request: { id: Id }, why: string) => update({ type: 'askOver', request, why });

  function take(request: { id: Id }, status: WaitOutcome['status']) {
    const ending = endings[status];
    if (ending) end(request, translate(ending));
  }

  async function askRelay() {
    if (!relay) return;
    const outcome = await pollRelayRequest(relay);
    if (outcome.status !== 'allowed') return take(relay, outcome.status);
    // `pair` reports its own progress and returns '' on success, so only an error text has to end
    // the request.
    const why = await pair({ server: outcome.base, code: outcome.code });
    if (why) end(relay, why);
  }

  async function askServer() {
    if (!ask) return;
    try {
      const outcome = await waitForPairing(ask);
      // A limited answer stretches the pause from 4 to 10 seconds; the next answer of another kind
      // brings it back.
      pauseMs.current = outcome.status === 'limited' ? limitedMs : pollMs;
      if ('device' in outcome) update(await afterPairing(outcome.device, demo));
      else take(ask, outcome.status);
    } catch (failure) {
      // A failed wait ends the request, and so does a failure in the steps after pairing.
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
