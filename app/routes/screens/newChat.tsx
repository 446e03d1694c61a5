import { useNewChatChoices } from '~/conversation/new/choices';
import { NewChatScreen } from '~/conversation/new/NewChatScreen';
import { useServersInUse } from '~/core/pairing/pairingHooks';

export default function NewChatRoute() {
  const servers = useServersInUse();
  const known = useNewChatChoices();
  if (!known) return null;
  const { choices, visit } = known;
  return <NewChatScreen key={`${choices.server} ${visit}`} choices={choices} servers={servers} />;
}
