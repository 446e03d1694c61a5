import { type PairLink, pairWithCode } from '~/core/pairing/pair/pair';
import type { PairedServer } from '~/core/servers/pairingStore';
import { baseKeyOf, hostOf } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { useFollow } from '~/shell/notices/useFollow';
import { afterPairing, pairingErrorText } from './outcome';
import type { PairingDeps } from './pairingState';

/** The attempts under way. A code works once, so whoever asks for the same again joins its attempt. */
const running = new Map<string, Promise<PairedServer>>();

const keyOf = ({ server, code }: PairLink) => `${baseKeyOf(server)}|${code.trim()}`;

function pairOnce(link: PairLink, keepCurrent: boolean): Promise<PairedServer> {
  const key = keyOf(link);
  const attempt = running.get(key) ?? pairWithCode(link, '', { keepCurrent }).finally(() => running.delete(key));
  running.set(key, attempt);
  return attempt;
}

/** Returns a function that pairs by code. It resolves to the error text, or to '' on success. */
export function usePairAttempt({ update, adding, demo }: PairingDeps) {
  const follow = useFollow();
  return async (link: PairLink): Promise<string> => {
    update({ type: 'begun' });
    const host = hostOf(link.server);
    const followed = follow(`pair ${host}`);
    try {
      const paired = await pairOnce(link, adding);
      const step = await afterPairing(paired, demo);
      update(step);
      followed.tellIfLeft({ text: step.status, path: step.to, ready: true });
      return '';
    } catch (failure) {
      const error = pairingErrorText(failure);
      update({ type: 'failed', error });
      const text = translate('common.labelled', { label: host, value: error });
      followed.tellIfLeft({ text, failed: true, path: adding ? '/pairing?add=1' : '/pairing' });
      return error;
    }
  };
}
