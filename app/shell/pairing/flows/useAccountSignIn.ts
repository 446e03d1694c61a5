/*
 * Runs account sign-in in two halves with a trip to the provider's page in between. `begin` asks
 * the server for its accounts and opens the page; `finish` trades the returned code for a pairing.
 * Both report through `update`, so callers get no result from the promises.
 */
import { fetchEnrol, finishSignIn, JoinPending, showSignInPage, startSignIn } from '~/core/pairing/pair/signIn';
import { PairError } from '~/core/pairing/pair/unpairedRequest';
import { currentPairingInfo } from '~/core/pairing/pairings';
import { normalizeBase } from '~/core/pairing/serverBase';
import { translate } from '~/i18n/runtime';
import { afterPairing, pairingErrorText } from '~/shell/pairing/outcome';
import type { PairingDeps } from '~/shell/pairing/pairingState';

/** The parameters that the sign-in provider redirects back with. */
export interface SignInReturn {
  code: string;
  state: string;
  error: string;
}

/** Account sign-in: `begin` opens the provider's page, and `finish` handles its redirect. */
export function useAccountSignIn({ update, adding, demo }: PairingDeps) {
  async function begin(server: string): Promise<void> {
    const base = normalizeBase(server);
    // An address that can't be normalized ends here, before anything is requested.
    if (!base) return update({ type: 'failed', error: translate('pairing.needServerOrLink') });
    update({ type: 'begun' });
    try {
      // Just the first account the server lists is used; an empty list is reported as an error.
      const [account] = (await fetchEnrol(base)).accounts;
      if (!account) return update({ type: 'failed', error: translate('pairing.noAccountsHere') });
      const page = await startSignIn(base, account, { keepCurrent: adding });
      await showSignInPage(page);
      // Showing the page is not yet a result. The outcome arrives when `finish` handles the
      // redirect.
      update({ type: 'stopped' });
    } catch (failure) {
      update({ type: 'failed', error: pairingErrorText(failure) });
    }
  }

  async function finish({ code, state, error }: SignInReturn): Promise<void> {
    // The code works only once, so remove it from the URL before a reload can reuse it.
    history.replaceState(history.state, '', location.pathname);
    if (error) return update({ type: 'failed', error: translate('pairing.signInRefused', { why: error }) });
    update({ type: 'begun' });
    try {
      // Read before `finishSignIn`, so that it names the server that was current before this
      // sign-in.
      const previousBase = currentPairingInfo()?.server.base;
      update(await afterPairing(await finishSignIn(code, state), demo, previousBase));
    } catch (failure) {
      // `JoinPending` is thrown but is no failure: it carries the join request to wait for, so the
      // state moves on to waiting.
      if (failure instanceof JoinPending) return update({ type: 'joining', join: failure.join });
      const isNotEnrolled = failure instanceof PairError && failure.code === 'not_enrolled';
      const why = isNotEnrolled ? translate('pairing.accountNotAllowed') : pairingErrorText(failure);
      update({ type: 'failed', error: why });
    }
  }

  return { begin, finish };
}
