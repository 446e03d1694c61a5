import * as v from 'valibot';
import { errorText } from '~/core/model/apiError';
import { field, list } from '~/lib/data/fields';
import { groupBy, mergeUnique } from '~/lib/data/lists';
import { askCompanion, dispatchPhoneEvent, hasCompanionMethod, tryCompanion } from './bridges';
import { waitForCompanion, withTimeLimit } from './starting';
import { companionHasVersion, isCompanionUsable } from './state';
import {
  type CompanionLogin,
  type CompanionStatus,
  keptStatus,
  networkOfLogin,
  phoneNetworkOf,
  readStatusAnswer,
} from './status';

export interface PhoneLogin {
  id: string;
  name: string;
  email: string;
  phone: string;
  username: string;
  signedInWith: string;
  accountKind?: 'personal' | 'work';
  organisation?: string;
  state: string;
}

/** Who is signed in on the phone's own bridges, by network. */
export interface PhoneAccounts {
  networks: { id: string; name: string; logins: PhoneLogin[] }[];
}

function phoneLogin(login: CompanionLogin): PhoneLogin {
  const { id, email, phone, username, account_kind: kind } = login;
  return {
    id,
    name: login.remote_name || id,
    email,
    phone,
    username,
    signedInWith: login.signed_in_with,
    accountKind: kind === 'personal' || kind === 'work' ? kind : undefined,
    organisation: login.organisation || undefined,
    state: login.state.state_event,
  };
}

function accountsOf(status: CompanionStatus): PhoneAccounts {
  const logins = groupBy(status.logins, (login) => networkOfLogin(status, login));
  const bridged = status.networks.map(({ id }) => id);
  return {
    networks: mergeUnique(bridged, logins.keys()).flatMap((id) => {
      const own = logins.get(id) ?? [];
      if (!id || !own[0]) return [];
      const name = own[0].network_name || phoneNetworkOf(status, id)?.name || id;
      return { id, name, logins: own.map(phoneLogin) };
    }),
  };
}

/** The accounts as they are now; null without a companion that can be used. */
export async function phoneAccounts(): Promise<PhoneAccounts | null> {
  keptStatus.drop();
  if (!(await companionHasVersion(2))) return null;
  return waitForCompanion(keptStatus.get).then(accountsOf, () => null);
}

const statusMs = 20_000;

const distinct = (networks: string[]) => [...new Set(networks.filter(Boolean))];

/** The networks that the phone can bridge itself, and those where someone is signed in. */
export async function phoneNetworks(): Promise<{ runs: string[]; signedIn: string[] } | null> {
  const ask = async () => ((await isCompanionUsable()) ? keptStatus.get() : null);
  const status = await withTimeLimit(ask(), statusMs).catch(() => null);
  if (!status) return null;
  const signedIn = distinct(status.logins.map((login) => networkOfLogin(status, login)));
  return { runs: distinct([...status.networks.map(({ id }) => id), ...signedIn, status.network]), signedIn };
}

/** Which of these Android packages are installed; none in a browser or on failure. */
export const installedPackages = (packages: string[]): Promise<string[]> =>
  withTimeLimit(askCompanion('providerApps', { packages }), statusMs)
    .then((answer) => v.parse(field('installed', list(v.string())), answer))
    .catch(() => []);

/** Opens the companion's own sign-in, for one network or for all. */
export const phoneSignIn = (network?: string): Promise<boolean> =>
  tryCompanion('signIn', network ? { network } : undefined);

export const canPhoneSignOut = async () => hasCompanionMethod('signOut') && companionHasVersion(7);

/** Signs an account out, and returns the remaining ones. */
export async function phoneSignOut(
  login: string,
  network: string,
): Promise<{ accounts: PhoneAccounts } | { error: string }> {
  try {
    const answer = await waitForCompanion(() => askCompanion('signOut', { login, network }));
    const status = keptStatus.keep(readStatusAnswer(answer));
    dispatchPhoneEvent('mivora:phone-bridges');
    return { accounts: accountsOf(status) };
  } catch (error) {
    return { error: errorText(error) };
  }
}
