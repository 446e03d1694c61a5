import { useLayoutEffect } from 'react';
import { useSearchParams } from 'react-router';
import { NewChatScreen } from '~/conversation/new/NewChatScreen';
import { setNewChatServer } from '~/core/net/routing/pinnedServers';
import { useServersInUse } from '~/core/pairing/pairingHooks';

export default function NewChatRoute() {
  const servers = useServersInUse();
  const wanted = useSearchParams()[0].get('server');
  const server = servers.some(({ base, current }) => base === wanted && !current) ? wanted : null;
  // A layout effect runs before the effects in which the screen sends its first requests.
  useLayoutEffect(() => {
    setNewChatServer(server);
    return () => setNewChatServer(null);
  }, [server]);
  return <NewChatScreen key={server} server={server} servers={servers} />;
}
