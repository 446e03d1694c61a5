import { fetchNews } from '~/core/api/server/news';
import { usePageServer } from '~/core/net/pageServer';
import { byServer, serverKeyAt } from '~/core/net/routing/byServer';
import { usePaired } from '~/core/servers/pairingHooks';
import { mergedStore } from '~/core/servers/serverStore';
import { useLoad } from '~/lib/async/useLoad';

/**
 * The news conversation of each server whose replies that one passes on to the app's makers; empty without one, null
 * until known.
 */
const relays = byServer<string | null>(mergedStore({}), null);

export const setNewsRelay = relays.set;

async function loadRelay(server: string): Promise<void> {
  const { relay, session } = await fetchNews({ server });
  setNewsRelay(server, relay ? session : '');
}

/** Asks the page's server for that conversation. It is a component of its own, so that a streamed word doesn't run it again. */
export function LoadNewsRelay(): null {
  const server = usePageServer();
  const known = relays.useValue(server);
  const paired = usePaired();
  useLoad(paired && known === null ? serverKeyAt(server) : null, () => loadRelay(server));
  return null;
}

/** Whether replies in this conversation of the page's server go to the app's makers. */
export function useNewsRelay(session: string): boolean {
  const relay = relays.useValue(usePageServer());
  return Boolean(relay) && relay === session;
}
