import type { RefObject } from 'react';
import { useNavigate } from 'react-router';
import { withQuery } from '~/core/api/query';
import { otherProject } from '~/core/sessions/projects';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { useTranslate } from '~/i18n/runtime';
import { type ListView, listSettings } from '~/lists/model/listView';
import { tagsByUse, withChosen } from '~/lists/model/menuOptions';
import type { NewChatTarget } from '~/lists/model/newChatTarget';
import { accountsOfRooms, setAccountHidden, useHiddenAccounts } from '~/sessions/chats/accounts';
import { chatsShowLabels, speechFilterLabels, stateFilterLabels } from '~/sessions/chats/chatsLabels';
import { filterStates, speechLevels } from '~/sessions/chats/chatsView';
import { hasScreen } from '~/shell/nav/hasScreen';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { MenuCheck, MenuChecks, MenuPart, MenuRadios } from '~/shell/overlay/menuLines';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { AgentChoices } from './AgentChoices';

/** One line per chat account, ticked while its rooms are shown. */
function AccountToggles({ rows }: { rows: SessionRow[] }) {
  const t = useTranslate();
  const hidden = useHiddenAccounts();
  const accounts = accountsOfRooms(rows, hidden, t);
  if (accounts.length < 2 && !hidden.size) return null;
  return (
    <MenuPart title="chats.menuAccounts">
      {accounts.map(({ id, label }) => (
        <MenuCheck
          key={id}
          chosen={!hidden.has(id)}
          data-testid="account-toggle"
          data-account={id}
          onClick={() => setAccountHidden(id, !hidden.has(id))}
        >
          {label}
        </MenuCheck>
      ))}
    </MenuPart>
  );
}

function DocsItem({ project, folder }: NewChatTarget) {
  const t = useTranslate();
  const navigate = useNavigate();
  const address = withQuery('/docs', { project, path: folder });
  if (!project || project === otherProject || !hasScreen(address)) return null;
  return (
    <MenuItem data-testid="menu-docs" onClick={() => navigate(address)}>
      {t('threads.docs')}
    </MenuItem>
  );
}

interface FilterMenuProps {
  anchor: RefObject<HTMLElement | null>;
  view: ListView;
  /** The list's rows before any filter, those of hidden accounts included. */
  rows: SessionRow[];
  networks: ReadonlyMap<string, string>;
  newChat: NewChatTarget;
  onClose: () => void;
}

/** Everything that a list can be narrowed by. Each list has its own parts, in its own order. */
export function FilterMenu({ anchor, view, rows, networks, newChat, onClose }: FilterMenuProps) {
  const t = useTranslate();
  const { mode } = view;
  const { change, shows } = listSettings[mode];
  function choose(fields: Partial<ListView>) {
    change(fields);
    onClose();
  }

  const tagNames = withChosen(tagsByUse(rows), view.tag);
  const tags = tagNames.length > 0 && (
    <MenuPart title="threads.menuTag" scrolls>
      <MenuRadios
        options={[[null, t('threads.allTags')], ...tagNames.map((tag): [string, string] => [tag, `#${tag}`])]}
        value={view.tag}
        onChoose={(tag) => choose({ tag })}
      />
    </MenuPart>
  );
  const services = (mode === 'messages' || networks.size > 1) && (
    <MenuPart title="messages.menuService">
      <MenuRadios
        options={[[null, t('messages.allServices')], ...networks]}
        value={view.net}
        onChoose={(net) => choose({ net })}
      />
    </MenuPart>
  );

  return (
    <PopoverMenu
      anchor={anchor}
      align="left"
      label={t('threads.filterMenu')}
      className="list-menu sort-menu filter-menu"
      onClose={onClose}
    >
      <DocsItem {...newChat} />
      <MenuPart title="threads.menuShow">
        <MenuRadios
          options={shows.map((show) => [show, t(chatsShowLabels[show])])}
          value={view.show}
          onChoose={(show) => choose({ show })}
        />
      </MenuPart>
      {mode === 'chats' && tags}
      {mode !== 'messages' && (
        <>
          <MenuPart title="threads.menuState">
            <MenuChecks
              options={filterStates}
              labels={stateFilterLabels}
              values={view.states}
              onChange={(states) => change({ states })}
            />
          </MenuPart>
          <MenuPart title="threads.menuSpeech">
            <MenuChecks
              options={speechLevels}
              labels={speechFilterLabels}
              values={view.speech}
              onChange={(speech) => change({ speech })}
            />
          </MenuPart>
          <AgentChoices view={view} rows={rows} onChoose={choose} />
          {mode === 'threads' && tags}
          <MenuPart title="threads.menuWhen">
            <MenuCheck chosen={view.older} onClick={() => choose({ older: !view.older })}>
              {t('threads.olderThan30')}
            </MenuCheck>
          </MenuPart>
        </>
      )}
      {mode !== 'threads' && (
        <>
          {services}
          <AccountToggles rows={rows} />
        </>
      )}
      {mode === 'messages' && tags}
    </PopoverMenu>
  );
}
