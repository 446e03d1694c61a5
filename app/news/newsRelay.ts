import { fetchNews } from '~/core/api/server/news';
import { usePaired } from '~/core/pairing/pairingHooks';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import { sameServerCheck, serverStore } from '~/core/pairing/serverStore';
import { sharedByKey } from '~/lib/async/cached';
import { useLoad } from '~/lib/async/useLoad';
import { useStore } from '~/lib/store';

/** The news conversation whose replies the server passes on to the app's makers; empty without one, null until known. */
const relaySession = serverStore<string | null>(null);

export const setNewsRelay = (session: string) => relaySession.set(session);

const loadRelay = sharedByKey(async () => {
  const isSameServer = sameServerCheck();
  const { relay, session } = await fetchNews();
  if (isSameServer()) setNewsRelay(relay ? session : '');
});

/** Asks the server for that conversation. It is a component of its own, so that a streamed word doesn't run it again. */
export function LoadNewsRelay(): null {
  const known = useStore(relaySession);
  const paired = usePaired();
  const server = useCurrentServerBase();
  useLoad(paired && known === null ? server : null, () => loadRelay(server));
  return null;
}

/** Whether replies in this conversation go to the app's makers. */
export const useNewsRelay = (session: string) => useStore(relaySession, (relay) => Boolean(relay) && relay === session);
