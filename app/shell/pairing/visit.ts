import { readJoinPending, readPairAsk } from '~/core/pairing/pair/waits';
import { authMode, currentPairingInfo, isKnownServer, isPaired } from '~/core/servers/pairings';
import { baseKeyOf, currentServerBase, httpsUrl, isDemoMode, normalizeBase } from '~/core/servers/serverBase';
import { readRelayRequest } from './relay/relayRequest';
import type { SignInReturn } from './useAccountSignIn';

/** What the URL asks for, and the device's pairing state when the page opened. */
export interface Visit {
  server: string;
  code: string;
  lookup?: string;
  /** The link may be a phishing attempt: a device that has a server pairs only when the user says so. */
  mustConfirm: boolean;
  /** The server that a link wants the user to sign in to with an account; empty for any other visit. */
  signInTo: string;
  /** That server is to be added beside the current one. */
  enrol: string;
  returned?: SignInReturn;
  demo: boolean;
  /** The device has no server of its own yet. */
  firstRun: boolean;
  adding: boolean;
  /** The device is already paired with the link's server. */
  isDone: boolean;
}

const isCurrentServer = (base: string) => {
  const current = currentPairingInfo();
  return current !== null && baseKeyOf(current.server.base || currentServerBase()) === baseKeyOf(base);
};

export function readVisit(search: string): Visit {
  const query = new URLSearchParams(search);
  const value = (...names: string[]) => names.map((name) => query.get(name)).find(Boolean) ?? '';
  const demo = isDemoMode();
  const firstRun = demo || !isPaired();
  const server = value('server');
  const code = value('pair', 'code');
  const enrol = normalizeBase(value('enrol'));
  const back = { code: value('auth_code'), state: value('auth_state'), error: value('auth_error') };
  const hasReturned = Boolean(back.code || back.error);
  const signIn = Boolean(server && value('signin') === '1' && !code && !hasReturned);
  return {
    server,
    code,
    lookup: server ? httpsUrl(value('lookup')) : undefined,
    mustConfirm: code !== '' && authMode() === 'device',
    signInTo: enrol || (signIn && firstRun ? normalizeBase(server) : ''),
    enrol,
    returned: hasReturned ? back : undefined,
    demo,
    firstRun,
    adding: !firstRun && Boolean(enrol || value('add') === '1'),
    isDone: !demo && ((enrol !== '' && isKnownServer(enrol)) || (signIn && isCurrentServer(server))),
  };
}

/** Whether this device has an open pairing or join request, which the pairing page resumes. */
export const hasPendingRequest = () => Boolean(readJoinPending() ?? readPairAsk() ?? readRelayRequest());
