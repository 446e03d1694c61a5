import { useNewChatChoices } from '~/conversation/new/choices';
import { NewChatScreen } from '~/conversation/new/NewChatScreen';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { ServerContext } from '~/core/pairing/pageServer';
import { useServersInUse } from '~/core/pairing/pairingHooks';

export default function NewChatRoute() {
  const servers = useServersInUse();
  const known = useNewChatChoices();
  if (!known) return null;
  const { choices, visit } = known;
  return (
    <ServerContext value={choices.server}>
      <NewChatScreen key={`${serverKeyAt(choices.server)} ${visit}`} choices={choices} servers={servers} />
    </ServerContext>
  );
}
