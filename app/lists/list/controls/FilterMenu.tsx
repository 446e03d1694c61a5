/*
 * Builds the popover in which a list's filters are set. The list's mode selects its entry in
 * listSettings, which says which filters the list stores and how to change them; a part is
 * prepared for each known filter, and those the list stores are drawn, with the tags slotted in at
 * a place that depends on the mode. Picks of a single value go through choose, which also closes
 * the menu, while tick lists call change and leave it open. Accounts are kept apart from the view,
 * in a store of hidden ids.
 */
import { ChevronRight } from 'lucide-react';
import { Fragment, type ReactNode, type RefObject, useState } from 'react';
import { useNavigate } from 'react-router';
import { agentLabel } from '~/core/model/harnesses';
import type { SessionRow } from '~/core/model/sessionRow';
import { withQuery } from '~/core/net/call';
import { otherProject } from '~/core/sessions/projects';
import { useTranslate } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import { type ListMode, type ListView, listSettings } from '~/lists/model/listView';
import { agentHarnessesIn, harnessesIn, modelsByHarness, tagsByUse, withChosen } from '~/lists/model/menuOptions';
import { accountsOfRooms, setAccountHidden, useHiddenAccounts } from '~/sessions/chats/accounts';
import { chatsShowLabels, speechFilterLabels, stateFilterLabels } from '~/sessions/chats/chatsFilters';
import { type ChatsFilters, filterStates, speechLevels } from '~/sessions/chats/chatsView';
import type { NewChatTarget } from '~/sessions/spaces/newChatTarget';
import { hasScreen } from '~/shell/nav/hasScreen';
import { MenuCheck, MenuChecks, MenuItem, MenuPart, MenuRadios } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';

/**
 * The pick carries both fields because a model is chosen under its agent: choosing another agent
 * or all agents has to reset the model to null.
 */
interface AgentChoicesProps {
  view: ListView;
  rows: SessionRow[];
  onChoose: (fields: Pick<ListView, 'harness' | 'model'>) => void;
}

/** The filter menu's agents; in the list of chats each can unfold the models it has used. */
function AgentChoices({ view, rows, onChoose }: AgentChoicesProps) {
  const t = useTranslate();
  // Only the first value depends on the view: the agent whose model is in force starts open, and
  // all others start folded. From then on the carets alone decide, and using one neither filters
  // nor closes the menu.
  const [unfolded, setUnfolded] = useState(view.model && view.harness ? [view.harness] : []);
  const inChats = view.mode === 'chats';
  // The chats collect their agents with a different function from the other lists. The harness in
  // force is passed along so that the present choice can be offered even if the rows lack it.
  const agents = withChosen(inChats ? agentHarnessesIn(rows) : harnessesIn(rows), view.harness);
  // In the chats a list without agents gets no heading at all. Hooks must stay above this return.
  if (inChats && !agents.length) return null;

  // Models are counted for the chats only; elsewhere the map comes from an empty list.
  const usedModels = modelsByHarness(inChats ? rows : []);
  function modelsOf(harness: string) {
    const used = usedModels.get(harness) ?? [];
    const chosen = harness === view.harness && view.model;
    // Without this line a chosen model that has vanished from the rows could not be seen as ticked
    // in the menu. It gets the count 0, since no row uses it, and goes after the used ones.
    return chosen && !used.some(({ label }) => label === chosen) ? [...used, { label: chosen, n: 0 }] : used;
  }

  return (
    <MenuPart title="threads.menuAgent">
      <MenuItem chosen={!view.harness} onClick={() => onChoose({ harness: null, model: null })}>
        {t('threads.allAgents')}
      </MenuItem>
      {agents.map((harness) => {
        const models = modelsOf(harness);
        // Shared by the agent's line and its models, of which one at most is ticked: the agent's
        // line when the model is null, otherwise the matching model.
        const isChosen = harness === view.harness;
        const open = unfolded.includes(harness);
        return (
          <Fragment key={harness}>
            <div className="menu-agent">
              <MenuItem chosen={isChosen && !view.model} onClick={() => onChoose({ harness, model: null })}>
                {agentLabel(harness)}
              </MenuItem>
              {models.length > 0 && (
                <button
                  type="button"
                  role="menuitem"
                  className="icon"
                  data-testid={`models-${harness}`}
                  aria-label={t('threads.agentModels', { agent: agentLabel(harness) })}
                  aria-expanded={open}
                  onClick={() => setUnfolded(toggled(unfolded, harness))}
                >
                  <ChevronRight className="caret" size="1em" aria-hidden />
                </button>
              )}
            </div>
            {open &&
              models.map(({ label: model, n }) => (
                <MenuItem
                  key={model}
                  className="menu-model"
                  chosen={isChosen && model === view.model}
                  onClick={() => onChoose({ harness, model })}
                >
                  {t('threads.modelCount', { model, n })}
                </MenuItem>
              ))}
          </Fragment>
        );
      })}
    </MenuPart>
  );
}

