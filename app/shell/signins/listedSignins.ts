import { fetchShellSignins, type ShellSignin } from '~/core/api/devices/shellSignins';
import { listPairings, serversInUse } from '~/core/pairing/pairings';
import { baseKeyOf, currentServerBase, withoutSlash } from '~/core/pairing/serverBase';

export interface ListedSignin extends ShellSignin {
  base: string;
  /** The server's name where several are asked; empty otherwise. */
  server: string;
}

/** Two servers may give their requests the same ids. */
export const signinKey = ({ base, id }: ListedSignin) => `${baseKeyOf(base)}|${id}`;

/** The servers on which this device may approve something; the current one when none is known to allow it. */
function serversToAsk(): { base: string; name: string }[] {
  const allowed = listPairings().filter(({ inUse, enrol }) => inUse && enrol !== false);
  const bases = allowed.map(({ server }) => withoutSlash(server.base));
  const servers = serversInUse().filter(({ base }) => bases.includes(base));
  return servers.length ? servers : [{ base: currentServerBase(), name: '' }];
}

/** All pending sign-in requests. A server that fails counts as having none. */
export async function listShellSignins(): Promise<ListedSignin[]> {
  const servers = serversToAsk();
  const lists = await Promise.all(
    servers.map(async ({ base, name }) => {
      const signins = await fetchShellSignins(undefined, base).catch(() => []);
      return signins.map((signin) => ({ ...signin, base, server: servers.length > 1 ? name : '' }));
    }),
  );
  return lists.flat();
}
