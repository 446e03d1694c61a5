import { isNative } from '~/core/device/bridge';
import { openExternal } from '~/core/native/links';
import { openSiteWindow } from './readIt';

const teamsAddress = 'https://teams.microsoft.com/';

export const isTeamsId = (id?: string | null) => id === 'msteams' || id === 'teams';

export const isTeamsNetwork = ({ network, id, name }: { network?: string; id?: string; name?: string | null }) =>
  isTeamsId(network) || isTeamsId(id) || /\bteams\b/i.test(name ?? '');

/** Opens the Teams web app: on the phone in the shell's own window, whose closing key reads `done`. */
export async function openTeamsWeb(done: string): Promise<void> {
  if (isNative()) await openSiteWindow(teamsAddress, done, { desktop: true });
  else await openExternal(teamsAddress);
}
