/*
 * Turns the end of a pairing attempt into what the page shows. `afterPairing` only returns the
 * `paired` step, which the caller has to dispatch for the reducer to set `leaving`.
 * `pairingErrorText` does the same job for failures, as plain text.
 */
import { errorText } from '~/core/model/apiError';
import type { NewPairing } from '~/core/pairing/pair/storeAnswer';
import { PairError } from '~/core/pairing/pair/unpairedRequest';
import { currentPairingInfo, pairingLabel } from '~/core/servers/pairings';
import { baseKeyOf } from '~/core/servers/serverBase';
import { clearAllCaches } from '~/core/sessions/cachedLists';
import { type TextKey, translate } from '~/i18n/runtime';
import type { PairingStep } from './pairingState';

/** Returns the step that shows the result of a pairing and leaves the page. Nothing of the demo stays. */
export async function afterPairing(
  paired: NewPairing,
  wasDemo: boolean,
): Promise<Extract<PairingStep, { type: 'paired' }>> {
  const current = currentPairingInfo();
  const { claim } = paired;
  const { name, base } = paired.server;
  if (wasDemo) await clearAllCaches();
  // The bases are compared by key, so pairing again with the current server takes the ordinary way
  // to `/`, as does a first pairing.
  if (current && baseKeyOf(current.server.base) !== baseKeyOf(base)) {
    const status = translate('pairing.addedBeside', { server: pairingLabel(paired), current: pairingLabel(current) });
    return { type: 'paired', status, to: '/settings/device', afterMs: 1_200, claim };
  }
  const status = name ? translate('pairing.pairedWith', { server: pairingLabel(paired) }) : translate('pairing.paired');
  return { type: 'paired', status, to: '/', afterMs: 600, claim };
}

const statusTexts: Record<number, TextKey> = {
  403: 'pairing.wrongCode',
  404: 'pairing.noPairing',
  405: 'pairing.noPairing',
};

/** What to tell the user of a pairing that failed. */
export function pairingErrorText(error: unknown): string {
  if (!(error instanceof PairError)) return errorText(error);
  const known = statusTexts[error.status];
  if (known) return translate(known);
  // A 429 that brings its own `error` keeps the error's message; only one without it gets the
  // general text.
  return error.status === 429 && !error.payload.error ? translate('pairing.tooMany') : error.message;
}
