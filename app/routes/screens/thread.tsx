import { useParams, useSearchParams } from 'react-router';
import { ThreadPage } from '~/conversation/thread/page/ThreadPage';
import { rememberThreadServer } from '~/core/net/routing/threadServers';
import { isOtherServerInUse } from '~/core/pairing/pairings';

export default function ThreadRoute() {
  const { session = '' } = useParams();
  const server = useSearchParams()[0].get('server');
  if (session && server && isOtherServerInUse(server)) rememberThreadServer(session, server);
  return <ThreadPage key={session} session={session} />;
}
