import { routedFetch } from '~/core/net/request';
import { noteRefused, serverStatus } from '~/core/net/routing/serverStatus';
import { pairingAt, serversInUse } from '~/core/servers/pairings';
import { resetAllServerStores } from '~/core/servers/serverStore';
import { refreshSessions } from '~/core/sessions/sessions';
import { sleep } from '~/lib/time';
import { forgetThreads, ownedBy } from './forgetServer';

/** A restart is over by then. */
const againMs = 60_000;

const isUnpaired = ({ base }: { base: string }) => serverStatus(base) === 'unpaired';

/** The credentials whose servers are being asked. */
const asked = new Set<string>();

/**
 * Call after a 401. It may be about that request alone, and a server that restarts refuses everything for a moment. But one
 * that twice refuses to say who this device is, a minute apart, has unpaired it: then its threads go from this device.
 */
export async function checkRefusal(base: string): Promise<void> {
  const pairing = pairingAt(base);
  if (!pairing || asked.has(pairing.token) || isUnpaired({ base })) return;
  const refuses = async () => {
    const answer = await routedFetch('/me', {}, base).catch(() => undefined);
    return answer?.status === 401 && pairingAt(base)?.token === pairing.token;
  };
  asked.add(pairing.token);
  const first = await refuses();
  if (first) noteRefused(base, 'closed');
  // The minute also passes while the page is hidden: few look at a phone for so long.
  const isRefused = first && (await sleep(againMs).then(refuses));
  asked.delete(pairing.token);
  if (!isRefused) return;
  noteRefused(base, 'unpaired');
  // What other servers show stays.
  if (serversInUse().every(isUnpaired)) resetAllServerStores();
  else void refreshSessions().catch(() => {});
  await forgetThreads(ownedBy(pairing));
}
