import type { PairLink } from '~/core/pairing/links';
import { pairWithCode } from '~/core/pairing/pair';
import { baseKeyOf } from '~/core/pairing/serverBase';
import { afterPairing, pairingErrorText } from '~/shell/pairing/outcome';
import type { PairingDeps } from '~/shell/pairing/pairingDeps';

/** A link may be opened twice, and a code works once: what is under way or done is not begun again. */
const tried = new Set<string>();

/** Pairs by a code. Answers why it failed, or an empty text. */
export function usePairAttempt({ update, adding, demo }: PairingDeps) {
  return async (link: PairLink): Promise<string> => {
    const attempt = `${baseKeyOf(link.server)}|${link.code}`;
    if (tried.has(attempt)) return '';
    tried.add(attempt);
    update({ type: 'begun' });
    try {
      const paired = await pairWithCode(link, '', { keepCurrent: adding });
      update(await afterPairing(paired, demo));
      return '';
    } catch (failure) {
      tried.delete(attempt);
      const error = pairingErrorText(failure);
      update({ type: 'failed', error });
      return error;
    }
  };
}