/** One line per chat account, ticked while its rooms are shown. */
function AccountToggles({ rows }: { rows: SessionRow[] }) {
  const t = useTranslate();
  const hidden = useHiddenAccounts();
  // The rows must include those of hidden accounts, and the hidden ids are passed as well, so that
  // a hidden account still has a line by which it can be shown again.
  const accounts = accountsOfRooms(rows, hidden, t);
  // A single account that is shown leaves nothing to choose. As soon as any account is hidden the
  // part stays, even with one line, because the user needs it to undo that.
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

/**
 * Leads from the filter menu to the docs of the folder that a new chat would start in.
 */
function DocsItem({ project, folder }: NewChatTarget) {
  const t = useTranslate();
  const navigate = useNavigate();
  // Built before the test below, because hasScreen needs the finished address. The folder travels
  // as the path parameter.
  const address = withQuery('/docs', { project, path: folder });
  // There is no line without a project, for the catch-all otherProject, or when the app has no
  // screen for the address.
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
  /**
   * Maps a network's id to its display name; its entries serve directly as the options of the
   * radio list.
   */
  networks: ReadonlyMap<string, string>;
  newChat: NewChatTarget;
  onClose: () => void;
}

/** The tags have a place of their own in each list. */
const beforeTags: Record<ListMode, keyof ChatsFilters> = { threads: 'harness', chats: 'show', messages: 'net' };

/** Everything that a list can be narrowed by: the filters that it stores, and what belongs to them. */
export function FilterMenu({ anchor, view, rows, networks, newChat, onClose }: FilterMenuProps) {
  const t = useTranslate();
  const { mode } = view;
  // Taken by mode, so the filters offered and the function that stores them belong to the same
  // list.
  const { change, shows, fields } = listSettings[mode];
  // For picks of one value, after which the menu has done its work. The tick lists for states and
  // speech call change directly, so that several can be set in one visit. The parameter hides the
  // outer fields, which lists the stored filters.
  function choose(fields: Partial<ListView>) {
    change(fields);
    onClose();
  }

  // The tag in force is passed in so that it stays on offer when no row carries it. If the result
  // is empty, the tag part is false and draws nothing.
  const tagNames = withChosen(tagsByUse(rows), view.tag);
  /** What each filter offers, in the order of the menu. */
  const parts: Record<keyof ChatsFilters, ReactNode> = {
    show: (
      <MenuPart title="threads.menuShow">
        <MenuRadios
          options={shows.map((show) => [show, t(chatsShowLabels[show])])}
          value={view.show}
          onChoose={(show) => choose({ show })}
        />
      </MenuPart>
    ),
    tag: tagNames.length > 0 && (
      <MenuPart title="threads.menuTag" scrolls>
        <MenuRadios
          options={[[null, t('threads.allTags')], ...tagNames.map((tag): [string, string] => [tag, `#${tag}`])]}
          value={view.tag}
          onChoose={(tag) => choose({ tag })}
        />
      </MenuPart>
    ),
    states: (
      <MenuPart title="threads.menuState">
        <MenuChecks
          options={filterStates}
          labels={stateFilterLabels}
          values={view.states}
          onChange={(states) => change({ states })}
        />
      </MenuPart>
    ),
    speech: (
      <MenuPart title="threads.menuSpeech">
        <MenuChecks
          options={speechLevels}
          labels={speechFilterLabels}
          values={view.speech}
          onChange={(speech) => change({ speech })}
        />
      </MenuPart>
    ),
    harness: <AgentChoices view={view} rows={rows} onChoose={choose} />,
    // Each agent unfolds its own.
    model: null,
    older: (
      <MenuPart title="threads.menuWhen">
        <MenuCheck chosen={view.older} onClick={() => choose({ older: !view.older })}>
          {t('threads.olderThan30')}
        </MenuCheck>
      </MenuPart>
    ),
    net: (
      <>
        {(mode === 'messages' || networks.size > 1) && (
          <MenuPart title="messages.menuService">
            <MenuRadios
              options={[[null, t('messages.allServices')], ...networks]}
              value={view.net}
              onChoose={(net) => choose({ net })}
            />
          </MenuPart>
        )}
        <AccountToggles rows={rows} />
      </>
    ),
  };
  // The tags are taken out of the fixed order, so that the loop below draws the other parts in the
  // order written above and adds the tags after one of them. In threads they follow the agents, in
  // chats the show part, in messages the services.
  const { tag, ...others } = parts;

  // A part is drawn only if its name is a key of fields. The tags hang on the part before them:
  // they appear only when that part is among the stored filters. Preparing an element does not run
  // its component, so AgentChoices and AccountToggles do no work in a list that leaves them out.
  return (
    <PopoverMenu
      anchor={anchor}
      align="left"
      label={t('threads.filterMenu')}
      className="list-menu sort-menu filter-menu"
      onClose={onClose}
    >
      <DocsItem {...newChat} />
      {Object.entries(others).map(
        ([name, part]) =>
          name in fields && (
            <Fragment key={name}>
              {part}
              {name === beforeTags[mode] && tag}
            </Fragment>
          ),
      )}
    </PopoverMenu>
  );
}
