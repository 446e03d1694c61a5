/*
 * Draws two lists whose rows can be moved up and down: the sections of the main menu and the
 * servers in use. Both share the same pair of arrow keys, which report a step of -1 or 1 and know
 * nothing of what they move. The lists hold no state: a move is stored through the matching order
 * module, and the hooks then supply the new order for the next render.
 */
import { ArrowDown, ArrowUp } from 'lucide-react';
import { useServersInUse } from '~/core/servers/pairingHooks';
import type { ServerInUse } from '~/core/servers/pairings';
import { useTranslate } from '~/i18n/runtime';
import { Keys, Stack } from '~/settings/page/Stack';
import { IconKey } from '~/settings/page/subPageParts';
import { useTexts } from '~/settings/page/texts';
import { moveServer, useOrderedServers } from '~/shell/controls/servers/order';
import { ServerKindIcon, useServerKind } from '~/shell/controls/servers/ServerStrip';
import { moveMenuSection, saveMenuOrder, useMenuOrder, useShownSections } from '~/shell/nav/menuOrder';
import { menuSectionIds, menuSectionLabels } from '~/shell/nav/sections';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';

/**
 * The first and last flags disable the key that would move a row off the end of its list. A row
 * that is alone is both, so neither of its keys works.
 */
interface MoveKeysProps {
  upLabel: string;
  downLabel: string;
  first: boolean;
  last: boolean;
  onMove: (step: -1 | 1) => void;
}

/** The keys that move a row of a list one place up or down. */
const MoveKeys = ({ upLabel, downLabel, first, last, onMove }: MoveKeysProps) => (
  <>
    <IconKey label={upLabel} icon={ArrowUp} disabled={first} onClick={() => onMove(-1)} />
    <IconKey label={downLabel} icon={ArrowDown} disabled={last} onClick={() => onMove(1)} />
  </>
);

export const menuOrderTexts = [
  'settings.menuOrder',
  'settings.menuOrderHint',
  'settings.menuOrderUp',
  'settings.menuOrderDown',
  'settings.menuOrderReset',
] as const;

/** The order of the sections in the main menu. */
export function MenuOrderSection() {
  const t = useTexts(menuOrderTexts);
  const nameOf = useTranslate();
  const order = useMenuOrder();
  const inMenu = useShownSections();
  // The stored order may contain sections that are not in the menu at present. They get no row but
  // stay in the order, which is why a move is given both lists. With the order a, b, c and b
  // hidden, the rows are a and c, and moving c up has to pass over b as well.
  const rows = order.filter((id) => inMenu.includes(id));
  // Compares the whole order, hidden sections included. With the usual order a, b, c, the stored
  // order b, a, c and a hidden, the rows look usual, yet the reset key still shows. The reset
  // saves without an argument instead of writing out the usual order.
  const isUsual = order.every((id, at) => id === menuSectionIds[at]);
  return (
    <Section title={t('settings.menuOrder')} hint={t('settings.menuOrderHint')}>
      <List>
        {rows.map((id) => {
          const name = nameOf(menuSectionLabels[id]);
          return (
            <ListRow
              key={id}
              label={name}
              end={
                <MoveKeys
                  upLabel={t('settings.menuOrderUp', { name })}
                  downLabel={t('settings.menuOrderDown', { name })}
                  first={id === rows[0]}
                  last={id === rows.at(-1)}
                  onMove={(step) => saveMenuOrder(moveMenuSection(order, rows, id, step))}
                />
              }
            />
          );
        })}
      </List>
      {!isUsual && (
        <Stack>
          <Keys>
            <Key onClick={() => saveMenuOrder()}>{t('settings.menuOrderReset')}</Key>
          </Keys>
        </Stack>
      )}
    </Section>
  );
}

export const serverOrderTexts = [
  'settings.serverOrder',
  'settings.serverOrderUp',
  'settings.serverOrderDown',
  'settings.serverOrderHint',
] as const;

function ServerOrderRow({ server, servers }: { server: ServerInUse; servers: ServerInUse[] }) {
  const t = useTexts(serverOrderTexts);
  // The kind comes from a hook, and hooks may not be called in a loop of varying length. That is
  // why each server row is a component of its own.
  const kind = useServerKind(server);
  // The ends are found by object identity, so the server must be an element of the very list that
  // is passed with it; a copy would leave both arrows enabled. The move itself goes by the
  // server's base.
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
  const t = useTexts(serverOrderTexts);
  const servers = useOrderedServers(useServersInUse());
  // With fewer than two servers there is nothing to order. The check comes after the hooks, which
  // must run on every render.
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
