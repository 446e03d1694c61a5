import {
  fetchEnrol,
  finishSignIn,
  isSignInPending,
  JoinPending,
  type SignInAccount,
  showSignInPage,
  startSignIn,
} from '~/core/pairing/pair/signIn';
import { PairError } from '~/core/pairing/pair/unpairedRequest';
import { normalizeBase } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { useFollow } from '~/shell/notices/useFollow';
import { afterPairing, pairingErrorText } from './outcome';
import type { PairingDeps } from './pairingState';

/** The parameters that the sign-in provider redirects back with. */
export interface SignInReturn {
  code: string;
  state: string;
  error: string;
}

/** Account sign-in: `begin` opens the provider's page, and `finish` handles its redirect. */
export function useAccountSignIn({ update, adding, demo }: PairingDeps) {
  const follow = useFollow();

  /** `shown` is the provider that the user has seen. */
  async function begin(server: string, shown?: SignInAccount): Promise<void> {
    const base = normalizeBase(server);
    if (!base) return update({ type: 'failed', error: translate('pairing.needServerOrLink') });
    update({ type: 'begun' });
    const followed = follow();
    try {
      const account = shown ?? (await fetchEnrol(base)).accounts[0];
      if (!account) return update({ type: 'failed', error: translate('pairing.noAccountsHere') });
      if (followed.isAwaited()) await showSignInPage(await startSignIn(base, account, { keepCurrent: adding }));
      update({ type: 'stopped' });
    } catch (failure) {
      update({ type: 'failed', error: pairingErrorText(failure) });
    }
  }

  async function finish({ code, state, error }: SignInReturn): Promise<void> {
    // The code works only once, so remove it from the URL before a reload can reuse it.
    history.replaceState(history.state, '', location.pathname);
    if (error) {
      const why = translate('pairing.signInRefused', { why: error });
      return isSignInPending(state) ? update({ type: 'failed', error: why }) : undefined;
    }
    update({ type: 'begun' });
    try {
      update(await afterPairing(await finishSignIn(code, state), demo));
    } catch (failure) {
      if (failure instanceof JoinPending) return update({ type: 'joining', join: failure.join });
      const isNotEnrolled = failure instanceof PairError && failure.code === 'not_enrolled';
      const why = isNotEnrolled ? translate('pairing.accountNotAllowed') : pairingErrorText(failure);
      update({ type: 'failed', error: why });
    }
  }

  return { begin, finish };
}
