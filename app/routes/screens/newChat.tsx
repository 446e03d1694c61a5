import { useSearchParams } from 'react-router';
import { NewChatScreen } from '~/conversation/new/NewChatScreen';
import { useCurrentPairingKey, useServersInUse } from '~/core/pairing/pairingHooks';

export default function NewChatRoute() {
  const servers = useServersInUse();
  const pairing = useCurrentPairingKey();
  const [params] = useSearchParams();
  const wanted = params.get('server');
  // The chat must not start on the current server if the wanted one is no longer paired.
  const server = wanted && !servers.some(({ base, current }) => base === wanted && current) ? wanted : null;
  return <NewChatScreen key={`${pairing} ${params}`} server={server} servers={servers} />;
}
