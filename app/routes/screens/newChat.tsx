/*
 * Renders the new chat screen inside the context of the server that its choices belong to, and
 * nothing while there are no choices yet. Server and visit together form the key, so a change of
 * either starts the screen with fresh state.
 */
import { useNewChatChoices } from '~/conversation/new/choices';
import { NewChatScreen } from '~/conversation/new/NewChatScreen';
import { ServerContext } from '~/core/net/pageServer';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { useServersInUse } from '~/core/servers/pairingHooks';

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
