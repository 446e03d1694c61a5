import type { Bridge } from '~/core/api/people/bridges';

export const isLoginUp = (state: string) => ['CONNECTED', 'BACKFILLING'].includes(state);

/** Whether the user has to sign in again. */
export const loginNeedsYou = (state: string) => ['BAD_CREDENTIALS', 'LOGGED_OUT', 'UNKNOWN_ERROR'].includes(state);

/** The bridges with a lapsed sign-in that the user can renew now. */
export const bridgesNeedingYou = (bridges: Bridge[]) =>
  bridges.filter(
    ({ reachable, flows, logins }) => reachable && flows.length > 0 && logins.some(({ state }) => loginNeedsYou(state)),
  );

export const isMessengerBridge = ({ network, name }: Pick<Bridge, 'network' | 'name'>) =>
  ['facebook', 'facebookgo', 'messenger', 'meta'].includes(network) || /messenger|facebook/i.test(name);
