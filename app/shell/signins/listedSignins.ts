import { fetchShellSignins, type ShellSignin } from '~/core/api/devices/shellSignins';
import { listPairings, type ServerInUse, serversInUse } from '~/core/pairing/pairings';
import { baseKeyOf, currentServerBase, withoutSlash } from '~/core/pairing/serverBase';
import { lastAnswers } from '~/core/sessions/reads/lastAnswers';

export interface ListedSignin extends ShellSignin {
  base: string;
  /** The server's name where several are asked; empty otherwise. */
  server: string;
}

/** Two servers may give their requests the same ids. */
export const signinKey = ({ base, id }: ListedSignin) => `${baseKeyOf(base)}|${id}`;

/** The servers on which this device may approve something; the current one when none is known to allow it. */
function serversToAsk(): ServerInUse[] {
  const allowed = listPairings().filter(({ inUse, enrol }) => inUse && enrol !== false);
  const bases = allowed.map(({ server }) => withoutSlash(server.base));
  const servers = serversInUse().filter(({ base }) => bases.includes(base));
  return servers.length ? servers : [{ base: currentServerBase(), name: '', current: true }];
}

/** After a single lost answer, a request that the user may be reading stays on screen. */
const toleratedFailures = 1;
const askServers = lastAnswers(({ base }) => fetchShellSignins(undefined, base));

/** All pending sign-in requests. No server can hold up those of another. */
export async function listShellSignins(signal: AbortSignal): Promise<ListedSignin[]> {
  const servers = serversToAsk();
  const results = await askServers(servers)(signal);
  return results.flatMap(({ server, res = [], failures }) =>
    failures > toleratedFailures
      ? []
      : res.map((signin) => ({ ...signin, base: server.base, server: servers.length > 1 ? server.name : '' })),
  );
}
