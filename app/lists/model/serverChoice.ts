import { pairingsVersion, type ServerInUse, serversInUse } from '~/core/pairing/pairings';
import { derivedStore, useStore } from '~/lib/store';
import { setThreadView, threadFilter } from './threadFilter';

const servers = derivedStore([pairingsVersion], serversInUse);

/** The servers that the lists read, the current one first. */
export const useServersInUse = () => useStore(servers);

/** A stored choice counts only while there are several servers and it is one of them. */
export const chosenServer = (offered: ServerInUse[], base: string | null): string | null =>
  offered.length > 1 && offered.some((server) => server.base === base) ? base : null;

const choose = (server: string | null) => setThreadView({ ...threadFilter.get(), server });

/** The server choice that home, search and the list of threads share, as the props of `ServerStrip`. */
export function useServerChoice() {
  const offered = useServersInUse();
  const stored = useStore(threadFilter, ({ server }) => server);
  return { servers: offered, on: chosenServer(offered, stored), onChoose: choose };
}
