/*
 * Lists the servers in their chosen order with keys to move each by one place. The list passes the
 * same ordered array to every row, which uses it both to find the ends and to make the move.
 */
import { useServersInUse } from '~/core/pairing/pairingHooks';
import type { ServerInUse } from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';
import { ServerKindIcon, useServerKind } from '~/shell/controls/servers/kind';
import { moveServer, useOrderedServers } from '~/shell/controls/servers/order';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { MoveKeys } from './MoveKeys';

/**
 * A component of its own because `useServerKind` is a hook and must be called once per server. The
 * ends are found by object identity, so `server` has to come from `servers` itself.
 */
function ServerOrderRow({ server, servers }: { server: ServerInUse; servers: ServerInUse[] }) {
  const t = useTranslate();
  const kind = useServerKind(server);
  return (
    <ListRow
      icon={<ServerKindIcon kind={kind} />}
      label={server.name}
      end={
        <MoveKeys
          upLabel={t('settings.serverOrderUp', { server: server.name })}
          downLabel={t('settings.serverOrderDown', { server: server.name })}
          first={server === servers[0]}
          last={server === servers.at(-1)}
          onMove={(step) => moveServer(servers, server.base, step)}
        />
      }
    />
  );
}

/** The order of the servers in the server strip; nothing with fewer than two. */
export function ServerOrderList() {
  const t = useTranslate();
  const servers = useOrderedServers(useServersInUse());
  // This return has to stay below the hooks, which must run in every render, whatever the number
  // of servers.
  if (servers.length < 2) return null;
  return (
    <Section title={t('settings.serverOrder')} hint={t('settings.serverOrderHint')}>
      <List>
        {servers.map((server) => (
          <ServerOrderRow key={server.base} server={server} servers={servers} />
        ))}
      </List>
    </Section>
  );
}
