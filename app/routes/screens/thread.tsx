/*
 * Shows the thread whose session is in the path, after recording which server has it if the link
 * names another one in use. The route table calls the prefetch only for the first screen, before
 * it renders, so the route records the server itself too for later navigation.
 */
import { useParams, useSearchParams } from 'react-router';
import { prefetchThread } from '~/conversation/page/prefetchThread';
import { ThreadPage } from '~/conversation/page/ThreadPage';
import { threadInPath } from '~/core/net/links/threadLinks';
import { linkedServer } from '~/core/net/routing/byServer';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { isOtherServerInUse } from '~/core/servers/pairings';

/** A link may name the server that has the thread. */
function noteServer(session: string, query: URLSearchParams): void {
  const server = linkedServer(query.get('server'));
  if (session && server && isOtherServerInUse(server)) rememberThreadServer(session, server);
}

export async function prefetch({ pathname, search }: Location): Promise<void> {
  const session = threadInPath(pathname)?.session;
  if (!session) return;
  // Must come before the prefetch, so that the server is on record when the thread is requested.
  noteServer(session, new URLSearchParams(search));
  await prefetchThread(session);
}

export default function ThreadRoute() {
  const { session = '' } = useParams();
  noteServer(session, useSearchParams()[0]);
  return <ThreadPage key={session} session={session} />;
}
