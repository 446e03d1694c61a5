import type { PairLink } from '~/core/pairing/pair/links';
import { pairWithCode } from '~/core/pairing/pair/pair';
import { currentPairingInfo } from '~/core/pairing/pairings';
import { baseKeyOf } from '~/core/pairing/serverBase';
import { afterPairing, pairingErrorText } from '~/shell/pairing/outcome';
import type { PairingDeps } from '~/shell/pairing/pairingState';

/** A link may be opened twice but its code works once, so running or successful attempts are not repeated. */
const tried = new Set<string>();

/** Returns a function that pairs by code and resolves to the error text, or to '' on success. */
export function usePairAttempt({ update, adding, demo }: PairingDeps) {
  return async (link: PairLink): Promise<string> => {
    const attempt = `${baseKeyOf(link.server)}|${link.code}`;
    if (tried.has(attempt)) return '';
    tried.add(attempt);
    update({ type: 'begun' });
    try {
      const previousBase = currentPairingInfo()?.server.base;
      const paired = await pairWithCode(link, '', { keepCurrent: adding });
      update(await afterPairing(paired, demo, previousBase));
      return '';
    } catch (failure) {
      tried.delete(attempt);
      const error = pairingErrorText(failure);
      update({ type: 'failed', error });
      return error;
    }
  };
}
