/*
 * Starts and drops requests for approval by phone. `start` tries the relay first and falls back to
 * the server, and whichever succeeds clears the stored request of the other kind. This keeps one
 * request to resume at the next visit. Failures end in an `askOver` update with a text.
 */
import { deviceName } from '~/core/pairing/deviceNames';
import { pairRequestOffered } from '~/core/pairing/pair/signIn';
import { PairError } from '~/core/pairing/pair/unpairedRequest';
import { clearPairAsk, requestPairing } from '~/core/pairing/pair/waits';
import { normalizeBase } from '~/core/pairing/serverBase';
import { type TextKey, translate } from '~/i18n/runtime';
import { pairingErrorText } from '~/shell/pairing/outcome';
import type { PairingDeps } from '~/shell/pairing/pairingState';
import { RelayError, startRelayRequest } from '~/shell/pairing/relay/relay';
import { clearRelayRequest } from '~/shell/pairing/relay/relayRequest';

const refusals: Record<number, TextKey> = { 429: 'pairAsk.tooMany', 404: 'pairAsk.notHere' };

/** Requests approval from a phone: through the relay, or else through the server in the form. */
export function usePhoneRequest({ state, update, adding }: PairingDeps, takesRequests: boolean) {
  const fail = (why: string) => update({ type: 'askOver', why });

  async function askServer(server: string): Promise<void> {
    // The cheap checks come first: an earlier request to a server, or a known offer, saves the
    // extra call. An empty address counts as not offered.
    const offered = server && (state.ask || takesRequests || (await pairRequestOffered(server)));
    if (!offered) return fail(translate('pairAsk.noRelay'));
    try {
      const ask = await requestPairing(server, { keepCurrent: adding });
      // The other kind is cleared only after the new request exists, so a failed attempt leaves it
      // stored.
      await clearRelayRequest();
      update({ type: 'asking', ask });
    } catch (failure) {
      const known = failure instanceof PairError ? refusals[failure.status] : undefined;
      fail(known ? translate(known) : pairingErrorText(failure));
    }
  }

  async function start(): Promise<void> {
    update({ type: 'begun' });
    try {
      const relay = await startRelayRequest(await deviceName());
      await clearPairAsk();
      update({ type: 'asking', relay });
    } catch (failure) {
      // Too many relay requests is reported as such. Any other failure, even one from
      // `deviceName`, leads to the server. An earlier request's server goes before the address in
      // the form, so a renewed code comes from the same place.
      if (failure instanceof RelayError && failure.status === 429) fail(translate('pairAsk.tooMany'));
      else await askServer(normalizeBase(state.ask?.base ?? state.server));
    }
  }

  // Touches storage but not the state, so the view stays until the caller leaves the page.
  // `cancel` also ends the request on screen, with no reason shown.
  function forget(): void {
    void clearPairAsk();
    void clearRelayRequest();
  }

  function cancel(): void {
    forget();
    fail('');
  }

  return { start, cancel, forget };
}
