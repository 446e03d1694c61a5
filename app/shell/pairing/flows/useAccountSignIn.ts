import { normalizeBase } from '~/core/pairing/serverBase';
import { fetchEnrol, finishSignIn, JoinPending, showSignInPage, startSignIn } from '~/core/pairing/signIn';
import { PairError } from '~/core/pairing/unpairedRequest';
import { translate } from '~/i18n/runtime';
import { afterPairing, pairingErrorText } from '~/shell/pairing/outcome';
import type { PairingDeps } from '~/shell/pairing/pairingDeps';

/** What the provider's page sends back. */
export interface SignInReturn {
  code: string;
  state: string;
  error: string;
}

/** Signs in to a server with an account: the way to the provider's page, and what follows the way back. */
export function useAccountSignIn({ update, adding, demo }: PairingDeps) {
  async function begin(server: string): Promise<void> {
    const base = normalizeBase(server);
    if (!base) return update({ type: 'failed', error: translate('pairing.needServerOrLink') });
    update({ type: 'begun' });
    try {
      const [account] = (await fetchEnrol(base)).accounts;
      if (!account) return update({ type: 'failed', error: translate('pairing.noAccountsHere') });
      const page = await startSignIn(base, account, { keepCurrent: adding });
      await showSignInPage(page);
      update({ type: 'stopped' });
    } catch (failure) {
      update({ type: 'failed', error: pairingErrorText(failure) });
    }
  }

  async function finish({ code, state, error }: SignInReturn): Promise<void> {
    // It is good for one use: a page that is loaded again must not find it in its address.
    history.replaceState(history.state, '', location.pathname);
    if (error) return update({ type: 'failed', error: translate('pairing.signInRefused', { why: error }) });
    update({ type: 'begun' });
    try {
      update(await afterPairing(await finishSignIn(code, state), demo));
    } catch (failure) {
      if (failure instanceof JoinPending) return update({ type: 'joining', join: failure.join });
      const isStranger = failure instanceof PairError && failure.code === 'not_enrolled';
      const why = isStranger ? translate('pairing.accountNotAllowed') : pairingErrorText(failure);
      update({ type: 'failed', error: why });
    }
  }

  return { begin, finish };
}
