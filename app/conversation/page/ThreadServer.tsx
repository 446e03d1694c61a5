import { type ReactNode, useSyncExternalStore } from 'react';
import { ServerContext, usePageServer } from '~/core/net/pageServer';
import { onThreadServerChange, threadHolders, threadServer } from '~/core/net/routing/threadServers';

/** What shows a thread belongs to the server that holds it. While none is known to, that is the page's. */
export function ThreadServer({ session, children }: { session: string; children: ReactNode }) {
  const page = usePageServer();
  const subscribe = (listener: () => void) => onThreadServerChange(session, listener);
  // Another tab may make the holder the current server, or one that the page didn't open with.
  const holder = useSyncExternalStore(subscribe, () => threadServer(session) ?? threadHolders()(session));
  return <ServerContext value={holder ?? page}>{children}</ServerContext>;
}
