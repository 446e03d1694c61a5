import { usePageServer } from '~/core/net/pageServer';
import { useServerNowAt } from '~/core/net/routing/serverClock';

/** The present time of a thread's server in ms, to the second. For threads of several servers, that of the page's own. */
export function useServerTicker(server?: string): number {
  const page = usePageServer();
  return useServerNowAt(1, server ?? page) * 1_000;
}
