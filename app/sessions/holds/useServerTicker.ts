import { useEffect } from 'react';
import { askServerTime } from '~/core/api/server/serverTime';
import { useServerNowAt } from '~/core/net/routing/serverClock';
import { usePageServer } from '~/core/pairing/pageServer';

/** The present time of a thread's server in ms, to the second. For threads of several servers, that of the page's own. */
export function useServerTicker(server?: string): number {
  const page = usePageServer();
  const at = server ?? page;
  useEffect(() => void askServerTime(at), [at]);
  return useServerNowAt(1, at) * 1_000;
}
