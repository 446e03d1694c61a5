import { type PairLink, pairWithCode } from '~/core/pairing/pair/pair';
import type { PairedServer } from '~/core/pairing/pairingStore';
import { baseKeyOf, hostOf } from '~/core/pairing/serverBase';
import { translate } from '~/i18n/runtime';
import { useFollow } from '~/shell/notices/useFollow';
import { afterPairing, pairingErrorText } from './outcome';
import type { PairingDeps } from './pairingState';

/** The attempts under way. A code works once, so whoever asks for the same again joins its attempt. */
const running = new Map<string, Promise<PairedServer>>();
/** The links that have paired this device by themselves, which they do once. */
const usedLinks = new Set<string>();

const keyOf = ({ server, code }: PairLink) => `${baseKeyOf(server)}|${code.trim()}`;

function pairOnce(link: PairLink, keepCurrent: boolean): Promise<PairedServer> {
  const key = keyOf(link);
  const attempt = running.get(key) ?? pairWithCode(link, '', { keepCurrent }).finally(() => running.delete(key));
  running.set(key, attempt);
  return attempt;
}

export function usePairAttempt({ update, adding, demo }: PairingDeps) {
  const follow = useFollow();

  /** Pairs by code. Resolves to the error text, or to '' on success. */
  async function pair(link: PairLink): Promise<string> {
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
  }

  /** Pairs by a link that the user has opened, and need not confirm. */
  async function pairByLink(link: PairLink): Promise<void> {
    if (!usedLinks.has(keyOf(link)) && !(await pair(link))) usedLinks.add(keyOf(link));
  }

  return { pair, pairByLink };
}
