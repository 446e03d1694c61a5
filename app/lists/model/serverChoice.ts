import { useServersInUse } from '~/core/pairing/pairingHooks';
import type { ServerInUse } from '~/core/pairing/pairings';
import { useStore } from '~/lib/store';
import { setThreadView, threadFilter } from './threadFilter';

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
